#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "module/app/master-data/MapInfo.h"

namespace VezeZurozu::Net::World {

/// A room as the service lists it.
struct TempDivisionInfo {
    std::string id;
    std::string title;
    std::vector<std::string> tags;
    std::string owner;
    std::string serverAddress;
    std::string region;
    std::string mapCode;
    std::string mapId;
    int32_t mapType = 0;
    int32_t roomType = 0;
    int32_t playerCount = 0;
    int32_t maxUserCount = 0;
    int32_t remainPlayerCount = 0;
    bool enableSpectator = false;
    int32_t spectatorCount = 0;
    int32_t maxSpectatorCount = 0;
    int32_t remainSpectatorCount = 0;

    bool operator==(const TempDivisionInfo&) const = default;
    bool IsFull() const { return playerCount >= maxUserCount; }
    /// Whether one may watch there; games on towers have no room for that.
    bool IsEnableObservation() const;
};
struct TempDivisionInfos {
    std::vector<TempDivisionInfo> rooms;
};

/// With its map, if that is known.
struct WorldRoomMapInfo {
    TempDivisionInfo roomInfo;
    Map mapInfo;

    bool operator==(const WorldRoomMapInfo&) const = default;
};

}  // namespace VezeZurozu::Net::World
