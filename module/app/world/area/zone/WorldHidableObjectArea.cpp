#include "module/app/world/area/zone/WorldHidableObjectArea.h"

#include "engine/base/Record.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/area/MapStatistics.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/screen/WorldBasePopup.h"

ENGINE_COMPONENT(QuveloWorld::WorldHidableObjectArea, "QuveloWorld.WorldHidableObjectArea", targets,
                 defaultOnOff)
ENGINE_COMPONENT(QuveloWorld::WorldSendAnalyticsObjectArea,
                 "QuveloWorld.WorldSendAnalyticsObjectArea")

namespace QuveloWorld {

void WorldHidableObjectArea::Refresh() const {
    bool isShown = defaultOnOff != !Users().empty();
    for (const auto& target : targets) {
        if (target) target->SetActive(isShown);
    }
}

void WorldSendAnalyticsObjectArea::OnTriggerAreaEnter(engine::Collider& /*other*/,
                                                      PlayerInfo* player) {
    auto* map = VezeZurozu::Net::RoomController::Find<IWorldMap>();
    const IMapLoader* loader = map ? map->mapLoader() : nullptr;
    if (!player || !player->IsLocal() || !loader) return;
    const char* kind = loader->mapType() == qwcommonpb::MapType_Enum_Official ? "official"
                       : loader->mapType() == qwcommonpb::MapType_Enum_Custom ? "custom"
                                                                              : "nonetype";
    bool isTimed = WorldBasePopup::FindActive("WorldStopwatchPopup") != nullptr;
    SendMapStatistics("quveloworld.jumping.play",
                      engine::Json::Object()
                          .Set("maptype", kind)
                          .Set("player", VezeZurozu::Net::Account::id())
                          .Set("stopwatch", isTimed ? "on" : "off")
                          .Set("levelarea", std::to_string(map->GetSelectedLevel()))
                          .Set("jumpobjtype", "start"));
}

}  // namespace QuveloWorld
