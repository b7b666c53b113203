/*
 * Adds the region and the map's name to an event before it goes to analytics, and names the kind
 * of access to the current room.
 */
#include "module/app/world/area/MapStatistics.h"

#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/room/IWorldRoom.h"

namespace QuveloWorld {

void SendMapStatistics(const std::string& event, engine::Json data) {
    using VezeZurozu::Net::RoomController;
    auto referrer = VezeZurozu::Net::World::Connector::referrerInfo();
    auto* map = RoomController::Find<IWorldMap>();
    const auto* loader = map ? map->mapLoader() : nullptr;
    // What is not known is sent as "", so both keys are there even outside a map.
    data.Set("region", referrer ? referrer->region : "");
    data.Set("place", loader ? loader->mapName() : "");
    QuveloAnalytics::CustomEvent(event, data, AnalyticsType::Ferrow);
}

std::string PublicOrPrivate() {
    auto* room = VezeZurozu::Net::RoomController::Find<IWorldRoom>();
    const auto* info = room ? room->roomInfo() : nullptr;
    // Without a room or its details the answer is "private", so a room is not reported as public
    // by mistake.
    return info ? AccessName(*info) : "private";
}

}  // namespace QuveloWorld
