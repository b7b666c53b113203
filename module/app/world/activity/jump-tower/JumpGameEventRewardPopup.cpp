/*
 * Tells a reward popup the user's event coins and claimed steps, both read from the running
 * `JumpGame`, and claims a step on the server. A successful answer replaces the list of claimed
 * steps before the popup hears of it. After a lost answer the user is loaded again through the
 * tower to see whether the claim went through.
 */
#include "module/app/world/activity/jump-tower/JumpGameEventRewardPopup.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"
#include "module/app/world/activity/jump-tower/JumpTower.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGameEventRewardPopup,
                 "QuveloWorld.Game.JumpGameEventRewardPopup")

namespace QuveloWorld::Game {

namespace {
JumpGame* Game() { return RoomController::Find<JumpGame>(); }
}  // namespace

int32_t JumpGameEventRewardPopup::GetEventCoin() const {
    return Game() ? Game()->user.eventCoins : 0;
}
bool JumpGameEventRewardPopup::IsRecievedEventStep(int32_t coin) const {
    return Game() && std::ranges::count(Game()->user.eventRewards, coin) > 0;
}

void JumpGameEventRewardPopup::Request(int32_t coin, Received received, OnCallFailed failed) {
    auto* server = Static<World::RpcManager>::Instance();
    auto* game = Game();
    // Neither callback is called here, so a caller can't count on an answer.
    if (!server || !game) return;
    server->GetJumpGameEventReward(coin).Then(
        *game,
        [game, received](const qwpb::ResGetTowerOfHellEventReward& told) {
            game->user.eventRewards = {told.clearstep().begin(), told.clearstep().end()};
            received(Reward::OfAnswer(told));
        },
        [game, coin, received, failed = std::move(failed)](const engine::RpcStatus& status,
                                                           const std::string&) {
            const std::string label = "GetJumpGameEventReward";
            auto* tower = RoomController::Find<JumpTower>();
            // Other failures are reported at once, and so is a lost answer when there is no tower
            // to ask.
            if (!tower || !IsLost(status)) return failed(status, label);
            tower->LoadUser([game, coin, received, failed, status, label](bool isKnown) {
                bool isGiven = isKnown && std::ranges::count(game->user.eventRewards, coin) > 0;
                // The step is booked although its answer was lost. What it gave is unknown here,
                // hence the empty reward.
                isGiven ? received({}) : failed(status, label);
            });
        });
}

}  // namespace QuveloWorld::Game
