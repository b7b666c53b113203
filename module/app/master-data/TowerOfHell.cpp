/*
 * Binds the tower's tables to their columns and answers lookups on them. Items are found by row id
 * or by item and level, and the next level is reached by using both in turn. Results may be null,
 * so callers have to check before they read a row.
 */
#include "module/app/master-data/TowerOfHell.h"

#include <algorithm>

#include "module/app/master-data/TableFields.h"

MASTER_TABLE(TowerOfHellItem, item_id, item_level, level, up_cost, item_option_1_type,
             item_option_1, item_option_1_display, item_option_2_type, item_option_2,
             item_option_display_2)
MASTER_TABLE(TowerOfHellPlayReward, key, step, reward)
MASTER_TABLE(TowerOfHellRankingReward, ranking, item_type, reward, cnt)
MASTER_TABLE(TowerOfHellShop, item_id, item_type, cost, resource, thumb, localize_title,
             localize_option1, localize_option2, display)

namespace MasterData {

TowerOfHellItem::Found TowerOfHellItem::Get(std::string_view itemLevelId) {
    if (itemLevelId.empty()) return nullptr;
    return Find(&TowerOfHellItemRow::item_level, itemLevelId);
}
TowerOfHellItem::Found TowerOfHellItem::Get(std::string_view itemId, int32_t level) {
    if (itemId.empty()) return nullptr;
    return Find(&TowerOfHellItemRow::item_id, itemId, &TowerOfHellItemRow::level, level);
}
TowerOfHellItem::Found TowerOfHellItem::GetNextLevel(std::string_view itemLevelId) {
    auto row = Get(itemLevelId);
    // From level 3 this looks for the same item at level 4. Null means an unknown id or that no
    // row follows, as at the highest level.
    return row ? Get(row->item_id, row->level + 1) : nullptr;
}

int32_t TowerOfHellPlayReward::TotalRewardStep() {
    int32_t highest = 0;
    for (const auto& row : All()) highest = std::max(highest, row->step);
    return highest;
}

void TowerOfHellShop::OnEnable() {
    // Sorted before the base class's own step, which thus meets the final order. Rows with equal
    // display keep their order.
    std::ranges::stable_sort(rows, {}, &TowerOfHellShopRow::display);
    Table::OnEnable();
}
TowerOfHellShop::Found TowerOfHellShop::Get(std::string_view itemId) {
    return itemId.empty() ? nullptr : Find(&TowerOfHellShopRow::item_id, itemId);
}
TowerOfHellShop::Found TowerOfHellShop::GetMimimumCostItem() {
    auto rows = All();
    // The result of All() is kept in a local because the iterator points into it. Of equal costs
    // the first row wins.
    auto cheapest = std::ranges::min_element(rows, {}, [](const auto& row) { return row->cost; });
    return cheapest == rows.end() ? nullptr : *cheapest;
}

}  // namespace MasterData
