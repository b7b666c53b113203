#include "module/app/minigame/map/GameMap.h"

#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "module/Tremlow.ZevaVodevo.Core/KondriMapLoader.h"
#include "module/app/minigame/flow/GameRoad.h"
#include "module/app/minigame/flow/MsConfigData.h"
#include "module/app/minigame/flow/MsResourceMgr.h"
#include "module/app/minigame/map/MiniGame4MapController.h"
#include "module/app/world/hub/MapParts.h"

ENGINE_COMPONENT(MiniGame::GameMap, "MiniGame.GameMap")

namespace MiniGame {

using engine::Answer;
using engine::SceneObject;

Answer<> GameMap::Load() {
    const MatchRoom& room = Find<GameRoad>()->room();
    if (!room.kondriMapId.empty()) return LoadBuilt(room.kondriMapId);
    const std::string path = "Prefab/MAP_" + std::to_string(room.mapId);
    auto map = MsResourceMgr::Load<engine::Template>(path);
    if (!map) return engine::Result<>(engine::Error{"there is no " + path});
    Instantiate(*map).GetOrAdd<MiniGame4MapController>();
    return engine::Result<>(engine::Nothing());
}

Answer<> GameMap::LoadBuilt(const std::string& code) {
    SceneObject& root = SceneObject::Create("Map");
    root.Add<MiniGame4MapController>();
    auto& loader = root.Add<Kondri::KondriMapLoader>();
    // Strangers have built it.
    loader.mayHold = QuveloWorld::MayStandInMaps;
    engine::Promise<> loaded;
    loader.callbackResults.Add(*this, [loaded](const std::string& error) {
        loaded.Give(error.empty() ? engine::Result<>(engine::Nothing()) : engine::Error{error});
    });
    loader.LoadMap(code, true);
    return loaded.Answer();
}

std::optional<engine::Vector3> GameMap::Point(int posId) const {
    const auto* place = MsConfigData::Find<ZombiePositionVOData>(posId);
    if (!place) return std::nullopt;
    return engine::Vector3(place->posX, place->posY, place->posZ) / 100.F;
}

}  // namespace MiniGame
