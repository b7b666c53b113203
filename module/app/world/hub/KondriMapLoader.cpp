/*
 * Loads a map built by users, either by its id from the service or as the local preview of its
 * maker. `LoadAsync` hooks a promise to the runtime's result and then takes one of two ways:
 * `Preview` in single mode, otherwise the routine `Load`, which asks for the description, checks
 * version and network, and starts the runtime. Both ways leave the description in `map_`, from
 * which movement and spawn points are taken later.
 */
#include "module/app/world/hub/KondriMapLoader.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Ask.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.API/WorldRoutes.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/local-server/LocalWorldServer.h"
#include "module/app/world/hub/MapParts.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/room/WorldFeature.h"

using engine::Error;
using Tremlow::InspectorMapInfo;
using VezeZurozu::Net::World::Connector;
using VezeZurozu::Net::World::LocalWorldServer;

namespace QuveloWorld {

engine::Answer<int> KondriMapLoader::LoadAsync(const qwcommonpb::RoomInfo& room,
                                               std::function<void(float)> onProgress) {
    mapName_ = room.mapcode();
    customMapId_ = room.mapid();
    roomId_ = room.id();
    engine::Promise<int> loaded;
    kondriMapLoader_->mayHold = MayStandInMaps;
    // Both callbacks are added before either way below starts the runtime, so a result that comes
    // at once isn't missed. They are tied to `scope_`, as the second one uses `this`.
    kondriMapLoader_->callbackProgresses.Add(scope_, std::move(onProgress));
    kondriMapLoader_->callbackResults.Add(scope_, [this, loaded](const std::string& error) {
        isMapLoaded_ = error.empty();
        // The runtime reports success as an empty error text, and the promise then gets -1; other
        // text becomes the error.
        loaded.Give(error.empty() ? engine::Result<int>(-1) : Error{error});
    });
    if (auto* connector = Connector::instance(); connector && connector->isSingleMode) {
        Preview();
        return loaded.Answer();
    }
    // `Load` gets the promise's answer, so it can end early with an error of its own or wait for
    // the runtime's result.
    return engine::Ask(Load(loaded.Answer()), scope_);
}

void KondriMapLoader::Preview() {
    auto description = Kondri::PathUtils::GetTempMapMetaPath();
    bool hasMap = engine::Files::Exists(description);
    if (hasMap) {
        // What can't be read is told by the runtime, which reads the same file.
        auto text = engine::Files::ReadText(description);
        auto json = engine::Json::Parse(text ? *text : "");
        if (json) map_ = engine::FromJson<Tremlow::PlayMapMeta>(*json);
    } else {
        map_.spawnPoints = {{}};
    }
    // Set after the description is read, so a previewed map can't turn the inventory on.
    map_.mapMeta.useInventory = false;
    Apply();
    if (auto* server = Static<LocalWorldServer>::Instance()) {
        std::vector<engine::Vector3> places;
        for (const auto& point : map_.spawnPoints) places.push_back(point.position);
        server->SetSpawnPoints(std::move(places));
    }
    // Who is alone and tries out no map comes to the playground.
    if (!hasMap) return kondriMapLoader_->LoadMap("playground", true);
    kondriMapLoader_->LoadPreviewMap();
}

bool KondriMapLoader::IsOutdated(const std::string& minVersion) const {
    auto referrer = Connector::referrerInfo();
    // The version is compared only when the referrer wants it; otherwise no map counts as
    // outdated. The callback holds a copy of `onOutdated_` and calls it whatever the user
    // answered.
    return referrer && referrer->checkMapVersion &&
           !Connector::CheckMapVersion(minVersion, [next = onOutdated_](bool) { next(); });
}

void KondriMapLoader::Apply() {
    CharacterMovementBase::ModifyAll(scope_,
                                     {.speed = map_.mapMeta.speed, .jump = map_.mapMeta.jump});
}

engine::RoutineOf<engine::Result<int>> KondriMapLoader::Load(engine::Answer<int> built) {
    auto info = co_await Ask();
    if (!info) {
        engine::Log::Error(info.Error().text);
        co_return info.Error();
    }
    map_ = info->ToPlayMapMeta();
    Apply();
    // This comes before the cache and network checks, so nothing is downloaded for a map that
    // can't run here.
    if (IsOutdated(info->version())) co_return Error{Outdated};
    using Utils = Kondri::KondriMapUtils;
    const bool isThere = Utils::IsExistCache(map_) || Utils::Ships(map_.code);
    // The user is asked only when the map is neither cached nor shipped and the network is mobile;
    // the order of the conditions keeps the question from popping up otherwise.
    if (!isThere && IsOnMobileNetwork() && !co_await AskForMobileData()) {
        co_return Error{Cancelled};
    }
    Debug::LogFormat("[KondriMapLoader] {0}: {1}", isThere ? "Already downloaded" : "Download",
                     map_.code);
    kondriMapLoader_->LoadMap(map_);
    co_return co_await built;
}

engine::RoutineOf<engine::Result<InspectorMapInfo>> KondriMapLoader::Ask() const {
    using Quvelo::Services::QuveloServiceManager::GetCustomMapByID;
    auto answer = co_await GetCustomMapByID<Tremlow::InspectorMapInfos>(std::vector{customMapId_});
    if (!answer.isSuccess()) co_return Error{answer.ErrorMessage() + " : " + customMapId_};
    auto maps = answer.Value();
    // One id was asked for, so only a reply with exactly one info is read. Text that isn't a JSON
    // object ends as an error that names the id.
    auto json = engine::Json::Parse(maps && maps->infos.size() == 1 ? maps->infos[0].info : "");
    if (!json || !json->IsObject()) co_return Error{"no target map : " + customMapId_};
    co_return engine::FromJson<InspectorMapInfo>(*json);
}

qwcommonpb::MapType_Enum KondriMapLoader::mapType() const {
    return qwcommonpb::MapType_Enum_Custom;
}

KondriMapLoader::~KondriMapLoader() {
    if (kondriMapLoader_) kondriMapLoader_->Unload();
}

std::vector<engine::Ref<engine::SceneObject>> KondriMapLoader::roots() const {
    engine::SceneObject* root = kondriMapLoader_ ? kondriMapLoader_->ObjectRoot() : nullptr;
    if (!root) return {};
    return {*root};
}

std::vector<IMapLoader::SpawnPoint> KondriMapLoader::SpawnPoints() const {
    std::vector<SpawnPoint> points;
    for (const auto& point : map_.spawnPoints) points.push_back({point.position, {}});
    if (!points.empty()) {
        // Moves the chosen point to the front and keeps the cycle: with four points and a choice
        // of 2 the order becomes 2, 3, 0, 1. The check above matters, as `Choose` divides by the
        // count.
        std::ranges::rotate(points, points.begin() + Choose(roomId_, int(points.size())));
    }
    return points;
}

}  // namespace QuveloWorld
