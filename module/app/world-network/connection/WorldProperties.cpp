/*
 * Picks one set of tuning values out of a catalogue that holds a value per stage for each
 * property. The catalogue is kept once it has come, while the stage is worked out at each call and
 * the set rebuilt only when that has changed. The set lives in a shared global, so a reference
 * taken earlier shows the new values after a rebuild.
 */
#include "module/app/world-network/connection/WorldProperties.h"

#include <limits>

#include "engine/base/Json.h"
#include "engine/base/Record.h"
#include "engine/base/Ref.h"
#include "module/app/world-network/connection/ServiceLayer.h"

ENGINE_RECORD(VezeZurozu::Net::WorldProperties, shareBaseURL, periodicOnlineCheck, useShortLink,
              shortLinkApi, shortLinkDomain, shortLinkExpire, shortLinkRetryCount,
              shortLinkRetryInterval, useQuveloBakedContext, useQuveloLOD, useReconnectIOS,
              useReconnectAndroid, useReconnectLobbyIOS, useReconnectLobbyAndroid,
              grpcInitialReconnectBackoff, grpcMinReconnectBackoff, grpcMaxReconnectBackoff,
              maxBreadcrumbs)

namespace VezeZurozu::Net {

namespace {

struct Read {
    engine::Json catalogue;
    std::string stage;
    WorldProperties properties;
};
engine::Global<Read> read;

/// The name of the address's end is that of the stage.
std::string Stage() {
    std::string host = ServiceLayer::Now().worldAPIHost();
    for (const char* stage : {"inhouse", "rc"}) {
        if (host.ends_with(stage)) return stage;
    }
    return "real";
}

/// A stage without a number of its own may have the smallest one in its place.
bool IsGiven(const engine::Json& value) {
    if (!value.IsNumber()) return !value.Empty();
    // For example, -2147483648 makes the stage fall back to the real value, while 0 counts as
    // given and stays.
    int64_t number = value.AsInt();
    return number != std::numeric_limits<int32_t>::min() &&
           number != std::numeric_limits<int64_t>::min();
}

WorldProperties Of(const engine::Json& catalogue, const std::string& stage) {
    engine::Json chosen = engine::Json::Object();
    for (auto [key, staged] : catalogue.Members()) {
        // If a switch is false for real and true for rc, the stage rc gets true.
        const engine::Json& value = staged[stage];
        chosen.Set(key, IsGiven(value) ? value : staged["real"]);
    }
    return engine::FromJson<WorldProperties>(chosen);
}

}  // namespace

const WorldProperties& WorldProperties::Instance() {
    if (read->catalogue.Missing()) {
        engine::Json catalogue = ServiceLayer::Now().worldCatalogue();
        // Nothing is kept in this case, so the next call asks again.
        if (!catalogue["json"].IsObject()) return read->properties;
        read->catalogue = catalogue["json"];
        // Stage never returns an empty text, so the comparison below fails and the values are
        // built.
        read->stage.clear();
    }
    std::string stage = Stage();
    if (read->stage != stage) {
        read->properties = Of(read->catalogue, stage);
        read->stage = stage;
    }
    return read->properties;
}

}  // namespace VezeZurozu::Net
