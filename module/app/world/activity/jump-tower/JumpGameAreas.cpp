/*
 * Two trigger areas react when the local player arrives; other players' arrivals are ignored. One
 * raises an event that its instances share, the other reports to the tower the step that it read
 * from its master-data row at the start.
 */
#include "module/app/world/activity/jump-tower/JumpGameAreas.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/master-data/TowerOfHell.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/world/activity/jump-tower/JumpTower.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGameStartArea, "QuveloWorld.Game.JumpGameStartArea")
ENGINE_COMPONENT(QuveloWorld::Game::JumpGameRewardPointArea,
                 "QuveloWorld.Game.JumpGameRewardPointArea", playRewardKey)

namespace QuveloWorld::Game {

engine::Event<>& JumpGameStartArea::Entered() {
    // One event for all start areas: a listener hears of an entry without knowing which area it
    // was.
    static engine::Global<engine::Event<>> entered;
    return *entered;
}

void JumpGameStartArea::OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* player) {
    if (!player || !player->IsLocal()) return;
    Debug::Log("[JumpGameStartArea] : " + player->userId);
    Entered().Raise();
}

void JumpGameRewardPointArea::OnStart() {
    auto row = MasterData::TowerOfHellPlayReward::Get(playRewardKey);
    // Without a row there is no step to report, so the component gives itself up.
    if (!row) return Destroy(*this);
    step_ = row->step;
}

void JumpGameRewardPointArea::OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* player) {
    auto* tower = RoomController::Find<JumpTower>();
    if (player && player->IsLocal() && tower) tower->ReqClearJumpGame(step_);
}

}  // namespace QuveloWorld::Game
