#pragma once

#include <functional>
#include <string>
#include <vector>

#include "module/Tremlow.ZevaVodevo.Core/KondriMapLoader.h"
#include "module/app/world/hub/MapLoaderCommon.h"

namespace QuveloWorld {

/// Brings maps that users have built, also the one that its maker is trying out.
class KondriMapLoader : public MapLoaderCommon {
public:
    /// The error for a map that needs a newer application. The user is told already; `onOutdated` hears when they
    /// have answered.
    static constexpr const char* Outdated = "NotCompatibleCustomMap";

    KondriMapLoader(Kondri::KondriMapLoader& runtime, std::function<void()> onOutdated)
        : MapLoaderCommon({{0, 10, 0}, {}}),
          kondriMapLoader_(runtime),
          onOutdated_(std::move(onOutdated)) {}
    ~KondriMapLoader() override;

    engine::Answer<int> LoadAsync(const qwcommonpb::RoomInfo& room,
                                  std::function<void(float)> onProgress) override;
    bool isLoaded() const override { return isMapLoaded_; }
    qwcommonpb::MapType_Enum mapType() const override;
    std::string customMapId() const override { return customMapId_; }
    bool useInventory() const override { return map_.mapMeta.useInventory; }
    std::vector<engine::Ref<engine::SceneObject>> roots() const override;

protected:
    std::vector<SpawnPoint> SpawnPoints() const override;

private:
    /// `built` tells of the map that the runtime builds.
    engine::RoutineOf<engine::Result<int>> Load(engine::Answer<int> built);
    /// The map's description, or why there is none.
    engine::RoutineOf<engine::Result<Tremlow::InspectorMapInfo>> Ask() const;
    void Preview();
    /// Whether the map needs a newer application; the user is then asked to get it.
    bool IsOutdated(const std::string& minVersion) const;
    /// The map says how everybody moves there.
    void Apply();

    engine::Ref<Kondri::KondriMapLoader> kondriMapLoader_;
    std::function<void()> onOutdated_;
    std::string customMapId_;
    Tremlow::PlayMapMeta map_;
    bool isMapLoaded_ = false;
};

}  // namespace QuveloWorld
