/*
 * Finds rows of the animal rescue tables and turns their text columns into names, colours, enums
 * and pairs. Levels and map sections form chains without stored links: a row asks its table for
 * the number beside its own, and the chain ends where none is found.
 */
#include "module/app/master-data/AnimalRescue.h"

#include "engine/base/Text.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/TableFields.h"

ENGINE_ENUM(MasterData::AnimalRescueAnimalManageRow::ITEM_OPTION, NONE, Move_Speed, Fall_Speed,
            Jump_Power)
ENGINE_ENUM(MasterData::AnimalRescueAnimalManageRow::RESOURCE_OPTION, FX, IDLE, MATERIAL)

MASTER_TABLE(AnimalRescueAnimal, item_id, item_type, acquisition, resource, thumb, localize_title,
             localize_option1, localize_option2, background_color, display)
MASTER_TABLE(AnimalRescueAnimalManage, item_id, level, up_cost, item_option_1_type, item_option_1,
             item_option_1_display, item_option_2_type, item_option_2, item_option_display_2,
             add_resource_option, add_resource_key)
MASTER_TABLE(AnimalRescueMap, area, section, step)
MASTER_TABLE(AnimalRescueMileageReward, area, clear_count, reward_type, reward_item, reward_icon,
             value)
MASTER_TABLE(AnimalRescuePlayReward, area, section, reward_type, reward, value, repeating)

namespace MasterData {

using Level = AnimalRescueAnimalManageRow;
using Section = AnimalRescueMapRow;

std::string AnimalRescueAnimalRow::Name() const { return WorldLocalization::Get(localize_title); }
engine::Color AnimalRescueAnimalRow::BgColor() const {
    // The column has no "#", so "ffcc00" is parsed as "#ffcc00"; text that can't be parsed gives
    // white.
    return engine::Color::Parse("#" + background_color).value_or(engine::Color{1, 1, 1, 1});
}

// --- Levels ----------------------------------------------------------------------------------------

AnimalRescueAnimalManage::Found AnimalRescueAnimalManage::Get(std::string_view id, int32_t level) {
    return Find(&Level::item_id, id, &Level::level, level);
}
std::shared_ptr<const Level> Level::Next() const {
    // From level 3 this looks for level 4 of the same animal; null means that there is no further
    // level.
    return AnimalRescueAnimalManage::Get(item_id, level + 1);
}

Level::ITEM_OPTION Level::Item1() const {
    // Text that names no option counts as NONE, so callers always get a usable value.
    return Named<ITEM_OPTION>(item_option_1_type).value_or(ITEM_OPTION::NONE);
}
Level::ITEM_OPTION Level::Item2() const {
    return Named<ITEM_OPTION>(item_option_2_type).value_or(ITEM_OPTION::NONE);
}

std::vector<Level::ResOptionPair> Level::Resources() const {
    std::vector<ResOptionPair> pairs;
    auto options = engine::Text::Split(add_resource_option, ';');
    auto keys = engine::Text::Split(add_resource_key, ';');
    // Options and keys pair up by position, so lists of unequal length give no resources at all
    // rather than wrong pairs.
    if (options.size() != keys.size()) return pairs;
    for (size_t i = 0; i < keys.size(); ++i) {
        // The enum's names are in capitals, hence Upper: "fx;idle" with the keys "a;b" gives FX
        // with "a" and IDLE with "b". An unknown option is left out together with its key, and the
        // later pairs keep their places.
        auto option = Named<RESOURCE_OPTION>(engine::Text::Upper(options[i]));
        if (option) pairs.push_back({*option, keys[i]});
    }
    return pairs;
}

// --- The map ---------------------------------------------------------------------------------------

AnimalRescueMap::Found AnimalRescueMap::Get(std::string_view area, std::string_view section) {
    // Keeps an empty argument from matching a row whose column is empty.
    if (area.empty() || section.empty()) return nullptr;
    return Find(&Section::area, area, &Section::section, section);
}
AnimalRescueMap::Found AnimalRescueMap::Get(std::string_view area, int32_t step) {
    return Find(&Section::area, area, &Section::step, step);
}
AnimalRescueMap::Found AnimalRescueMap::GetLast(std::string_view area) {
    // Climbs from step 1 by one lookup per step. Steps 1, 2, 3 and 5 give step 3, because the gap
    // ends the climb; without a step 1 the result is null.
    Found last = Get(area, 1);
    while (last) {
        Found next = last->Next();
        if (!next) break;
        last = next;
    }
    return last;
}
std::shared_ptr<const Section> Section::Next() const {
    return AnimalRescueMap::Get(area, step + 1);
}
std::shared_ptr<const Section> Section::Before() const {
    return AnimalRescueMap::Get(area, step - 1);
}

AnimalRescuePlayReward::Found AnimalRescuePlayReward::GetAnimalReward(std::string_view areaKey) {
    // Compares the area and the type only, so the row's section plays no part.
    return Find(&AnimalRescuePlayRewardRow::area, areaKey, &AnimalRescuePlayRewardRow::reward_type,
                "animal");
}

}  // namespace MasterData
