/*
 * Finds the statistics code of a popup in a document that is parsed once and then kept. Instance
 * gives null while the document has no object under "json" and looks again at the next call. On
 * the result, GetEventCode searches the list that values picks by the end of the API host.
 */
#include "module/app/world/screen/WorldPopupEventsProperties.h"

#include <algorithm>
#include <optional>

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"

using QuveloWorld::WorldPopupEventsProperties;
ENGINE_RECORD(WorldPopupEventsProperties::Event, popupName, eventCode)
ENGINE_RECORD(WorldPopupEventsProperties::Properity, events)
ENGINE_RECORD(WorldPopupEventsProperties, real, rc, inhouse)

namespace QuveloWorld {

namespace {
engine::Global<std::optional<WorldPopupEventsProperties>> instance;
}  // namespace

const WorldPopupEventsProperties* WorldPopupEventsProperties::Instance() {
    if (*instance) return &**instance;
    const engine::Json& document =
        QuveloContentVersions::WorldPopupEventsRequest().Document()["json"];
    if (!document.IsObject()) return nullptr;
    *instance = engine::FromJson<WorldPopupEventsProperties>(document);
    return &**instance;
}

const WorldPopupEventsProperties::Properity& WorldPopupEventsProperties::values() const {
    const std::string& host = QuveloRuntimeSettings::Active().worldAPIHost;
    // An empty list counts as missing: a host ending in "rc" gets `real` if `rc` has no events.
    if (host.ends_with("rc") && !rc.events.empty()) return rc;
    if (host.ends_with("inhouse") && !inhouse.events.empty()) return inhouse;
    return real;
}

std::string WorldPopupEventsProperties::GetEventCode(std::string_view popupName) const {
    const std::vector<Event>& events = values().events;
    // If a name occurs twice, its first entry wins.
    auto found = std::ranges::find(events, popupName, &Event::popupName);
    return found == events.end() ? std::string() : found->eventCode;
}

}  // namespace QuveloWorld
