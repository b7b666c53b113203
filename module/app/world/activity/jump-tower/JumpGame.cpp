#include "module/app/world/activity/jump-tower/JumpGame.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/links/WorldLobby.h"
#include "module/app/world-network/events/ActivityEvents.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world/activity/CourseFall.h"
#include "module/app/world/activity/jump-tower/JumpGameItem.h"
#include "module/app/world/activity/jump-tower/JumpGameSavePoints.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldScreen.h"
#include "module/app/world/state/WorldFlags.h"

ENGINE_COMPONENT(QuveloWorld::JumpGame, "QuveloWorld.JumpGame")

namespace QuveloWorld {

using engine::Orientation;

namespace {

WorldScreen* Screen() { return engine::Scenes::First<WorldScreen>(); }

}  // namespace

void JumpGame::Init() {
    if (!Dispatcher()) return;
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [](const qwcommonpb::RoomInfo* room) {
        WorldFlags::Set(isJumpGame, room && (IsJumpGameMap(*room) || IsJumpGamePracticeMap(*room)));
    });
    Channel<World::JumpGameChangeItemEvent>()->handler.Add(*this, &JumpGame::ChangeItem);
    Game::WorldGameRespawnedArea::Entered().Add(
        *this, [](Game::WorldGameRespawnedArea&, PlayerInfo& player) {
            if (WorldFlags::Is(isJumpGame)) JumpGameLocalRespawn(player.userId);
        });
    WorldButtonBind::Pressed("Jump").Add(*this, [this] {
        if (WorldFlags::Is(isJumpGame) || WorldFlags::Is(isAnimalRescue)) ShowJump();
    });
}

// --- The phone -------------------------------------------------------------------------------------

void JumpGame::OnMapLoaded() {
    bool isForWide = WorldFlags::Is(isJumpGame) || WorldFlags::Is(isAnimalRescue);
    if (!isForWide || WorldLobby::LastOrientation() == Orientation::LandscapeLeft) return;
    isTurned_ = true;
    constexpr float untilTheMapIsSeen = 0.2F;
    engine::After(*this, untilTheMapIsSeen,
                  [] { QuveloScreen::SetOrientation(Orientation::LandscapeLeft); });
}

void JumpGame::Term() {
    if (std::exchange(isTurned_, false)) QuveloScreen::SetOrientation(Orientation::Portrait);
}

Game::Timer* JumpGame::Clock() {
    auto* screen = Screen();
    return screen && screen->hud ? screen->hud->GetBelow<Game::Timer>(true) : nullptr;
}

std::string JumpGame::Region() { return World::Connector::ReferrerRegion(); }

// --- Players ---------------------------------------------------------------------------------------

void JumpGame::JumpGameLocalRespawn(const std::string& user) {
    CourseFall::Begin(user, [](CharacterMovementController& fallen) {
        auto* saved = Game::JumpGameSaveObjectAreaRegistry::GetActivated();
        if (!saved || !saved->point) return fallen.Respawn();
        fallen.Teleport(saved->point->Position(), saved->point->Angles());
    });
}

void JumpGame::OnPlayer(PlayerInfo& player) {
    if (!WorldFlags::Is(isJumpGame) || !player.Plays() || !player.object) return;
    player.object->GetOrAdd<Game::JumpGameItem>().Apply(player.member.jumpGameItem);
}

void JumpGame::ChangeItem(const std::string& user, const std::string& itemLevel) {
    if (auto* item = WorldPlayerRegistry::Get<Game::JumpGameItem>(user)) item->Apply(itemLevel);
}

void JumpGame::ShowJump() {
    auto* screen = Screen();
    if (!screen || !screen->hud) return;
    for (auto* button : screen->hud->GetAllBelow<WorldButtonBind>()) {
        if (button->Object().name != "Jump") continue;
        // The one from before begins anew.
        if (engine::SceneObject* shown = jump_.Get()) {
            shown->SetActive(false);
            shown->SetActive(true);
        } else {
            jump_.Show("Jump/UIFX_Jump_JumpButton", button->Object());
        }
    }
}

}  // namespace QuveloWorld
