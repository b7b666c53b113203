/*
 * Describes the tower's items, rewards and shop as tables of plain rows. Table classes pass
 * themselves and their row type to Table and, where needed, add static lookups by the columns that
 * identify a row. The shop also overrides OnEnable to order its rows.
 */
#pragma once

#include "module/app/master-data/Table.h"

namespace MasterData {

/// A thing of the tower at one level.
struct TowerOfHellItemRow {
    static constexpr std::string_view FALL_SPEED = "Fall_Speed";
    static constexpr std::string_view JUMP_POWER = "Jump_Power";

    // Shared by the rows of one item at its several levels; item_level tells those rows apart.
    std::string item_id;
    /// This row's own id.
    std::string item_level;
    int32_t level = 0;
    int32_t up_cost = 0;
    std::string item_option_1_type;
    float item_option_1 = 0;
    float item_option_1_display = 0;
    std::string item_option_2_type;
    float item_option_2 = 0;
    float item_option_display_2 = 0;

    // 0, the default, and negative numbers count as no option.
    bool IsValidOption1() const { return item_option_1 > 0; }
    bool IsValidOption2() const { return item_option_2 > 0; }
};
class TowerOfHellItem : public Table<TowerOfHellItem, TowerOfHellItemRow> {
public:
    // Declaring Get here hides the one of Table, so callers pass through the check for an empty
    // id.
    static Found Get(std::string_view itemLevelId);
    static Found Get(std::string_view itemId, int32_t level);
    static Found GetNextLevel(std::string_view itemLevelId);
};

struct TowerOfHellPlayRewardRow {
    std::string key;
    int32_t step = 0;
    int32_t reward = 0;
};
class TowerOfHellPlayReward : public Table<TowerOfHellPlayReward, TowerOfHellPlayRewardRow> {
public:
    using Table::Get;
    // By number, beside the base's lookup, which would be hidden without the using above.
    static Found Get(int32_t step) { return Find(&TowerOfHellPlayRewardRow::step, step); }
    /// The highest; 0 without rows.
    static int32_t TotalRewardStep();
};

struct TowerOfHellRankingRewardRow {
    int32_t ranking = 0;
    std::string item_type;
    std::string reward;
    int32_t cnt = 0;
};
class TowerOfHellRankingReward
    : public Table<TowerOfHellRankingReward, TowerOfHellRankingRewardRow> {};

struct TowerOfHellShopRow {
    std::string item_id;
    std::string item_type;
    int32_t cost = 0;
    std::string resource;
    std::string thumb;
    std::string localize_title;
    std::string localize_option1;
    std::string localize_option2;
    int32_t display = 0;
};
/// In the order in which they are shown.
class TowerOfHellShop : public Table<TowerOfHellShop, TowerOfHellShopRow> {
public:
    static Found Get(std::string_view itemId);
    /// The cheapest.
    static Found GetMimimumCostItem();
    void OnEnable() override;
};

}  // namespace MasterData
