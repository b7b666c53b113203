/*
 * Declares the loader that owns the scene of an official map. LoadAsync starts the private routine
 * Load, which fills scene_; isLoaded, roots and the destructor all work on that one handle.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Scenes.h"
#include "module/app/world/hub/MapLoaderCommon.h"

namespace QuveloWorld {

/// Brings official maps: scenes of the worlds' content.
class WorldMapLoader : public MapLoaderCommon {
public:
    WorldMapLoader() : MapLoaderCommon({}) {}
    ~WorldMapLoader() override;

    engine::Answer<int> LoadAsync(const qwcommonpb::RoomInfo& room,
                                  std::function<void(float)> onProgress) override;
    bool isLoaded() const override { return scene_.Loaded(); }
    qwcommonpb::MapType_Enum mapType() const override;
    std::string displayName() const override;
    std::string feedMapCode() const override;
    std::vector<engine::Ref<engine::SceneObject>> roots() const override;

protected:
    std::vector<SpawnPoint> SpawnPoints() const override;

private:
    engine::Routine Load(std::string key, int level, std::function<void(float)> onProgress,
                         engine::Promise<int> loaded);

    // Set when a load succeeds while the loader is still alive, and unloaded by the destructor.
    // Until then isLoaded asks an empty handle.
    engine::Scene scene_;
};

}  // namespace QuveloWorld
