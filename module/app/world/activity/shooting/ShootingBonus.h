#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/master-data/Rankings.h"

namespace QuveloWorld {

/// What the user's costumes for the shooting range bring: more time, a steadier hand, more shots.
struct ShootingBonus {
    /// Seconds.
    float time = 0;
    /// Share by which the aim sways less.
    float aim = 0;
    float shots = 0;
    /// Of them only the whole ones of each row are fired.
    int wholeShots = 0;

    using Row = MasterData::ShootingItemEffectRow;
    /// For so many costumes.
    static ShootingBonus Of(int owned);
    /// The next one to reach; none for who has all.
    static std::optional<Row> Next(int owned);
    /// So many there are to collect.
    static int All();
    /// What a row says, "+10 %"; "" for an effect that nobody knows.
    static std::string Describe(std::string_view effect, float increase);
};

/// All costumes for the shooting range. The catalogue is asked until it answers, each time: the user may have bought
/// one. None when it says nothing for so many seconds.
engine::RoutineOf<std::optional<std::vector<QuveloContent>>> FindShootingClothes(double patience);
std::vector<std::string> OwnedIds(const std::vector<QuveloContent>& clothes);
/// With what a round begins; it doesn't wait for ever.
engine::RoutineOf<std::vector<std::string>> FindOwnedCostumes();

}  // namespace QuveloWorld
