/*
 * Keeps the world's idea of how the phone is held in step with the screen. A watch on width and
 * height sets `isPortraitMode` and tells the room's server; buttons and an agreed question only
 * state the wished orientation, and the flag follows when the screen has really turned.
 */
#include "module/app/world/screen/PortraitMode.h"

#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/state/WorldFlags.h"

ENGINE_COMPONENT(QuveloWorld::PortraitMode, "QuveloWorld.PortraitMode")

namespace QuveloWorld {

using engine::Orientation;

void PortraitMode::Init() {
    WorldButtonBind::Pressed("Portrait").Add(*this, [] { Turn(Orientation::Portrait); });
    WorldButtonBind::Pressed("Landscape").Add(*this, [] { Turn(Orientation::LandscapeLeft); });
    auto isUpright = [] { return engine::Screen::Width() < engine::Screen::Height(); };
    // Set here once, because the watch skips its first value and reports changes alone.
    WorldFlags::Set(isPortraitMode, isUpright());
    engine::Watch(
        *this, isUpright,
        [](bool isPortrait) {
            QuveloScreen::SetSize({engine::Screen::Width(), engine::Screen::Height()});
            // Must come before `TellRoom`, which reads this flag.
            WorldFlags::Set(isPortraitMode, isPortrait);
            TellRoom();
        },
        engine::First::Skip);
}

void PortraitMode::OnPlayer(PlayerInfo& player) {
    if (player.IsLocal()) TellRoom();
}

bool PortraitMode::CheckPortrait() {
    if (!WorldFlags::Is(isPortraitMode)) return false;
    // Asks once, however often a feature checks meanwhile. The answer isn't waited for: true only
    // says that the world is upright now.
    if (!isAsking_) Start(AskToTurn());
    return true;
}

engine::Routine PortraitMode::AskToTurn() {
    isAsking_ = true;
    bool agrees = co_await WorldSystemPopup::Ask(
        {.text = "qw_popup_switch_landscape", .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    // Cleared for a refusal too, or the question could not be asked again.
    isAsking_ = false;
    if (!agrees) co_return;
    WorldPopupUIController::ClosePanels();
    Turn(Orientation::LandscapeLeft);
}

void PortraitMode::Turn(Orientation orientation) {
    QuveloScreen::SetPreferOrientation(orientation);
    engine::Preferences::SetInt(VezeZurozu::Net::World::StringKey::LAST_ORIENTATION,
                                int32_t(orientation));
}

void PortraitMode::TellRoom() {
    auto* server = Static<World::RpcManager>::Instance();
    // There may be no connection yet. `OnPlayer` tells the room once the local player is there.
    if (!server) return;
    server->SetScreen(WorldFlags::Is(isPortraitMode) ? qwcommonpb::Portrait_Mode
                                                     : qwcommonpb::Landscape_Mode);
}

}  // namespace QuveloWorld
