/*
 * Holds the jumping courses, their quests, and the groups and rewards of those quests as table
 * rows. Kinds are stored as text and read as enums on demand, so a text that matches no name
 * becomes a fallback value. Quests lead to their course through `level`, and groups lead to quests
 * through `quest_id`.
 */
#pragma once

#include "engine/base/Math.h"
#include "module/app/master-data/Table.h"

namespace MasterData {

/// A course on which jumping is practised.
struct TowerOfTrainingRow {
    // The numbers are both the index of a look and the sort key of courses, so a new difficulty
    // must be placed by rank and the array of looks changed with it.
    enum class DIFFICULTY : int32_t { none, easy, normal, hard };
    // `max` is both the end of the colours and the answer for an unknown one.
    enum class GROUP_COLORS : int32_t { blue, green, pink, red, sky, violet, yellow, max };
    enum class CLEAR_TYPE : int32_t { none, clear_count, clear_time };

    std::string key;
    std::string color_group;
    std::string difficulty;
    bool new_mark = false;
    // Bronze, silver and gold repeat the same five columns, each with its own clear type, so one
    // course may mix counts and times.
    std::string clear_type_bronze;
    int32_t value_bronze = 0;
    std::string bronze_item_id;
    std::string bronze_item_icon;
    int32_t bronze_reward = 0;
    std::string clear_type_silver;
    int32_t value_silver = 0;
    std::string silver_item_id;
    std::string silver_item_icon;
    int32_t silver_reward = 0;
    std::string clear_type_gold;
    int32_t value_gold = 0;
    std::string gold_item_id;
    std::string gold_item_icon;
    int32_t gold_reward = 0;
    std::string localize_level_title;
    std::string thumbnail_level;

    // --- `none` or `max` for a text that is no such name

    DIFFICULTY Difficulty() const;
    GROUP_COLORS ColorType() const;
    CLEAR_TYPE ClearTypeBronze() const;
    CLEAR_TYPE ClearTypeSilver() const;
    CLEAR_TYPE ClearTypeGold() const;

    std::string ColorLocal() const;
    std::string DifficultyLocal() const;
    std::string TitleLocal() const;
    std::string ColorTitleText() const;
    engine::Color DifficultyColor() const;
    engine::Color GroupColor() const;
};
class TowerOfTraining : public Table<TowerOfTraining, TowerOfTrainingRow> {
public:
    using Table::Get;
    /// The easiest first.
    static std::vector<Found> Get(TowerOfTrainingRow::GROUP_COLORS color);
};

struct TowerOfTrainingQuestRow {
    // Not interchangeable with CLEAR_TYPE: clear_time is 1 here and 2 there, so convert by name
    // and not by number.
    enum class Type : int32_t { none, clear_time, clear_count };

    std::string quest_id;
    /// The course's key.
    std::string level;
    std::string clear_type;
    int32_t clear_value = 0;
    std::string reward_type;
    std::string reward;
    std::string reward_icon;
    int32_t value = 0;

    Type ClearType() const;
    // Searched anew on each call. `level` is a text, which picks the base's Get rather than the
    // one by colour.
    TowerOfTraining::Found Level() const { return TowerOfTraining::Get(level); }
};
class TowerOfTrainingQuest : public Table<TowerOfTrainingQuest, TowerOfTrainingQuestRow> {
public:
    static Found Get(std::string_view questId) {
        return Find(&TowerOfTrainingQuestRow::quest_id, questId);
    }
};

struct TowerOfTrainingQuestGroupRow {
    std::string group;
    std::string quest_id;
    int32_t display = 0;
};
class TowerOfTrainingQuestGroup
    : public Table<TowerOfTrainingQuestGroup, TowerOfTrainingQuestGroupRow> {
public:
    /// In the order in which they are shown, without unknown ones.
    static std::vector<TowerOfTrainingQuest::Found> GetQuestListByGroup(
        std::string_view questGroup);
};

struct TowerOfTrainingQuestGroupRewardRow {
    std::string group;
    int32_t seq = 0;
    std::string reward_type;
    std::string reward;
    int32_t value = 0;
    std::string icon;
};
class TowerOfTrainingQuestGroupReward
    : public Table<TowerOfTrainingQuestGroupReward, TowerOfTrainingQuestGroupRewardRow> {
public:
    // Looks by group alone and gives a single row; seq takes no part.
    static Found Get(std::string_view questGroupId) {
        return Find(&TowerOfTrainingQuestGroupRewardRow::group, questGroupId);
    }
};

}  // namespace MasterData
