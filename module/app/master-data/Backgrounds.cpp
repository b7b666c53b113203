/*
 * Finds a map's treasure group and the rows that belong to an event. Both event lookups share one
 * predicate that ignores case, and they work on a local list of rows, so filtering leaves the
 * table as it is.
 */
#include "module/app/master-data/Backgrounds.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "module/app/master-data/TableFields.h"

MASTER_TABLE(Background, bg, treasure_spawn_count, treasure_spawn_point_count, treasure_box_group,
             treasure_group, treasure_spawn, res_id)
MASTER_TABLE(BackgroundEvent, key, event_id, button_icon, icon, thumbnail, localize_title,
             localize_guide, localize_reward, localize_get, reward_type)
MASTER_TABLE(BackgroundLevel, bg_res_id, level_res_id)
MASTER_TABLE(EventReward, event_id, status, item_type, reward, cnt)

namespace MasterData {

namespace {
/// All but those of that event.
auto IsOther(std::string_view eventId) {
    // Captures a view, not a copy of the id, so the predicate mustn't outlive the caller's text.
    return [eventId](const auto& row) {
        return !engine::Text::Equal(row->event_id, eventId, engine::LetterCase::Any);
    };
}
}  // namespace

std::string Background::GetTreasureGroup(std::string_view mapCode) {
    // An empty code would otherwise match a row without a res_id.
    if (mapCode.empty()) return "";
    auto row = Find(&BackgroundRow::res_id, mapCode);
    return row ? row->treasure_group : "";
}

BackgroundEvent::Found BackgroundEvent::GetByEventId(std::string_view eventId) {
    auto rows = All();
    // "Not another event's" means this event's: the first such row wins.
    auto found = std::ranges::find_if_not(rows, IsOther(eventId));
    return found == rows.end() ? nullptr : *found;
}

std::vector<EventReward::Found> EventReward::GetList(std::string_view eventId) {
    auto rows = All();
    std::erase_if(rows, IsOther(eventId));
    return rows;
}

}  // namespace MasterData
