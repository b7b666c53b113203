/*
 * Keeps the user's clear records and animals as the server last told them, and works out from them
 * which areas are locked and whether a reward waits. Set() replaces everything, while single
 * records are added between reloads. The lock also depends on a preference stored on the device,
 * so the server's records alone don't decide it.
 */
#include "module/app/world/activity/rescue/AnimalRescueUser.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/AnimalRescue.h"

namespace QuveloWorld {

using MasterData::AnimalRescueMap;

namespace {

const engine::HeldKey unlocked("UNLOCK_{0}");

// The pointer leads into the map itself, so it must not be kept across Set(), which empties both
// maps.
template <typename Map>
auto Find(const Map& map, std::string_view key) {
    auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

}  // namespace

void AnimalRescueUser::Set(const qwpb::ResGetAnimalRescueUserInfo& told) {
    areas_.clear();
    animals_.clear();
    // Of two records for one the first counts.
    for (const ClearInfo& info : told.areainfo()) areas_.emplace(info.area(), info);
    for (const PetInfo& info : told.animals()) animals_.emplace(info.id(), info);
    Balance::Set(Currency, told.coin());
}

const AnimalRescueUser::ClearInfo* AnimalRescueUser::GetClearInfo(std::string_view area) const {
    return Find(areas_, area);
}
const AnimalRescueUser::PetInfo* AnimalRescueUser::GetAnimalInfo(std::string_view id) const {
    return Find(animals_, id);
}

std::string AnimalRescueUser::Neighbour(std::string_view area, int steps) {
    auto parts = engine::Text::Split(area, '_');
    // "Area_3" with -1 gives "Area_2". "Area_1" gives "Area_0", which normally has no record, and
    // so the first area counts as open.
    auto number = parts.size() > 1 ? engine::Text::Read<int32_t>(parts[1]) : std::nullopt;
    return number ? "Area_" + std::to_string(*number + steps) : "";
}

std::string AnimalRescueUser::GetAreaName(std::string_view area) {
    return MasterData::WorldLocalization::Get("AnimalRescue_" + std::string(area) + "_Shortcut");
}

bool AnimalRescueUser::IsLockedArea(std::string_view area) const {
    const ClearInfo* before = GetClearInfo(GetBeforeAreaKey(area));
    if (!before) return false;
    const ClearInfo* own = GetClearInfo(area);
    // Without a record of its own the area stays locked, whatever the device has stored.
    if (before->clearcnt() < 1 || !own) return true;
    auto section = AnimalRescueMap::Get(own->area(), own->section());
    // A section with another before it shows that the user has got past the start, so no tap on
    // the lock is asked for, even on a new device.
    bool wasInside = own->clearcnt() > 0 || (section && section->Before());
    return !wasInside && NativePreference::GetInt(unlocked.Of(area)) != 1;
}

bool AnimalRescueUser::CanUnlockArea(std::string_view area) const {
    const ClearInfo* before = GetClearInfo(GetBeforeAreaKey(area));
    return IsLockedArea(area) && AnimalRescueMap::GetLast(area) && before && before->clearcnt() > 0;
}

void AnimalRescueUser::SetUnlockArea(std::string_view area) {
    NativePreference::SetInt(unlocked.Of(area), 1);
}

bool AnimalRescueUser::HasAchievementReward() const {
    if (!MasterData::AnimalRescueMileageReward::IsLoaded()) return false;
    return std::ranges::any_of(
        MasterData::AnimalRescueMileageReward::All(), [this](const auto& row) {
            const ClearInfo* info = GetClearInfo(row->area);
            // With 5 clears and step 1 taken, a row for 5 still waits, while one for 10 doesn't
            // yet.
            return info && info->clearcnt() >= row->clear_count &&
                   std::ranges::count(info->mileagestep(), row->clear_count) == 0;
        });
}

}  // namespace QuveloWorld
