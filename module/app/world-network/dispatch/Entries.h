#pragma once

// What the dispatchers of world and party have in common, for their .cpp files.

#include "engine/scene/Routine.h"
#include "engine/scene/Waits.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world-network/connection/RpcManagerBase.h"
#include "module/app/world-network/connection/ServerSetting.h"
#include "module/app/world-protocol/Requests.h"

namespace VezeZurozu::Net {

RoomVisitor WithAgent(RoomVisitor visitor);

/// Whether the user's tokens may go to that server. One that nobody trustworthy has named yet may be another of the
/// service's, which is asked where its servers are.
engine::RoutineOf<bool> MayGoTo(std::string address, std::string serverType);

/// The server's word for the user, from a manager that outlives the question. One that only got lost is asked for again.
engine::RoutineOf<engine::Result<>> TakeToken(RpcManagerBase* manager);

}  // namespace VezeZurozu::Net
