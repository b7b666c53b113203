/*
 * Runs what the jump tower and the practice courses share: the world flag, the phone's
 * orientation, respawning after a fall, worn items and the jump button's effect. Init subscribes
 * to the server's events and to the scene's, and most handlers first check a world flag, since the
 * component also lives in other worlds. A worn item is stored with the player's member data and
 * shown by a component on the player's object, so it outlasts that object.
 */
#include "module/app/world/activity/jump-tower/JumpGame.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ActivityEvents.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world/activity/CourseFall.h"
#include "module/app/world/activity/jump-tower/JumpGameItem.h"
#include "module/app/world/activity/jump-tower/JumpGameSavePoints.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldScreen.h"

ENGINE_COMPONENT(QuveloWorld::JumpGame, "QuveloWorld.JumpGame")

namespace QuveloWorld {

using engine::Orientation;

void JumpGame::Init() {
    if (!Dispatcher()) return;
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [](const qwcommonpb::RoomInfo* room) {
        // Without a room the flag is cleared. Practice maps count as well as the tower.
        WorldFlags::Set(isJumpGame, room && (IsJumpGameMap(*room) || IsJumpGamePracticeMap(*room)));
    });
    Channel<World::JumpGameChangeItemEvent>()->handler.Add(
        *this, [this](const std::string& player, const std::string& itemLevel) {
            ChangeItem(player, itemLevel);
        });
    Game::WorldGameRespawnedArea::Entered().Add(
        *this, [](Game::WorldGameRespawnedArea&, PlayerInfo& player) {
            if (WorldFlags::Is(isJumpGame)) JumpGameLocalRespawn(player.userId);
        });
    WorldButtonBind::Pressed("Jump").Add(*this, [this] {
        if (WorldFlags::HasCourse()) ShowJump();
    });
}

// --- The phone -------------------------------------------------------------------------------------

void JumpGame::OnMapLoaded() {
    // Raised for each map, before the check below can return.
    OnMap.Raise();
    if (!WorldFlags::HasCourse() || WorldLobby::LastOrientation() == Orientation::LandscapeLeft)
        return;
    // Set before the delay, so that Term turns the phone back even if the user leaves within that
    // time.
    isTurned_ = true;
    constexpr float untilTheMapIsSeen = 0.2F;
    engine::After(*this, untilTheMapIsSeen,
                  [] { QuveloScreen::SetOrientation(Orientation::LandscapeLeft); });
}

void JumpGame::Term() {
    // A portal may have said how it goes on.
    if (std::exchange(isTurned_, false))
        QuveloScreen::SetOrientation(WorldLobby::LastOrientation());
}

Game::Timer* JumpGame::Clock() {
    auto* screen = engine::Scenes::First<WorldScreen>();
    // Null while there is no screen or HUD, so callers have to check.
    return screen && screen->hud ? screen->hud->GetBelow<Game::Timer>(true) : nullptr;
}

std::string JumpGame::Region() { return World::Connector::ReferrerRegion(); }

// --- Players ---------------------------------------------------------------------------------------

void JumpGame::JumpGameLocalRespawn(const std::string& user) {
    CourseFall::Begin(user, [](CharacterMovementController& fallen) {
        // Looked up when the fall is handled, not when it begins. Without an activated save point,
        // or if its point is missing, the player is taken back the usual way.
        auto* saved = Game::JumpGameSaveObjectAreaRegistry::GetActivated();
        if (!saved || !saved->point) return CourseFall::TakeBack(fallen);
        fallen.Teleport(saved->point->Position(), saved->point->Angles());
    });
}

void JumpGame::OnPlayer(PlayerInfo& player) {
    if (!WorldFlags::Is(isJumpGame) || !player.Plays() || !player.object) return;
    // An item told before the player had an object was only stored by Put; here it becomes
    // visible.
    player.object->GetOrAdd<Game::JumpGameItem>().Apply(player.member.jumpGameItem);
}

// --- Items -----------------------------------------------------------------------------------------

void JumpGame::ChangeItem(const std::string& user, const std::string& itemLevel) const {
    Put(user, itemLevel);
    OnItems.Raise();
}

void JumpGame::SetItems(std::vector<std::string> items, int64_t coins) {
    ++timesTold_;
    user.items = std::move(items);
    JumpGameUser::SetCoins(coins);
    // Raised last, so that listeners see the new items and coins together.
    OnItems.Raise();
}

MasterData::TowerOfHellItem::Found JumpGame::Owned(std::string_view itemId) const {
    for (const std::string& owned : user.items) {
        // The user owns levels, not items, so each one is looked up to find its item. Unknown
        // levels are passed over, and the first match wins.
        auto level = MasterData::TowerOfHellItem::Get(owned);
        if (level && level->item_id == itemId) return level;
    }
    return nullptr;
}

std::string JumpGame::Worn() {
    auto* item = WorldPlayerRegistry::Local<Game::JumpGameItem>();
    // Empty when the local player has no item component yet.
    return item ? item->ItemLevel() : "";
}

void JumpGame::Wear(const std::string& itemLevel) {
    // Changes the user's own item locally without raising OnItems, unlike ChangeItem.
    Put(VezeZurozu::Net::Account::id(), itemLevel);
}

void JumpGame::Put(const std::string& user, const std::string& itemLevel) {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    // A user who isn't in the registry is ignored.
    if (!player) return;
    // Whoever watches for a while comes back with it.
    player->member.jumpGameItem = itemLevel;
    // Without the component the stored level is enough: OnPlayer applies it later.
    if (auto* item = player->Get<Game::JumpGameItem>()) item->Apply(itemLevel);
}

// --- The HUD ---------------------------------------------------------------------------------------

engine::SceneObject* JumpGame::Button(std::string_view name) {
    auto* screen = engine::Scenes::First<WorldScreen>();
    if (!screen || !screen->hud) return nullptr;
    for (auto* button : screen->hud->GetAllBelow<WorldButtonBind>(true)) {
        // Compares the names of the scene objects; the first match is taken, and null means there
        // is none.
        if (button->Object().name == name) return &button->Object();
    }
    return nullptr;
}

void JumpGame::ShowJump() {
    engine::SceneObject* button = Button("Jump");
    if (!button) return;
    // The one from before begins anew.
    if (engine::SceneObject* shown = jump_.Get()) {
        // Switching it off and on restarts an effect that is still shown, so quick taps don't pile
        // up several of them.
        shown->SetActive(false);
        shown->SetActive(true);
    } else {
        jump_.Show("Jump/UIFX_Jump_JumpButton", *button);
    }
}

}  // namespace QuveloWorld
