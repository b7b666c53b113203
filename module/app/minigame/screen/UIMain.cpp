/*
 * Fills the screen that stands during play from three sources: the players' counts, the countdown
 * and the user's own player. OnCreate subscribes to the first two and FollowPlayer to the last;
 * each draws its part at once and again on every change. ShowPlayer and ShowThings take the user
 * for granted, which holds because FollowPlayer calls and subscribes them only once it has found
 * one.
 */
#include "module/app/minigame/screen/UIMain.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "module/app/minigame/flow/GameCountdown.h"
#include "module/app/minigame/flow/MsResourceMgr.h"
#include "module/app/minigame/map/PlayerData.h"
#include "module/app/minigame/player/Players.h"

ENGINE_COMPONENT(MiniGame::UIMain, "MiniGame.UIMain", Panel, view, zombieCountText, humanCountText,
                 timeDowmText, coin, useItemBtn, useItemImage, useItemEffect, hurtEffect)

namespace MiniGame {

using VezeZurozu::Net::RoomController;

namespace {

/// The user's; null before it is there.
MiniGame4PlayerBase* User() {
    auto* players = RoomController::Find<Players>();
    return players ? players->GetMainPlayer() : nullptr;
}

}  // namespace

// Not later: it is seen in the frame in which it is made.
void UIMain::OnCreate() {
    auto* players = RoomController::Find<Players>();
    players->onCount.Add(*this, [this] { ShowCount(); });
    ShowCount();
    engine::Watch(
        *this, [] { return RoomController::Find<GameCountdown>()->gameEndTime(); },
        [this](int seconds) {
            // The last second stays until the result comes.
            if (seconds < 1) return;
            // Minutes and seconds with two digits each: 125 gives "02:05".
            timeDowmText->text = engine::Format("{0:D2}:{1:D2}", seconds / 60, seconds % 60);
        });
    useItemBtn->clicked.Add(*this, [] {
        // The user is looked up at the click, not kept from the start, so a click without one does
        // nothing.
        if (auto* user = User()) user->Object().Get<PlayerData>()->UseItem();
    });
    FollowPlayer();
}

void UIMain::FollowPlayer() {
    MiniGame4PlayerBase* user = User();
    if (!user) return;
    user->changed.Add(*this, [this] { ShowPlayer(); });
    user->Object().Get<PlayerData>()->changed.Add(*this, [this] { ShowThings(); });
    ShowPlayer();
    ShowThings();
}

void UIMain::ShowCount() const {
    auto* players = RoomController::Find<Players>();
    int zombies = players->zombieCount();
    zombieCountText->text = std::to_string(zombies);
    humanCountText->text = std::to_string(players->Count() - zombies);
}

void UIMain::ShowPlayer() {
    const MiniGame4PlayerBase& user = *User();
    bool isHuman = user.state() == PlayerState::Human;
    view->Object().SetActive(!isHuman);
    // lastHp_ is renewed before isHuman is tested, so it stays right for a zombie as well. It
    // starts at 0, so the first call shows no bite.
    if (std::exchange(lastHp_, user.HP()) > user.HP() && isHuman) {
        hurtEffect->SetActive(true);
        engine::After(*this, 0.1, [this] { hurtEffect->SetActive(false); });
    }
    // The item button depends on the state too: a user who turns into a zombie must lose it even
    // if the things held haven't changed.
    ShowThings();
}

void UIMain::ShowThings() const {
    const MiniGame4PlayerBase& user = *User();
    const auto* things = user.Object().Get<PlayerData>();
    coin->text = "X " + std::to_string(things->CoinNumber());
    auto held = things->pickUpItem();
    const auto* row = held ? MsConfigData::Find<ZombieItemVOData>(held->modelId) : nullptr;
    // Three things must hold: an item is held, its row is in the table, and the user is human.
    // Otherwise the button is hidden and its pictures stay as they were.
    bool canUse = row && user.state() == PlayerState::Human;
    useItemBtn->Object().SetActive(canUse);
    if (!canUse) return;
    useItemImage->texture = MsResourceMgr::Load<engine::Texture>("UI/Item/Icon/" + row->icon);
    useItemEffect->texture =
        MsResourceMgr::Load<engine::Texture>("UI/Item/effect/" + row->icon + "_effect");
}

}  // namespace MiniGame
