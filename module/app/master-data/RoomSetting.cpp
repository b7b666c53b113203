/*
 * Keeps the user's last room search and last room creation as JSON in the preferences, under one
 * key each. Both pass through Read and Write, which call ForceValidate each time, so stored
 * indices and map codes are fitted to the maps, capacities and subjects known at that moment. What
 * is read may therefore differ from what was saved.
 */
#include "module/app/master-data/RoomSetting.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/master-data/MapInfoRegistry.h"
#include "module/app/world-network/lobby/WorldConnector.h"

using VezeZurozu::Net::World::RoomCreateSetting;
using VezeZurozu::Net::World::RoomSearchFilter;

ENGINE_RECORD(RoomSearchFilter, IsOfficial, IsRecently, MapCodes, SubjectIndex, MaxUserIndex,
              ObservationIndex, KeywordIndex)
ENGINE_RECORD(RoomCreateSetting, IsOfficial, MapCode, SubjectIndex, MaxUserIndex, ObservationIndex,
              KeywordIndex)

namespace VezeZurozu::Net::World {

namespace {

const engine::HeldKey filterKey("searchfilterdata");
const engine::HeldKey settingKey("createsetting");

/// What isn't told has the value of a new one.
template <typename T>
T Read(const engine::Key& key, T fresh) {
    // Text that isn't a JSON object leaves the caller's defaults as they are.
    auto json = engine::Json::Parse(NativePreference::GetString(key));
    if (json && json->IsObject()) engine::ReadInto(fresh, *json);
    // Corrects the defaults too. The result isn't written back, so the stored text changes only
    // with a Save.
    fresh.ForceValidate();
    return fresh;
}
template <typename T>
void Write(const engine::Key& key, T& data) {
    data.ForceValidate();
    NativePreference::SetString(key, engine::ToJson(data).Write());
}

int32_t DefaultIndex(std::string_view mapCode) {
    return WorldContents::GetRoomCapacityOptionIndex(WorldContents::GetDefaultRoomCapacity(mapCode),
                                                     mapCode);
}
/// The last one for an index outside.
void KeepInside(int32_t& index, std::string_view mapCode) {
    auto count = int32_t(WorldContents::GetRoomCapacityOptions(mapCode).size());
    // With 4 options both 7 and -2 become 3; with none the index becomes -1.
    if (index < 0 || index >= count) index = count - 1;
}
int32_t SubjectCount() {
    auto* connector = Connector::instance();
    // Without a connector there are no subjects, so ForceValidate sets a chosen subject back to 0.
    return connector ? int32_t(connector->subjects().size()) : 0;
}

}  // namespace

// --- Searching -------------------------------------------------------------------------------------

bool RoomSearchFilter::HasSaved() { return NativePreference::HasKey(filterKey); }
RoomSearchFilter RoomSearchFilter::Get() {
    // KeepInside would turn a negative default into the last option; 0 chooses the first.
    return Read(filterKey, RoomSearchFilter{.MaxUserIndex = std::max(DefaultIndex(""), 0)});
}
void RoomSearchFilter::Save(RoomSearchFilter filter) { Write(filterKey, filter); }
void RoomSearchFilter::Clear() { NativePreference::DeleteKey(filterKey); }

std::string RoomSearchFilter::GetRoomCapacityMapCode(const std::vector<std::string>& mapCodes) {
    return mapCodes.size() == 1 ? mapCodes[0] : "";
}

void RoomSearchFilter::ForceValidate() {
    // The count itself is allowed because 0 means every subject: with 3 subjects, 0 to 3 are
    // valid. Creating a room has no such entry and stops at 2.
    if (SubjectIndex < 0 || SubjectIndex > SubjectCount()) SubjectIndex = 0;
    if (ObservationIndex != 1 && ObservationIndex != 2) ObservationIndex = 2;
    if (!MapCodes.empty()) {
        const auto& maps = MapInfoRegistry::Instance();
        // The first code decides for the whole list whether official or other maps are kept. An
        // unknown first code counts as not official.
        Map first = maps.GetMapInfo(MapCodes[0]);
        bool isOfficial = first && first->IsOfficial();
        Maps offered = isOfficial ? Maps() : maps.CustomFavoriteNPopularMaps();
        std::erase_if(MapCodes, [&](const std::string& code) {
            Map map = maps.GetMapInfo(code);
            // Where the user has been are maps of all kinds.
            if (!map || IsRecently) return !map;
            return isOfficial ? !map->IsOfficial() : std::ranges::count(offered, map) == 0;
        });
    }
    // Comes after the erasing, since a list cut down to one code is measured by that map's
    // capacities instead of those for all maps.
    KeepInside(MaxUserIndex, GetRoomCapacityMapCode(MapCodes));
}

// --- Creating --------------------------------------------------------------------------------------

bool RoomCreateSetting::HasSaved() { return NativePreference::HasKey(settingKey); }
RoomCreateSetting RoomCreateSetting::Get() {
    return Read(settingKey, RoomCreateSetting{.MaxUserIndex = std::max(DefaultIndex(""), 0)});
}
void RoomCreateSetting::Save(RoomCreateSetting setting) { Write(settingKey, setting); }

void RoomCreateSetting::Clear() {
    // Read before the key is deleted; the Get after that starts from defaults. The final Save
    // stores a setting again.
    int32_t observation = Get().ObservationIndex;
    NativePreference::DeleteKey(settingKey);
    RoomCreateSetting fresh = Get();
    fresh.ObservationIndex = observation;
    Save(std::move(fresh));
}

// Compares capacities, since one index can mean different sizes on two maps. If index 2 of 10, 20,
// 30 was saved, the capacity is 30, which is index 1 on a map with 20, 30.
int32_t RoomCreateSetting::GetNewMaxUserIndex(std::string_view mapCode) {
    if (HasSaved()) {
        RoomCreateSetting saved = Get();
        int32_t capacity =
            WorldContents::GetRoomCapacityOptionAt(saved.MaxUserIndex, saved.MapCode);
        int32_t index = WorldContents::GetRoomCapacityOptionIndex(capacity, mapCode);
        if (index >= 0) return index;
    }
    return DefaultIndex(mapCode);
}

void RoomCreateSetting::ForceValidate() {
    KeepInside(MaxUserIndex, MapCode);
    if (SubjectIndex < 0 || SubjectIndex >= SubjectCount()) SubjectIndex = 0;
    // A new setting holds 0, the menu's first entry, so it is read as DISALLOW_OBSERVER.
    ObservationIndex = std::clamp(ObservationIndex, DISALLOW_OBSERVER, ALLOW_OBSERVER);
}

}  // namespace VezeZurozu::Net::World
