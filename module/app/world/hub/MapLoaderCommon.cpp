/*
 * Finds the place where a player enters a map and offers helpers for loaders. A free point of the
 * map is picked first as a fallback; then the room's server is asked, and its answer wins if it
 * comes in time. `Choose` lets devices agree on a point without talking to each other, as it
 * depends on nothing but the room's id and the count.
 */
#include "module/app/world/hub/MapLoaderCommon.h"

#include <algorithm>
#include <cstdlib>

#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/world-network/connection/StreamEvent.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/room/WorldFeature.h"
#include "module/app/world/screen/WorldSystemPopup.h"

namespace QuveloWorld {

namespace {

// Only players who have an object and play take up room. The distance must be below 0.4, so
// somebody 0.3 away blocks the place and somebody exactly 0.4 away doesn't.
bool IsFree(engine::Vector3 place) {
    constexpr float near = 0.4F;
    return std::ranges::none_of(WorldPlayerRegistry::Ids(), [place](const std::string& id) {
        PlayerInfo* player = WorldPlayerRegistry::Get(id);
        return player && player->object && player->Plays() &&
               glm::distance(player->object->Position(), place) < near;
    });
}

}  // namespace

engine::Answer<IMapLoader::SpawnPoint> MapLoaderCommon::FindSpawnPoint() {
    std::vector<SpawnPoint> points = SpawnPoints();
    auto found = std::ranges::find_if(points, IsFree, &SpawnPoint::position);
    SpawnPoint own = found == points.end() ? otherwise_ : *found;
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) return engine::Result(own);
    engine::Promise<SpawnPoint> promise;
    // Who asks may be falling, and answers get lost.
    constexpr double patience = 2;
    // After two seconds the fallback is given, so the caller gets a place even if the server stays
    // silent. Timer, reply and failure share one promise.
    engine::After(scope_, patience, [promise, own] { promise.Give(own); });
    server->GetSpawnPoint().Then(
        engine::Always(),
        [promise, own](const qwpb::ResGetSpawnPoint& point) {
            if (!point.has_spawnpos()) return promise.Give(own);
            promise.Give(SpawnPoint{StreamEvent::ToVector3(point.spawnpos()),
                                    StreamEvent::ToVector3(point.spawnangle())});
        },
        [promise, own](const engine::RpcStatus&, const std::string&) { promise.Give(own); });
    return promise.Answer();
}

// Units go by turns into two hashes, which wrap at 32 bits. For "a" the first becomes 5381 * 33 ^
// 97 = 177604 and the second stays 5381; together they make 372029373, which with a count of 4
// gives 1. `count` must not be 0.
int MapLoaderCommon::Choose(std::string_view roomId, int count) {
    uint32_t hashes[] = {5381, 5381};
    size_t next = 0;
    for (char16_t unit : engine::Text::To16(roomId)) {
        if (unit == 0) break;
        hashes[next] = hashes[next] * 33 ^ unit;
        next = 1 - next;
    }
    // Widened to 64 bits before `abs`, as the lowest 32-bit number has no positive counterpart in
    // 32 bits.
    auto hash = int64_t(int32_t(hashes[0] + hashes[1] * 1566083941U));
    return int(std::abs(hash) % count);
}

bool MapLoaderCommon::IsOnMobileNetwork() {
    return engine::Device::Now().network == engine::Network::Mobile;
}

WorldBasePopup::End MapLoaderCommon::AskForMobileData() {
    return WorldSystemPopup::Ask({.title = "QW_Popup_Download_Title",
                                  .text = "QW_Popup_CdnDownload_LTE",
                                  .cancel = "QW_COMMON_CONFIRM_CANCLE"});
}

}  // namespace QuveloWorld
