/*
 * Joins the server's record of a quest with what the tables say about its id. `Make` does so once;
 * `With` copies the quest and swaps only the record, so that kind and rules carry over and the
 * rules are shared. A quest that the tables lack keeps its record, has null rules, counts as
 * `Each` and is never here.
 */
#include "module/app/world/quest/WorldQuest.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "module/app/master-data/Quests.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/world/room/IMapLoader.h"

namespace QuveloWorld {

namespace {

std::shared_ptr<const QuestRules> ReadRules(const MasterData::QuestRow& row,
                                            const std::string& group) {
    auto rules = std::make_shared<QuestRules>();
    rules->titleKey = row.quest_textkey_title;
    rules->descriptionKey = row.quest_textkey_description;
    rules->count = row.count;
    rules->sequence = row.quest_count_type == "sequence";
    // Lowered once here, so `IsHere` has to lower only the name of the map.
    rules->map = engine::Text::Lower(row.quest_map);
    using MasterData::QuestActionRow;
    for (const auto& action : MasterData::QuestAction::Where(&QuestActionRow::quest_id, row.key)) {
        rules->actions.push_back({action->quest_type, action->quest_type_detail,
                                  action->quest_textkey_description, action->quest_parameter});
    }
    using MasterData::QuestGroupRow;
    // The display belongs to group and quest together. Without such a row it keeps its default.
    auto place = MasterData::QuestGroup::Find(&QuestGroupRow::group, group,
                                              &QuestGroupRow::quest_id, row.key);
    if (place) rules->display = place->display;
    return rules;
}

// An empty or unknown type counts as `Each`.
WorldQuest::Kind KindOf(std::string_view countType) {
    if (countType == "and") return WorldQuest::Kind::All;
    if (countType == "other") return WorldQuest::Kind::Different;
    return countType == "sequence" ? WorldQuest::Kind::Steps : WorldQuest::Kind::Each;
}

}  // namespace

QuestPtr WorldQuest::Make(const qwcommonpb::Quest& record, const std::string& category,
                          const std::string& group) {
    auto quest = std::make_shared<WorldQuest>();
    quest->record = record;
    quest->category = category;
    quest->group = group;
    if (auto row = MasterData::Quest::Get(record.questid())) {
        quest->kind = KindOf(row->quest_count_type);
        quest->rules = ReadRules(*row, group);
    }
    return quest;
}

QuestPtr WorldQuest::With(const qwcommonpb::Quest& told) const {
    auto quest = std::make_shared<WorldQuest>(*this);
    quest->record = told;
    return quest;
}

bool WorldQuest::HasCounted(const std::string& parameter) const {
    return std::ranges::count(record.parameter(), parameter) > 0;
}

bool WorldQuest::IsHere() const {
    if (!rules) return false;
    // A rule without a map fits everywhere. Otherwise a part of the name is enough: "forest" fits
    // a map called "Forest_02". With no map loaded, such a quest isn't here.
    if (rules->map.empty()) return true;
    auto* map = RoomController::Find<IWorldMap>();
    return map && map->mapLoader() &&
           engine::Text::Lower(map->mapLoader()->mapName()).contains(rules->map);
}

QuestPtr FindQuest(const QuestList& quests, std::string_view id) {
    auto found =
        std::ranges::find_if(quests, [id](const QuestPtr& quest) { return quest->Id() == id; });
    return found == quests.end() ? nullptr : *found;
}

}  // namespace QuveloWorld
