/*
 * Works out what the collected costumes bring in the shooting game and finds out which ones the
 * user owns. The bonus comes from a table whose rows each ask for a number of costumes; Of adds up
 * the rows reached, while Next and All tell what is left to reach. All three need the rows sorted
 * by that number. The costumes come from the catalogue, which is asked again until it answers or
 * the patience runs out.
 */
#include "module/app/world/activity/shooting/ShootingBonus.h"

#include <algorithm>

#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.Common/phone/Retry.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"

namespace QuveloWorld {

namespace {

using Table = MasterData::ShootingItemEffect;

/// The table's keys, what they change and how that is told.
struct Effect {
    // Ties a row's key to the field it raises. The last member scales the number for the text: an
    // aim of 0.1 is shown as 10.
    std::string_view key;
    float ShootingBonus::* value;
    const char* text;
    float shown;
};
constexpr Effect effects[] = {
    {"addTime", &ShootingBonus::time, "QW_Sc_Pindlewick_CollectionEffect_Time", 1},
    {"addAim", &ShootingBonus::aim, "QW_Sc_Pindlewick_CollectionEffect_Correction", 100},
    {"addShot", &ShootingBonus::shots, "QW_Sc_Pindlewick_CollectionEffect_Bullet", 1}};

const Effect* FindEffect(std::string_view key) {
    const Effect* effect = std::ranges::find(effects, key, &Effect::key);
    return effect == std::end(effects) ? nullptr : effect;
}

}  // namespace

ShootingBonus ShootingBonus::Of(int owned) {
    ShootingBonus bonus;
    for (const auto& row : Table::All()) {
        // Rows add up until the first one out of reach. With rows for 1, 3 and 5 costumes, an
        // owner of 4 gets the first two.
        if (row->item_count > owned) break;
        const Effect* effect = FindEffect(row->effect);
        if (!effect) continue;
        bonus.*effect->value += row->increase;
        // Cut off row by row and not at the end: two rows of 1.5 make shots 3 but wholeShots 2.
        if (effect->value == &ShootingBonus::shots) bonus.wholeShots += int(row->increase);
    }
    return bonus;
}

std::optional<ShootingBonus::Row> ShootingBonus::Next(int owned) {
    for (const auto& row : Table::All()) {
        if (row->item_count > owned) return *row;
    }
    return std::nullopt;
}

int ShootingBonus::All() { return Table::All().empty() ? 0 : Table::All().back()->item_count; }

std::string ShootingBonus::Describe(std::string_view effect, float increase) {
    const Effect* known = FindEffect(effect);
    if (!known || increase <= 0) return "";
    return MasterData::WorldLocalization::Get(known->text, increase * known->shown);
}

engine::RoutineOf<std::optional<std::vector<QuveloContent>>> FindShootingClothes(double patience) {
    // The time runs from the start of the routine and covers all attempts together, not each one.
    auto isOver = [until = engine::Time::Real() + patience] {
        return engine::Time::Real() >= until;
    };
    Retry later;
    while (!isOver()) {
        auto search = QuveloContentsExtention::SearchContentsAsync("pindlewick_clothes", true);
        co_await engine::Until([&] { return search.Ready() || isOver(); });
        // Looks at the answer before the time, so one that arrives just at the limit still counts.
        // A failed search waits for later and is then made anew.
        if (search.Ready() && search.Get()) co_return *search.Get();
        co_await engine::While([&] { return !isOver() && later.Waiting(); });
    }
    co_return std::nullopt;
}

engine::RoutineOf<std::vector<std::string>> FindOwnedCostumes() {
    constexpr double patience = 3;
    auto found = co_await FindShootingClothes(patience);
    // No answer within 3 seconds gives an empty list, the same as owning nothing, so a round can
    // begin without the catalogue.
    co_return found ? OwnedIds(*found) : std::vector<std::string>();
}

std::vector<std::string> OwnedIds(const std::vector<QuveloContent>& clothes) {
    std::vector<std::string> owned;
    for (const QuveloContent& content : clothes) {
        if (content.hasItem()) owned.push_back(content.id);
    }
    return owned;
}

}  // namespace QuveloWorld
