/*
 * Describes the animals of the rescue game, their levels, the sections of its map and the rewards,
 * with a table class for each kind of row. Rows refer to one another by value: a level finds its
 * animal by item_id and its next level by item_id and level, while a section finds its neighbours
 * by area and step. A lookup for a single row gives null when nothing matches, so its result needs
 * a test before use.
 */
#pragma once

#include "engine/base/Math.h"
#include "module/app/master-data/Table.h"

namespace MasterData {

struct AnimalRescueAnimalRow {
    /// Behind animals without a colour of their own.
    static constexpr engine::Color NOT_HAVE_BG_COLOR{202 / 255.0F, 197 / 255.0F, 210 / 255.0F, 1};

    std::string item_id;
    std::string item_type;
    std::string acquisition;
    std::string resource;
    std::string thumb;
    // A localisation key, not the text itself; Name() looks it up at each call.
    std::string localize_title;
    std::string localize_option1;
    std::string localize_option2;
    /// Hex digits.
    std::string background_color;
    int32_t display = 0;

    std::string Name() const;
    engine::Color BgColor() const;
};
class AnimalRescueAnimal : public Table<AnimalRescueAnimal, AnimalRescueAnimalRow> {
public:
    // Unlike All(), this has no check of its own that the table is loaded.
    static Found Get(std::string_view id) { return Find(&AnimalRescueAnimalRow::item_id, id); }
    /// Nobody minds while it isn't there.
    static std::vector<Found> All() { return IsLoaded() ? Table::All() : std::vector<Found>(); }
};

/// An animal at one level.
struct AnimalRescueAnimalManageRow {
    // The table's text is matched against these names, so renaming a value here means changing the
    // data as well.
    enum class ITEM_OPTION : int32_t { NONE, Move_Speed, Fall_Speed, Jump_Power };
    enum class RESOURCE_OPTION : int32_t { FX, IDLE, MATERIAL };
    struct ResOptionPair {
        RESOURCE_OPTION option;
        std::string key;
    };

    std::string item_id;
    // Together with item_id this identifies the row; Next() counts on levels that rise by one.
    int32_t level = 0;
    int32_t up_cost = 0;
    // The name of an ITEM_OPTION, which Item1() reads.
    std::string item_option_1_type;
    float item_option_1 = 0;
    float item_option_1_display = 0;
    std::string item_option_2_type;
    float item_option_2 = 0;
    float item_option_display_2 = 0;
    /// Several with ";" between, as many as there are keys.
    std::string add_resource_option;
    // Split at ";" like the options; each key belongs to the option at the same place.
    std::string add_resource_key;

    // Null if the animal table has no row with this item_id.
    AnimalRescueAnimal::Found Animal() const { return AnimalRescueAnimal::Get(item_id); }
    std::shared_ptr<const AnimalRescueAnimalManageRow> Next() const;
    ITEM_OPTION Item1() const;
    ITEM_OPTION Item2() const;
    /// What the animal gets at this level.
    std::vector<ResOptionPair> Resources() const;
};
class AnimalRescueAnimalManage
    : public Table<AnimalRescueAnimalManage, AnimalRescueAnimalManageRow> {
public:
    // Finds this exact level only; it doesn't fall back to a lower one.
    static Found Get(std::string_view id, int32_t level);
};

/// A section of an area.
struct AnimalRescueMapRow {
    std::string area;
    std::string section;
    // Has to rise by one from 1 within an area: Next() and Before() look for the number beside it,
    // and GetLast() stops at a gap.
    int32_t step = 0;

    std::shared_ptr<const AnimalRescueMapRow> Next() const;
    std::shared_ptr<const AnimalRescueMapRow> Before() const;
    /// Not in the last one.
    bool CanSave() const { return Next() != nullptr; }
};
class AnimalRescueMap : public Table<AnimalRescueMap, AnimalRescueMapRow> {
public:
    // Null also when the area or the section is empty.
    static Found Get(std::string_view area, std::string_view section);
    static Found Get(std::string_view area, int32_t step);
    /// Where the steps from 1 on end.
    static Found GetLast(std::string_view area);
};

struct AnimalRescueMileageRewardRow {
    std::string area;
    int32_t clear_count = 0;
    std::string reward_type;
    std::string reward_item;
    std::string reward_icon;
    int32_t value = 0;
};
class AnimalRescueMileageReward
    : public Table<AnimalRescueMileageReward, AnimalRescueMileageRewardRow> {
public:
    // One area may have several rows, hence a list.
    static std::vector<Found> Get(std::string_view area) {
        return Where(&AnimalRescueMileageRewardRow::area, area);
    }
};

struct AnimalRescuePlayRewardRow {
    std::string area;
    std::string section;
    std::string reward_type;
    std::string reward;
    int32_t value = 0;
    bool repeating = false;
};
class AnimalRescuePlayReward : public Table<AnimalRescuePlayReward, AnimalRescuePlayRewardRow> {
public:
    static Found GetAnimalReward(std::string_view areaKey);
};

}  // namespace MasterData
