/*
 * Hands a tap on the object to the room's IShootingReward feature, if one is there; in a room
 * without one the tap does nothing.
 */
#include "module/app/world/area/gift/WorldRewardObjectArea.h"

#include "engine/base/Record.h"
#include "module/app/room-common/RoomController.h"

ENGINE_COMPONENT(QuveloWorld::WorldRewardObjectArea, "QuveloWorld.WorldRewardObjectArea")

namespace QuveloWorld {

void WorldRewardObjectArea::OnClick() {
    auto* range = VezeZurozu::Net::RoomController::Find<IShootingReward>();
    if (range) range->OnClickShootingReward();
}

}  // namespace QuveloWorld
