/*
 * Lets players choose to play again, with an icon for each who is ready and a gauge that runs
 * empty. OnComplete starts the countdown once the view is fully shown, and its end calls
 * `onTimeout`, unless ShowSelectArea(false) or the end of hiding has stopped it. Area and icons
 * are reset when the view has gone.
 */
#include "module/app/party/screen/PartyReplayView.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/world/screen/FreeScreen.h"

ENGINE_COMPONENT(QuveloParty::PartyReplayView, "QuveloParty.PartyReplayView", readyIcons,
                 replayButton, selectArea, guage)

namespace QuveloParty {

void PartyReplayView::OnCreate() {
    GameActivateView::OnCreate();
    engine::Watch(*this, QuveloWorld::FreeScreen::CoveredBelow,
                  [this](float height) { RaiseSelectArea(height); });
}

void PartyReplayView::RaiseSelectArea(float covered) {
    if (!selectArea) return;
    engine::UiRect& rect = engine::UiRect::Of(*selectArea);
    // Kept from before the first move, so that the area can return to it.
    if (!place_) place_ = rect.Position();
    constexpr float gap = 16;
    float bottom = engine::UiRect::Of(Object()).Local().y;
    float edge = Object().PointToLocal({0, covered, 0}).y - bottom + gap;
    // With a resting height of 200, an edge at 300 raises the area to 300, and one at 150 leaves
    // it at 200.
    rect.SetPosition({place_->x, covered > 0 ? std::max(edge, place_->y) : place_->y});
}

void PartyReplayView::EnableReplayButton(bool enabled) const {
    if (replayButton) replayButton->interactable = enabled;
}

void PartyReplayView::ShowSelectArea(bool show) {
    if (selectArea) selectArea->SetActive(show);
    if (!show) countdown_.Stop();
}

void PartyReplayView::ShowReady(int slot, bool ready) const {
    if (slot < 0 || size_t(slot) >= readyIcons.size()) return;
    if (const auto& icon = readyIcons[size_t(slot)]) icon->SetActive(ready);
}

void PartyReplayView::OnComplete() {
    GameActivateView::OnComplete();
    countdown_.Stop();
    countdown_ = Start(CountDown());
}

engine::Routine PartyReplayView::CountDown() {
    // The server counts by the clock.
    double began = engine::Time::Real();
    while (true) {
        float left = 1 - float(engine::Time::Real() - began) / REPLAY_TIMEOUT;
        if (guage) guage->SetAnchors({0, 0}, {engine::Clamp01(left), 1});
        if (left <= 0) break;
        co_await engine::NextFrame{};
    }
    // Taken out before the call, so it runs once at most and may itself set a new one.
    if (auto call = std::exchange(onTimeout, nullptr)) call();
}

void PartyReplayView::OnReverseComplete() {
    countdown_.Stop();
    if (selectArea) selectArea->SetActive(true);
    for (size_t i = 0; i < readyIcons.size(); ++i) ShowReady(int(i), false);
    GameActivateView::OnReverseComplete();
}

}  // namespace QuveloParty
