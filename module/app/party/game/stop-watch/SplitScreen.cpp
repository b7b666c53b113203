/*
 * Shows a card for each player with the live picture of a camera in it, and later the rank or the
 * fail panel. Open() pairs cards and cameras by index and gives each pair a new render target,
 * which the camera draws into and the card displays. Close() takes the targets away again, and
 * runs too whenever the component is disabled.
 */
#include "module/app/party/game/stop-watch/SplitScreen.h"

#include "engine/base/Record.h"
#include "engine/graphics/RenderTarget.h"

ENGINE_COMPONENT(QuveloParty::StopWatch::ResultFrame, "QuveloParty.StopWatch.ResultFrame",
                 failPanel)
ENGINE_COMPONENT(QuveloParty::StopWatch::SplitScreen, "QuveloParty.StopWatch.SplitScreen",
                 gridLayout, resultFrames, cameras)

namespace QuveloParty::StopWatch {

void ResultFrame::ShowRank(int rankValue) {
    ResultCard::ShowRank(rankValue);
    // A rank that has a text keeps what the base class made of it; otherwise 0 reads FAIL and the
    // rest get dashes.
    if (!GetRankText(rankValue).empty()) return;
    rankText->text = rankValue == 0 ? "FAIL" : "---";
    rank->SetActive(true);
}

void ResultFrame::Clear() {
    ResultCard::Clear();
    failPanel->SetActive(false);
}

void SplitScreen::Open() {
    Object().SetActive(true);
    std::vector<engine::Ref<ResultCard>> cards(resultFrames.begin(), resultFrames.end());
    ResultCard::Fit(*gridLayout, cards);
    // Stops at the shorter list, so a card without a camera stays without a picture.
    for (size_t slot = 0; slot < resultFrames.size() && slot < cameras.size(); ++slot) {
        constexpr int width = 375;
        constexpr int height = 667;
        engine::Camera& camera = *cameras[slot];
        camera.target = engine::Make<engine::RenderTarget>(
            width, height, engine::TargetOptions{.depth = 16, .samples = 4});
        camera.Object().SetActive(true);
        resultFrames[slot]->Clear();
        resultFrames[slot]->SetCapture(camera.target);
    }
}

void SplitScreen::Close() {
    for (const auto& frame : resultFrames) {
        if (frame) frame->SetCapture(nullptr);
    }
    for (const auto& camera : cameras) {
        if (!camera) continue;
        camera->Object().SetActive(false);
        camera->target = nullptr;
    }
    Object().SetActive(false);
}

}  // namespace QuveloParty::StopWatch
