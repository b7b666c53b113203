#include "module/app/world/activity/jump-tower/JumpGameEventRewardPopup.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"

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
    if (!server || !game) return;
    server->GetJumpGameEventReward(coin).Then(
        *game,
        [game, received = std::move(received)](const qwpb::ResGetTowerOfHellEventReward& told) {
            game->user.eventRewards = {told.clearstep().begin(), told.clearstep().end()};
            received(Reward::OfAnswer(told));
        },
        std::move(failed));
}

}  // namespace QuveloWorld::Game
