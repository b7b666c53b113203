#pragma once

#include "module/app/master-data/Table.h"

namespace MasterData {

/// What lies about on a map.
struct BackgroundRow {
    std::string bg;
    int32_t treasure_spawn_count = 0;
    int32_t treasure_spawn_point_count = 0;
    std::string treasure_box_group;
    std::string treasure_group;
    std::string treasure_spawn;
    /// The map's code.
    std::string res_id;
};
class Background : public Table<Background, BackgroundRow> {
public:
    static std::string GetTreasureGroup(std::string_view mapCode);
};

/// An event that takes place on a map.
struct BackgroundEventRow {
    /// The map's code.
    std::string key;
    std::string event_id;
    std::string button_icon;
    std::string icon;
    std::string thumbnail;
    std::string localize_title;
    std::string localize_guide;
    std::string localize_reward;
    std::string localize_get;
    std::string reward_type;
};
class BackgroundEvent : public Table<BackgroundEvent, BackgroundEventRow> {
public:
    /// The letters' case doesn't matter.
    static Found GetByEventId(std::string_view eventId);
};

/// The scenes that a map is made of, besides its own.
struct BackgroundLevelRow {
    /// The map's code.
    std::string bg_res_id;
    std::string level_res_id;
};
class BackgroundLevel : public Table<BackgroundLevel, BackgroundLevelRow> {};

struct EventRewardRow {
    std::string event_id;
    /// How many coins it takes; also the step's number.
    int32_t status = 0;
    std::string item_type;
    std::string reward;
    int32_t cnt = 0;
};
class EventReward : public Table<EventReward, EventRewardRow> {
public:
    /// The letters' case doesn't matter.
    static std::vector<Found> GetList(std::string_view eventId);
};

}  // namespace MasterData
