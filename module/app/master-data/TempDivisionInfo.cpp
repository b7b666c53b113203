/*
 * Registers the fields of rooms and room lists as engine records, and decides whether a room may
 * be watched.
 */
#include "module/app/master-data/TempDivisionInfo.h"

#include "engine/base/Record.h"

using VezeZurozu::Net::World::TempDivisionInfo;
using VezeZurozu::Net::World::TempDivisionInfos;

ENGINE_RECORD(TempDivisionInfo, enableSpectator, id, mapCode, mapId, mapType, maxSpectatorCount,
              maxUserCount, owner, playerCount, region, remainPlayerCount, remainSpectatorCount,
              roomType, serverAddress, spectatorCount, tags, title)
ENGINE_RECORD(TempDivisionInfos, rooms)

bool TempDivisionInfo::IsEnableObservation() const {
    // The flag alone isn't enough: rooms on the two jumping maps refuse spectators even with
    // enableSpectator set.
    return enableSpectator && mapCode != "map/Game_Jump" && mapCode != "map/Game_JumpTraining";
}
