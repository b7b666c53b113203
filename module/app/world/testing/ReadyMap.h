/*
 * Stands in for a loaded map, so that a room can begin without loading one. One object is the
 * feature, the map and its loader, and its answers are fixed, except for the roots, which are
 * whatever the test puts into `things`.
 */
#pragma once

#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// A map that is there.
class ReadyMap : public WorldFeature, public IWorldMap, public IMapLoader {
public:
    std::vector<engine::Ref<engine::SceneObject>> things;

    // The getter is const but hands out a loader that may be changed, hence the cast.
    IMapLoader* mapLoader() const override { return const_cast<ReadyMap*>(this); }
    int GetSelectedLevel() const override { return 0; }
    // Reports no progress: the callback is never called.
    engine::Answer<int> LoadAsync(const qwcommonpb::RoomInfo&,
                                  std::function<void(float)>) override {
        return engine::Result<int>(-1);
    }
    bool isLoaded() const override { return true; }
    qwcommonpb::MapType_Enum mapType() const override { return qwcommonpb::MapType_Enum_Official; }
    std::string mapName() const override { return "park"; }
    std::vector<engine::Ref<engine::SceneObject>> roots() const override { return things; }
    engine::Answer<SpawnPoint> FindSpawnPoint() override {
        return engine::Result<SpawnPoint>(SpawnPoint());
    }
};

}  // namespace QuveloWorld
