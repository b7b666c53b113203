/*
 * Ties the quest and achievement tables to their columns and answers two questions about order:
 * which quest leads to another, and which achievement group must come before which.
 */
#include "module/app/master-data/Quests.h"

#include <algorithm>

#include "module/app/master-data/TableFields.h"

MASTER_TABLE(Quest, key, quest_count_type, quest_textkey_title, quest_textkey_description, count,
             quest_map)
MASTER_TABLE(QuestAction, quest_id, quest_type, quest_type_detail, quest_parameter,
             quest_textkey_description)
MASTER_TABLE(QuestGroup, group, quest_id, connect_quest_key, display)
MASTER_TABLE(QuestReward, key, item_type, item_id, cnt)
MASTER_TABLE(QuestThumbnail, key, thumbnail_type, thumbnail)
MASTER_TABLE(AchievementGroup, category, group, prerequisite, display)

namespace MasterData {

std::string QuestGroup::GetPrevQuest(std::string_view group, std::string_view questId) {
    auto row = Find(&QuestGroupRow::group, group, &QuestGroupRow::connect_quest_key, questId);
    return row ? row->quest_id : "";
}

std::vector<AchievementGroup::Data> AchievementGroup::Get(std::string_view category) {
    auto found = Where(&AchievementGroupRow::category, category);
    // Rows without a group must go first: an empty prerequisite would match one of them and give a
    // place instead of -1.
    std::erase_if(found, [](const auto& row) { return row->group.empty(); });
    std::ranges::stable_sort(found, {}, [](const auto& row) { return row->display; });
    std::vector<Data> groups;
    for (const auto& row : found) {
        // Searched after sorting, so the index is a place in the returned list. If A is shown
        // before B and B requires A, A gets -1 and B gets 0.
        auto former = std::ranges::find(found, row->prerequisite,
                                        [](const auto& other) { return other->group; });
        groups.push_back(
            {row->group, former == found.end() ? -1 : int32_t(former - found.begin())});
    }
    return groups;
}

}  // namespace MasterData
