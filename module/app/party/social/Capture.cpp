/*
 * Takes a picture of the screen when the "Camera" button is pressed, and opens it in a popup
 * together with the ids of the other players. Init binds the button, and TakeScreen does the work
 * across the end of a frame. The popup is closed again as soon as the party searches for a game or
 * counts down to one.
 */
#include "module/app/party/social/Capture.h"

#include "engine/base/Record.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Mask.h"
#include "module/app/party/screen/GameStateController.h"
#include "module/app/world/capture/WorldCaptureResultController.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_COMPONENT(QuveloParty::Capture, "QuveloParty.Capture")

namespace QuveloParty {

using QuveloWorld::WorldBasePopup;
using Result = QuveloWorld::WorldCaptureResultController;
using State = GameStateController::State;

namespace {

/// Those that take the picture: they aren't part of it.
std::vector<engine::Ref<engine::Fade>> Buttons() {
    std::vector<engine::Ref<engine::Fade>> buttons;
    for (const auto* button : engine::Scenes::All<QuveloWorld::WorldButtonBind>()) {
        if (button->Object().name == "Camera")
            buttons.emplace_back(button->Object().GetOrAdd<engine::Fade>());
    }
    return buttons;
}

}  // namespace

void Capture::Init() {
    QuveloWorld::WorldButtonBind::Pressed("Camera").Add(*this, [this] {
        // While a picture is open, another press does nothing.
        if (!WorldBasePopup::FindActive<Result>()) Start(TakeScreen());
    });
    if (auto* states = Find<GameStateController>()) {
        states->onChangeState.Add(*this, [](State, State next) {
            bool begins = next == State::SEARCHING || next == State::COUNT_DOWN;
            if (begins) WorldBasePopup::CloseActive<Result>();
        });
    }
}

engine::Routine Capture::TakeScreen() {
    auto buttons = Buttons();
    for (const auto& button : buttons) button->alpha = 0;
    // The faded buttons must be drawn once before the pixels are read, or they would be in the
    // picture.
    co_await engine::EndOfFrame();
    // The frame is already drawn, so the buttons can return before it is read. One may have been
    // destroyed during the wait, hence the check.
    for (const auto& button : buttons) {
        if (button) button->alpha = 1;
    }
    engine::RenderTarget& screen = engine::RenderTarget::Screen();
    auto picture =
        engine::Make<engine::Texture>(screen.Width(), screen.Height(), engine::PixelFormat::Rgb24);
    screen.ReadInto(*picture, {0, 0, float(screen.Width()), float(screen.Height())});
    std::vector<std::string> others;
    for (const PlayerInfo* player : PartyGamePlayerRegistry::All()) {
        if (!player->IsLocal()) others.push_back(player->userId);
    }
    auto* popup = WorldBasePopup::Create<Result>();
    if (!popup) co_return;
    popup->ShowPicture(picture, QuveloWorld::ICapture::ContentType::PartyGame, others);
    popup->Open();
}

}  // namespace QuveloParty
