#pragma once

#include "module/app/master-data/Table.h"

namespace MasterData {

struct QuestRow {
    std::string key;
    std::string quest_count_type;
    std::string quest_textkey_title;
    std::string quest_textkey_description;
    int32_t count = 0;
    std::string quest_map;
};
class Quest : public Table<Quest, QuestRow> {};

/// What has to be done for a quest.
struct QuestActionRow {
    std::string quest_id;
    std::string quest_type;
    std::string quest_type_detail;
    std::string quest_parameter;
    std::string quest_textkey_description;
};
class QuestAction : public Table<QuestAction, QuestActionRow> {};

struct QuestGroupRow {
    std::string group;
    std::string quest_id;
    /// The quest that follows this one.
    std::string connect_quest_key;
    int32_t display = 0;
};
class QuestGroup : public Table<QuestGroup, QuestGroupRow> {
public:
    /// The one that leads to this one; "" for the first.
    static std::string GetPrevQuest(std::string_view group, std::string_view questId);
};

struct QuestRewardRow {
    std::string key;
    /// "item", "asset" or "event".
    std::string item_type;
    std::string item_id;
    int32_t cnt = 0;
};
class QuestReward : public Table<QuestReward, QuestRewardRow> {};

struct QuestThumbnailRow {
    std::string key;
    std::string thumbnail_type;
    std::string thumbnail;
};
class QuestThumbnail : public Table<QuestThumbnail, QuestThumbnailRow> {};

struct AchievementGroupRow {
    std::string category;
    std::string group;
    /// The name of the group that must come first.
    std::string prerequisite;
    int32_t display = 0;
};
class AchievementGroup : public Table<AchievementGroup, AchievementGroupRow> {
public:
    struct Data {
        std::string groupName;
        /// The place of the group that must come first; -1 for none.
        int32_t prevGroup = -1;
    };
    /// In the order in which they are shown.
    static std::vector<Data> Get(std::string_view category);
};

}  // namespace MasterData
