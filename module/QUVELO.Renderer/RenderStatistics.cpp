/*
 * Counts a host's messages by type and outcome, and writes the counts as JSON along with the
 * lookups of its cache. As one call raises the counters together, renderTotal stays the sum of
 * renderSuccess and renderFail, and also of the counts in messageTypes.
 */
#include "module/QUVELO.Renderer/RenderStatistics.h"

#include "engine/base/Enum.h"
#include "module/QUVELO.Renderer/QuveloRendererCache.h"

namespace Quvelo {

using engine::Json;

void RenderStatistics::AddMessage(const std::string& type, bool isSuccess) {
    // A message without a type is counted nowhere, not even among the failed.
    if (type.empty()) return;
    ++messageTypes[type];
    ++renderTotal;
    ++(isSuccess ? renderSuccess : renderFail);
}

Json RenderStatistics::ToJSONNode(const QuveloRendererCache& cache) const {
    // 10 lookups with 7 hits give noHit 3. One kind and the sum over the kinds take the same form.
    auto write = [](int64_t total, int64_t hit) {
        Json lookups = Json::Object();
        lookups.Set("total", total).Set("hit", hit).Set("noHit", total - hit);
        return lookups;
    };
    Json kinds = Json::Object();
    int64_t total = 0;
    int64_t hit = 0;
    for (const auto& [kind, lookups] : cache.lookups) {
        kinds.Set(engine::EnumName(kind), write(lookups.total, lookups.hit));
        total += lookups.total;
        hit += lookups.hit;
    }
    Json types = Json::Object();
    for (const auto& [type, count] : messageTypes) types.Set(type, count);
    Json all = Json::Object();
    all.Set("renderTotal", renderTotal)
        .Set("renderSuccess", renderSuccess)
        .Set("renderFail", renderFail)
        .Set("cache", write(total, hit))
        .Set("cacheCount", int64_t(cache.Size()))
        .Set("messageTypes", std::move(types))
        .Set("cacheTypes", std::move(kinds));
    return all;
}

}  // namespace Quvelo
