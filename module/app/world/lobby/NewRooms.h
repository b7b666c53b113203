#pragma once

#include <string>

#include "engine/base/Answer.h"
#include "engine/scene/Routine.h"
#include "module/app/world-network/lobby/WorldEntry.h"
#include "module/app/world/room/IWorldRoom.h"

namespace QuveloWorld {

/// Where the user's new rooms are made: "" for the present server. Who came by somebody's link may be on one of another
/// region.
engine::RoutineOf<engine::Result<std::string>> ServerOfNewRooms();
/// The scene that begins next enters this one, or makes it.
void ChooseRoom(const VezeZurozu::Net::WorldMapInfo& room, VezeZurozu::Net::ReferrerType type,
                bool isRecently = false);
/// Leaves for the room that is chosen, to be made on that server.
void LeaveForNewRoom(IWorldRoom& present, const std::string& server);

}  // namespace QuveloWorld
