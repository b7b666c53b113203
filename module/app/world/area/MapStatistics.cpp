#include "module/app/world/area/MapStatistics.h"

#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/room/IWorldRoom.h"

namespace QuveloWorld {

void SendMapStatistics(const std::string& event, engine::Json data) {
    using VezeZurozu::Net::RoomController;
    auto referrer = VezeZurozu::Net::World::Connector::referrerInfo();
    auto* room = RoomController::Find<IWorldRoom>();
    auto* map = RoomController::Find<IWorldMap>();
    const auto* info = room ? room->roomInfo() : nullptr;
    const auto* loader = map ? map->mapLoader() : nullptr;
    data.Set("region", referrer ? referrer->region : "");
    data.Set("roomtype", info && info->type() == qwcommonpb::Normal ? "public" : "private");
    data.Set("place", loader ? loader->mapName() : "");
    QuveloAnalytics::CustomEvent(event, data, AnalyticsType::Ferrow);
}

}  // namespace QuveloWorld
