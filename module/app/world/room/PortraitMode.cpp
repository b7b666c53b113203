/*
 * Turns the screen on request and lets the rest of the world follow. Turn only asks for an
 * orientation; the flag, the message to the room and a waiting callback come in OnTurned, once the
 * screen's width and height have really changed places. A turn that Turn didn't start takes the
 * same path, but without the hint. CheckPortrait keeps its caller's callback until then and puts
 * the question to the user.
 */
#include "module/app/world/room/PortraitMode.h"

#include <utility>

#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::TurnHint, "QuveloWorld.TurnHint", tooltip, counter)
ENGINE_COMPONENT(QuveloWorld::PortraitMode, "QuveloWorld.PortraitMode")

namespace QuveloWorld {

using engine::Orientation;

namespace {
// As the hints' templates name them.
const engine::HeldKey chatHints("ChatModeTooltipShowCount");
const engine::HeldKey playHints("PlayModeTooltipShowCount");
}  // namespace

void PortraitMode::Init() {
    WorldButtonBind::Pressed("Portrait").Add(*this, [this] { Turn(Orientation::Portrait); });
    WorldButtonBind::Pressed("Landscape").Add(*this, [this] { Turn(Orientation::LandscapeLeft); });
    auto isUpright = [] { return engine::Screen::Width() < engine::Screen::Height(); };
    // Set by hand because the watch below skips the first value. A square screen counts as
    // landscape.
    WorldFlags::Set(isPortraitMode, isUpright());
    engine::Watch(
        *this, isUpright, [this](bool isPortrait) { OnTurned(isPortrait); }, engine::First::Skip);
}

void PortraitMode::OnTurned(bool isPortrait) {
    QuveloScreen::SetSize({engine::Screen::Width(), engine::Screen::Height()});
    WorldBasePopup::CloseActive("WorldUserReportPopup");
    WorldFlags::Set(isPortraitMode, isPortrait);
    // After the flag, which it reads.
    TellRoom();
    // Taken out before the call, so it runs once at most and may itself leave a new one. If the
    // screen is still upright it is dropped.
    auto next = std::exchange(onTurned_, nullptr);
    if (next && !isPortrait) next();
    // Set while a turn from Turn is under way; after its time limit a late change brings no hint.
    if (!turning_) return;
    turning_.reset();
    // The HUD has the other button by then.
    engine::After(*this, 0, Hint);
}

void PortraitMode::OnMapLoaded() {
    if (WorldFlags::Is(isPortraitMode)) Hint();
}

/// Whoever has seen one of them three times knows both. Who is alone has nobody to chat with.
void PortraitMode::Hint() {
    if (WorldFlags::Is(isSingleMode)) return;
    constexpr int32_t enough = 3;
    // One counter has to reach three by itself: 2 and 2 still show a hint, 3 and 0 don't.
    bool isKnown = NativePreference::GetInt(chatHints) >= enough ||
                   NativePreference::GetInt(playHints) >= enough;
    auto* hint = engine::Scenes::First<TurnHint>();
    if (!hint || isKnown) return;
    // The hint found in the scene names the counter to raise, so both kinds share this code.
    const engine::Key counter(hint->counter);
    NativePreference::SetInt(counter, NativePreference::GetInt(counter) + 1);
    hint->Show();
}

void ButtonHint::Show() {
    constexpr double readable = 6;
    tooltip->SetActive(true);
    engine::After(*this, readable, [this] { tooltip->SetActive(false); });
}

void PortraitMode::OnPlayer(PlayerInfo& player) {
    // Init sets the flag without telling the server, so this reports the mode when the user's own
    // player appears.
    if (player.IsLocal()) TellRoom();
}

bool PortraitMode::CheckPortrait(std::function<void()> onTurned, std::function<bool()> isCurrent) {
    if (!WorldFlags::Is(isPortraitMode)) return false;
    // A later caller replaces an earlier one even while the question is open; that question then
    // serves the latest, and no second one opens.
    onTurned_ = std::move(onTurned);
    isCurrent_ = std::move(isCurrent);
    if (!isAsking_) Start(AskToTurn());
    return true;
}

engine::Routine PortraitMode::AskToTurn() {
    isAsking_ = true;
    bool agrees =
        co_await WorldSystemPopup::Ask({.text = "qw_popup_switch_landscape",
                                        .cancel = "QW_COMMON_CONFIRM_CANCLE",
                                        .isCurrent = [self = engine::Ref(this)] {
                                            // The question also goes when the component is gone or
                                            // the screen has been turned meanwhile.
                                            return self && WorldFlags::Is(isPortraitMode) &&
                                                   (!self->isCurrent_ || self->isCurrent_());
                                        }});
    isAsking_ = false;
    if (!agrees) {
        // Otherwise a later turn by button would still run what the user has declined.
        onTurned_ = nullptr;
        co_return;
    }
    WorldPopupUIController::ClosePanels();
    Turn(Orientation::LandscapeLeft);
}

void PortraitMode::Turn(Orientation orientation) {
    constexpr double longest = 0.7;
    turning_.reset();
    turning_ = Loading::Create("ApplyOrientation");
    // Ends the timer of an earlier turn, which would otherwise take this turn's loading away too
    // soon.
    waiting_.End();
    // The measures may not change at all, as when the screen already lies that way, and OnTurned
    // then doesn't come to end the loading.
    waiting_ = engine::After(*this, longest, [this] { turning_.reset(); });
    QuveloScreen::SetPreferOrientation(orientation);
    engine::Preferences::SetInt(VezeZurozu::Net::World::StringKey::LAST_ORIENTATION,
                                int32_t(orientation));
}

void PortraitMode::TellRoom() {
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) return;
    server->SetScreen(WorldFlags::Is(isPortraitMode) ? qwcommonpb::Portrait_Mode
                                                     : qwcommonpb::Landscape_Mode);
}

}  // namespace QuveloWorld
