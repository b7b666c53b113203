/*
 * Remembers the chosen rod and bait in the device's preferences, keeps favourites, and joins the
 * master table with the catalogue. Rods and baits have separate keys, picked by KeysOf, so a
 * change to one kind leaves the other alone. A choice is written before Changed is raised, because
 * listeners read it back through Rod and Bait.
 */
#include "module/app/world/activity/fishing/tackle/FishingTackle.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world/item/SearchForUser.h"

namespace QuveloWorld {

using MasterData::FishingItem;
using VezeZurozu::Net::Utils;

namespace {

/// Where the choice and the favourites of a kind are kept.
struct Keys {
    engine::HeldKey selected;
    engine::HeldKey favorites;
};
const Keys rods{engine::HeldKey("SELECTED_ROD_KEY"), engine::HeldKey("FAVORITE_ROD_KEY")};
const Keys baits{engine::HeldKey("SELECTED_BAIT_KEY"), engine::HeldKey("FAVORITE_BAIT_KEY")};
const Keys& KeysOf(const WorldFishingItemData& item) { return item.IsRod() ? rods : baits; }

// Counted for rods and baits separately, as their lists are.
constexpr size_t mostFavorites = 10;

engine::Global<engine::Event<>> changed;

// Nothing stored, as before the first choice, gives the usual item, so Rod and Bait don't return
// an empty key.
std::string Selected(const Keys& keys, std::string_view usual) {
    std::string selected = NativePreference::GetString(keys.selected);
    return selected.empty() ? std::string(usual) : selected;
}

}  // namespace

int WorldFishingItemData::Owned() const { return QuveloAccountUser::GetItemQuantity(info->key); }

std::string FishingTackle::Rod() { return Selected(rods, UsualRod); }
std::string FishingTackle::Bait() { return Selected(baits, UsualBait); }
engine::Event<>& FishingTackle::Changed() { return *changed; }

void FishingTackle::Select(const WorldFishingItemData& item) {
    NativePreference::SetString(KeysOf(item).selected, item.info->key);
    changed->Raise();
}

// Judges the usual bait when none was chosen. Being known isn't enough: with 0 left the answer is
// false.
bool FishingTackle::CheckSelectedCount() {
    std::string bait = Bait();
    // The shell loads what it is asked for: bait from another day may not be there yet.
    bool isKnown = QuveloContents::IsNullContent(bait) || QuveloContents::FindContent(bait);
    return isKnown && QuveloAccountUser::GetItemQuantity(bait) > 0;
}

// A table row without content is dropped, and so is content without a row. An empty result means
// that nothing matched, nullopt that the search failed; the popups offer a retry by that
// difference.
engine::RoutineOf<std::optional<std::vector<WorldFishingItemData>>> FishingTackle::Load() {
    auto found = co_await SearchForUser("worlditem");
    if (!found) co_return std::nullopt;
    std::map<std::string, QuveloContent> contents;
    // emplace keeps the first of two contents with the same id.
    for (const QuveloContent& content : *found) contents.emplace(content.id, content);
    std::vector<WorldFishingItemData> items;
    for (const auto& row : FishingItem::All()) {
        auto content = contents.find(row->key);
        if (content != contents.end()) items.push_back({row, content->second});
    }
    co_return items;
}

bool FishingTackle::SetFavorite(const WorldFishingItemData& item, bool isFavorite) {
    std::vector<std::string> keys = Utils::GetFavoriteData(KeysOf(item).favorites);
    // Removed first, so marking a favourite again when there are ten leaves nine, passes the limit
    // and makes no duplicate.
    std::erase(keys, item.info->key);
    if (isFavorite && keys.size() >= mostFavorites) return false;
    if (isFavorite) keys.push_back(item.info->key);
    Utils::SetFavoriteData(KeysOf(item).favorites, keys);
    return true;
}

void FishingTackle::SortFavorites(std::vector<WorldFishingItemData>& items) {
    for (WorldFishingItemData& item : items) {
        std::vector<std::string> keys = Utils::GetFavoriteData(KeysOf(item).favorites);
        item.isFavorite = std::ranges::count(keys, item.info->key) > 0;
    }
    // false sorts before true: a favourite of order 7 gives (false, 7) and comes before another
    // item's (true, 2).
    std::ranges::stable_sort(items, {}, [](const WorldFishingItemData& item) {
        return std::tuple(!item.isFavorite, item.info->order);
    });
}

}  // namespace QuveloWorld
