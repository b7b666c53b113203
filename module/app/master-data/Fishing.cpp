/*
 * Declares the fishing tables' columns, picks the gauge row for a fish's size and looks up item
 * names.
 */
#include "module/app/master-data/Fishing.h"

#include <algorithm>

#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/TableFields.h"

MASTER_TABLE(Fish, key, group, rate, pattern, rarity, localize, thumb, resource)
MASTER_TABLE(FishingGauge, grade, size_max, range)
MASTER_TABLE(FishingItem, key, item_type, thumb, resource, stackable, localize_title, localize_disc,
             order)
MASTER_TABLE(FishingRod, rod, function, value)
MASTER_TABLE(CollectionNavigation, collection_list, background, prefer_bait)
MASTER_TABLE(CollectionPageReward, section, page, reward, count, page_localize, page_img)

namespace MasterData {

FishingGauge::Found FishingGauge::Get(std::string_view grade, double size) {
    auto rows = Where(&FishingGaugeRow::grade, grade);
    // Takes the first row whose limit reaches the size, so a grade's smaller limits must come
    // first. With limits 10, 20 and 30, sizes 12.5 and 20 get the row of 20, and 31 gets null.
    auto found =
        std::ranges::find_if(rows, [size](const auto& row) { return row->size_max >= size; });
    return found == rows.end() ? nullptr : *found;
}

std::string FishingItemRow::GetName() const { return WorldLocalization::Get(localize_title); }

}  // namespace MasterData
