/*
 * Fetches the content's versions and compares them with those kept in the preferences. A table
 * ties each area's key, version and flag together, so one loop serves all five. GetContentsVersion
 * must have run before UpdateContentVersion, which stores the version held in `instance`.
 */
#include "module/QUVELO.API/session/QuveloContentsVersion.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/session/ItemRequests.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

ENGINE_RECORD(QuveloContentsVersion, content, room, gesture, booth, vezeZurozu)

namespace {

using Self = QuveloContentsVersion;

// A new area needs a row in `areas` and its version in the ENGINE_RECORD list above.
struct Area {
    const engine::HeldKey* key;
    std::string Self::* version;
    bool Self::* isUpdated;
};
constexpr Area areas[] = {
    {&Self::CONTENTS_KEY, &Self::content, &Self::contentIsUpdated},
    {&Self::ROOM_KEY, &Self::room, &Self::roomIsUpdated},
    {&Self::GESTURE_KEY, &Self::gesture, &Self::gestureIsUpdated},
    {&Self::BOOTH_KEY, &Self::booth, &Self::boothIsUpdated},
    {&Self::VEZEZUROZU_KEY, &Self::vezeZurozu, &Self::vezeZurozuIsUpdated},
};

engine::Global<Self> instance;

}  // namespace

const QuveloContentsVersion& QuveloContentsVersion::Instance() { return *instance; }

// A failed answer leaves the earlier versions and flags alone. A good one replaces the whole
// instance, so the flags are worked out afterwards.
engine::Routine QuveloContentsVersion::GetContentsVersion() {
    auto answer = co_await Quvelo::Services::QuveloServiceManager::GetContentsVersion();
    auto versions = answer.Value();
    if (!versions || answer.Status() != 200) co_return;
    *instance = *versions;
    for (const Area& area : areas) {
        *instance.*area.isUpdated = CheckUpdated(*area.key, *instance.*area.version);
    }
}

// Any difference counts, not just a higher version: "12" kept and "11" told is an update too, as
// is a key never stored.
bool QuveloContentsVersion::CheckUpdated(const engine::Key& key, std::string_view currentVersion) {
    return !NativePreference::HasKey(key) || NativePreference::GetString(key) != currentVersion;
}

void QuveloContentsVersion::UpdateContentVersion(const engine::Key& key) {
    if (key.Text().empty()) return;
    std::string shown;
    for (const Area& area : areas) {
        if (area.key->Text() != key.Text()) continue;
        shown = *instance.*area.version;
        *instance.*area.isUpdated = false;
    }
    NativePreference::SetString(key, shown);
    NativePreference::Save();
}
