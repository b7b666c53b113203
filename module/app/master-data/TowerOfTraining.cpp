/*
 * Turns the texts in the tables of jumping courses into enums, and those into localized names and
 * colours. An enum's number is the index into a constant array of looks, so enum and array must
 * keep the same order. Courses of one colour and quests of one group are gathered by filtering a
 * table and sorting the matches. Quests take a further lookup, from the group's rows to the quest
 * table.
 */
#include "module/app/master-data/TowerOfTraining.h"

#include <algorithm>

#include "module/QUVELO.Common/text/QuveloColor.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/TableFields.h"

ENGINE_ENUM(MasterData::TowerOfTrainingRow::DIFFICULTY, none, easy, normal, hard)
ENGINE_ENUM(MasterData::TowerOfTrainingRow::GROUP_COLORS, blue, green, pink, red, sky, violet,
            yellow, max)
ENGINE_ENUM(MasterData::TowerOfTrainingRow::CLEAR_TYPE, none, clear_count, clear_time)
ENGINE_ENUM(MasterData::TowerOfTrainingQuestRow::Type, none, clear_time, clear_count)

MASTER_TABLE(TowerOfTraining, key, color_group, difficulty, new_mark, clear_type_bronze,
             value_bronze, bronze_item_id, bronze_item_icon, bronze_reward, clear_type_silver,
             value_silver, silver_item_id, silver_item_icon, silver_reward, clear_type_gold,
             value_gold, gold_item_id, gold_item_icon, gold_reward, localize_level_title,
             thumbnail_level)
MASTER_TABLE(TowerOfTrainingQuest, quest_id, level, clear_type, clear_value, reward_type, reward,
             reward_icon, value)
MASTER_TABLE(TowerOfTrainingQuestGroup, group, quest_id, display)
MASTER_TABLE(TowerOfTrainingQuestGroupReward, group, seq, reward_type, reward, value, icon)

namespace MasterData {

using Row = TowerOfTrainingRow;

namespace {

// A localization key and a colour in six hex digits.
struct Look {
    const char* textKey;
    const char* color;
};
/// By the colour's number; the last is for texts that name none.
constexpr Look groups[] = {
    {"JumpPractice_Group_Blue", "21AEFF"},   {"JumpPractice_Group_Green", "00CA43"},
    {"JumpPractice_Group_Pink", "FF54C5"},   {"JumpPractice_Group_Red", "FF4D73"},
    {"JumpPractice_Group_Sky", "00C6FF"},    {"JumpPractice_Group_Violet", "DF4CFF"},
    {"JumpPractice_Group_Yellow", "FFB516"}, {"", "FFFFFF"}};
// By DIFFICULTY's number, with the entry for `none` first, whereas `groups` has its fallback last.
constexpr Look difficulties[] = {{"", "FFFFFF"},
                                 {"JumpPractice_Difficulty_Easy", "00A2FF"},
                                 {"JumpPractice_Difficulty_Normal", "AF03FF"},
                                 {"JumpPractice_Difficulty_Hard", "FD246B"}};

}  // namespace

Row::DIFFICULTY Row::Difficulty() const {
    return Named<DIFFICULTY>(difficulty).value_or(DIFFICULTY::none);
}
Row::GROUP_COLORS Row::ColorType() const {
    // `max` is 7 and so picks the eighth, white entry of `groups`; an unknown text therefore can't
    // index past the end.
    return Named<GROUP_COLORS>(color_group).value_or(GROUP_COLORS::max);
}
Row::CLEAR_TYPE Row::ClearTypeBronze() const {
    return Named<CLEAR_TYPE>(clear_type_bronze).value_or(CLEAR_TYPE::none);
}
Row::CLEAR_TYPE Row::ClearTypeSilver() const {
    return Named<CLEAR_TYPE>(clear_type_silver).value_or(CLEAR_TYPE::none);
}
Row::CLEAR_TYPE Row::ClearTypeGold() const {
    return Named<CLEAR_TYPE>(clear_type_gold).value_or(CLEAR_TYPE::none);
}

std::string Row::ColorLocal() const {
    return WorldLocalization::Get(groups[size_t(ColorType())].textKey);
}
std::string Row::DifficultyLocal() const {
    return WorldLocalization::Get(difficulties[size_t(Difficulty())].textKey);
}
std::string Row::TitleLocal() const { return WorldLocalization::Get(localize_level_title); }
std::string Row::ColorTitleText() const {
    // Colour and title are localized first and then passed as arguments to the map title's own
    // text.
    return WorldLocalization::Get("JumpPractice_Map_Title", ColorLocal(), TitleLocal());
}
engine::Color Row::DifficultyColor() const {
    return QuveloColor::ParseColor(difficulties[size_t(Difficulty())].color);
}
engine::Color Row::GroupColor() const {
    return QuveloColor::ParseColor(groups[size_t(ColorType())].color);
}

std::vector<TowerOfTraining::Found> TowerOfTraining::Get(Row::GROUP_COLORS color) {
    // Matches the text of the column, so asking for `max` doesn't gather the rows whose colour
    // ColorType couldn't read.
    auto courses = Where(&Row::color_group, engine::EnumName(color));
    // By the enum's number: easy (1) comes before hard (3), and a course without a known
    // difficulty (0) comes before both. Equals keep their order.
    std::ranges::stable_sort(courses, {}, [](const auto& row) { return row->Difficulty(); });
    return courses;
}

TowerOfTrainingQuestRow::Type TowerOfTrainingQuestRow::ClearType() const {
    return Named<Type>(clear_type).value_or(Type::none);
}

std::vector<TowerOfTrainingQuest::Found> TowerOfTrainingQuestGroup::GetQuestListByGroup(
    std::string_view questGroup) {
    auto rows = Where(&TowerOfTrainingQuestGroupRow::group, questGroup);
    std::ranges::stable_sort(rows, {}, [](const auto& row) { return row->display; });
    std::vector<TowerOfTrainingQuest::Found> quests;
    for (const auto& row : rows) {
        // A group may name a quest that the quest table lacks. Such a row is dropped, so the list
        // can be shorter than the group.
        if (auto quest = TowerOfTrainingQuest::Get(row->quest_id)) quests.push_back(quest);
    }
    return quests;
}

}  // namespace MasterData
