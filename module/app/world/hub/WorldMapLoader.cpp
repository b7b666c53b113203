/*
 * Turns a room's map code into a scene that is added to the running one. LoadAsync picks the
 * scene's key and starts Load, which refreshes the table of keys if needed, asks before a large
 * download on a mobile network, and reports progress until the scene is there. The answer is the
 * chosen level, or -1 for a map without levels. The map code and room id kept by LoadAsync serve
 * the names and spawn points later.
 */
#include "module/app/world/hub/WorldMapLoader.h"

#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"
#include "module/app/master-data/Backgrounds.h"
#include "module/app/master-data/WorldContents.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world/room/WorldFeature.h"

using MasterData::BackgroundLevel;
using MasterData::BackgroundLevelRow;
using VezeZurozu::Net::World::Connector;

namespace QuveloWorld {

engine::Answer<int> WorldMapLoader::LoadAsync(const qwcommonpb::RoomInfo& room,
                                              std::function<void(float)> onProgress) {
    mapName_ = room.mapcode();
    roomId_ = room.id();
    // Most maps have none: they are a scene of their own name.
    auto levels = BackgroundLevel::Where(&BackgroundLevelRow::bg_res_id, mapName_);
    // -1 stands for a map without levels. It is also what the caller gets as the answer, so it
    // must not be used as an index.
    int level = levels.empty() ? -1 : Choose(roomId_, int(levels.size()));
    engine::Promise<int> loaded;
    engine::Dispatcher::Start(Load(level < 0 ? mapName_ : levels[size_t(level)]->level_res_id,
                                   level, std::move(onProgress), loaded),
                              scope_);
    return loaded.Answer();
}

engine::Routine WorldMapLoader::Load(std::string key, int level,
                                     std::function<void(float)> onProgress,
                                     engine::Promise<int> loaded) {
    // 100 << 20 is 104,857,600 bytes, or 100 MiB.
    constexpr uint64_t large = 100 << 20;
    // Maps that come with the application need no table of keys.
    bool isBuiltIn = !AssetAddressing::HasScene(key) && engine::Scenes::Exists(key);
    // What the new table lacks is told when it is loaded.
    if (!isBuiltIn && !AssetAddressing::HasScene(key)) {
        std::ignore = co_await AssetAddressing::Update();
    }
    uint64_t missing = AssetAddressing::GetTotalDownloadBytes(key);
    // The order matters: the user is asked only if the download is above the limit and the network
    // is mobile. A refusal ends the load with Cancelled before any scene is requested.
    if (missing > large && IsOnMobileNetwork() && !co_await AskForMobileData()) {
        co_return loaded.Give(engine::Error{Cancelled});
    }
    Debug::LogWarningFormat("[WorldMapLoader] LoadMap: {0}({1}) - {2}", key, level,
                            missing > 0 ? "Download" : "Already Downloaded");
    // -1 marks a load without a download; onDownloaded then leaves the end time alone as well.
    Connector::SetDownloadStartTime(missing > 0 ? float(engine::Time::Real()) : -1);
    auto onDownloaded = [missing] {
        if (missing > 0) Connector::SetDownloadEndTime(float(engine::Time::Real()));
    };
    constexpr auto mode = engine::Scenes::Mode::Add;
    auto loading = isBuiltIn ? AssetOperation<engine::Scene>{engine::Scenes::Load(key, mode), {}}
                             : AssetAddressing::LoadScene(key, mode, onDownloaded);
    // A map that comes when nobody waits for it any more leaves at once.
    loading.answer.Then(engine::Always(), [this, level, loaded, alive = engine::Ref(scope_)](
                                              const engine::Result<engine::Scene>& scene) {
        // The loader may be gone by now, so this is tested before any member is touched. A scene
        // that comes too late has no owner and is unloaded here.
        if (!alive) {
            if (scene) engine::Scenes::Unload(*scene);
        } else if (scene) {
            scene_ = *scene;
            loaded.Give(level);
        } else {
            loaded.Give(scene.Error());
        }
    });
    // Progress is reported before the test, so onProgress is called at least once, even if the
    // scene is ready at once. The result itself goes out through the callback above, not from this
    // loop.
    while (true) {
        onProgress(loading.PercentComplete());
        if (loading.answer.Ready()) co_return;
        co_await engine::NextFrame{};
    }
}

qwcommonpb::MapType_Enum WorldMapLoader::mapType() const {
    return qwcommonpb::MapType_Enum_Official;
}

std::string WorldMapLoader::displayName() const {
    auto map = VezeZurozu::Net::WorldContents::FindAny(mapName_);
    return map ? map->displayName : "";
}
std::string WorldMapLoader::feedMapCode() const {
    return VezeZurozu::Net::WorldContents::GetFeedMapCode(mapName_);
}

WorldMapLoader::~WorldMapLoader() {
    if (scene_.Loaded()) engine::Scenes::Unload(scene_);
}

std::vector<engine::Ref<engine::SceneObject>> WorldMapLoader::roots() const {
    std::vector<engine::Ref<engine::SceneObject>> roots;
    for (auto& root : scene_.Roots()) roots.emplace_back(root);
    return roots;
}

std::vector<IMapLoader::SpawnPoint> WorldMapLoader::SpawnPoints() const {
    auto area = [](int index) {
        return engine::Scenes::Find("Spawn Area (" + std::to_string(index) + ")");
    };
    // The room's id picks one of five areas. A map that lacks the picked one falls back to "Spawn
    // Area (0)", and one without that gives an empty list.
    engine::SceneObject* chosen = area(Choose(roomId_, 5));
    if (!chosen) chosen = area(0);
    std::vector<SpawnPoint> points;
    if (!chosen) return points;
    for (const auto& point : chosen->Children())
        points.push_back({point->Position(), point->Angles()});
    return points;
}

}  // namespace QuveloWorld
