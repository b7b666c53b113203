/*
 * Compares the versions that the service reports for five areas with those saved in the
 * preferences, and keeps a flag for each area in one shared record. GetContentsVersion replaces
 * the record and works out the flags; UpdateContentVersion saves an area's version and clears its
 * flag. It saves what the record holds at that moment, so it belongs after a successful fetch.
 */
#include "module/QUVELO.API/catalogue/QuveloContentsVersion.h"

#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/session/ItemRequests.h"

using Versions = QuveloContentsVersion;
ENGINE_RECORD(QuveloContentsVersion, content, room, gesture, booth, vezeZurozu)

namespace {

// Ties a preference key to its two members, so that the loops below serve every area. A new area
// needs a row in the table besides its fields.
struct Area {
    std::string_view key;
    std::string Versions::* version;
    bool Versions::* isUpdated;
};
constexpr Area areas[] = {
    {Versions::CONTENTS_KEY, &Versions::content, &Versions::contentIsUpdated},
    {Versions::ROOM_KEY, &Versions::room, &Versions::roomIsUpdated},
    {Versions::GESTURE_KEY, &Versions::gesture, &Versions::gestureIsUpdated},
    {Versions::BOOTH_KEY, &Versions::booth, &Versions::boothIsUpdated},
    {Versions::VEZEZUROZU_KEY, &Versions::vezeZurozu, &Versions::vezeZurozuIsUpdated},
};

engine::Global<Versions> versions;

}  // namespace

const QuveloContentsVersion& QuveloContentsVersion::Instance() { return *versions; }

engine::Routine QuveloContentsVersion::GetContentsVersion() {
    auto answer = co_await Quvelo::Services::QuveloServiceManager::GetContentsVersion();
    if (answer.Status() != 200 || !answer.Value()) co_return;
    *versions = *answer.Value();
    // The assignment above replaced the flags too, so all of them are worked out again.
    for (const Area& area : areas) {
        *versions.*area.isUpdated = CheckUpdated(area.key, *versions.*area.version);
    }
}

bool QuveloContentsVersion::CheckUpdated(std::string_view key, std::string_view currentVersion) {
    // An area that was never saved counts as updated, whatever its version.
    return !engine::Preferences::Has(key) || engine::Preferences::Text(key) != currentVersion;
}

void QuveloContentsVersion::UpdateContentVersion(std::string_view key) {
    for (const Area& area : areas) {
        // A key that is in no row changes and saves nothing.
        if (area.key != key) continue;
        engine::Preferences::SetText(key, *versions.*area.version);
        *versions.*area.isUpdated = false;
        engine::Preferences::Save();
    }
}
