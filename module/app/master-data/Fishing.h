#pragma once

#include "module/app/master-data/Table.h"

namespace MasterData {

struct FishRow {
    std::string key;
    std::string group;
    float rate = 0;
    std::string pattern;
    std::string rarity;
    /// The name's key.
    std::string localize;
    std::string thumb;
    std::string resource;
};
class Fish : public Table<Fish, FishRow> {};

/// How wide the goal is for a fish of that size.
struct FishingGaugeRow {
    std::string grade;
    int32_t size_max = 0;
    int32_t range = 0;
};
class FishingGauge : public Table<FishingGauge, FishingGaugeRow> {
public:
    /// The grade's first row that is made for such a size.
    static Found Get(std::string_view grade, double size);
};

/// Baits and rods.
struct FishingItemRow {
    std::string key;
    /// "Bait" or "Rod".
    std::string item_type;
    std::string thumb;
    std::string resource;
    bool stackable = false;
    std::string localize_title;
    std::string localize_disc;
    int32_t order = 0;

    std::string GetName() const;
};
class FishingItem : public Table<FishingItem, FishingItemRow> {};

/// What a rod is good for.
struct FishingRodRow {
    std::string rod;
    std::string function;
    float value = 0;
};
class FishingRod : public Table<FishingRod, FishingRodRow> {};

/// Where a fish of the collection lives, and what it bites on.
struct CollectionNavigationRow {
    std::string collection_list;
    std::vector<std::string> background;
    std::vector<std::string> prefer_bait;
};
class CollectionNavigation : public Table<CollectionNavigation, CollectionNavigationRow> {};

/// What a full page of the collection brings.
struct CollectionPageRewardRow {
    std::string section;
    int32_t page = 0;
    std::string reward;
    int32_t count = 0;
    std::string page_localize;
    std::string page_img;
};
class CollectionPageReward : public Table<CollectionPageReward, CollectionPageRewardRow> {};

}  // namespace MasterData
