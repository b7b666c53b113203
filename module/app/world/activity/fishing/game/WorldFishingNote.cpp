/*
 * Moves the fish along the bar, whose ends are 0 and 1, and judges a tap by where it stands. A
 * step first moves it and mirrors it at an end; otherwise it looks for a reserved turn, and
 * without one it may reserve one at a line it crossed. A reservation outlives bounces at the ends,
 * which return before it is looked at.
 */
#include "module/app/world/activity/fishing/game/WorldFishingNote.h"

#include <cmath>
#include <cstdlib>
#include <utility>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Component.h"

ENGINE_COMPONENT(QuveloWorld::WorldFishingPatternSetting, "QuveloWorld.WorldFishingPatternSetting",
                 turnRates, speed)
ENGINE_COMPONENT(QuveloWorld::WorldFishingRaritySetting, "QuveloWorld.WorldFishingRaritySetting",
                 perfectMinimumValue, perfectMaximumValue, goodMinimumValue, goodMaximumValue)

namespace QuveloWorld {

void WorldFishingNote::Simulate(const WorldFishingPatternSetting& pattern, float seconds) {
    hasTurn = false;
    float way = pattern.speed.At(prevPosition - std::floor(prevPosition)) * seconds;
    prevPosition = std::exchange(currPosition, currPosition + way * float(direction));
    if (currPosition <= 0) return Turn(0);
    if (currPosition >= 1) return Turn(1);
    int parts = int(pattern.turnRates.size()) - 1;
    if (turnReserved) return TurnAtReserved(parts);
    for (int line = 1; line < parts; ++line) {
        bool crossed = Crossed(float(line) / float(parts)) != 0;
        if (crossed && ReserveTurn(line, pattern)) return;
    }
}

// Landing exactly on a line counts at once to the right, but to the left when the next step leaves
// it, so a pass counts a line once.
int WorldFishingNote::Crossed(float place) const {
    if (prevPosition < place && place <= currPosition) return 1;
    return prevPosition >= place && place > currPosition ? -1 : 0;
}

void WorldFishingNote::Turn(float point) {
    turnPosition = point;
    hasTurn = true;
    direction = -direction;
    // A step that ends at 1.02 is mirrored at 1 to 0.98.
    currPosition = 2 * point - currPosition;
}

void WorldFishingNote::TurnAtReserved(int parts) {
    float place = float(std::abs(turnIndex)) / float(parts);
    if (Crossed(place) != (turnIndex > 0 ? 1 : -1)) return;
    Turn(place);
    ClearTurnReservation();
}

bool WorldFishingNote::ReserveTurn(int line, const WorldFishingPatternSetting& pattern) {
    int parts = int(pattern.turnRates.size()) - 1;
    int ahead = line + RESERVE_TURN * direction;
    // Where that is when it comes back from an end.
    int target = ahead < 0 ? -ahead : ahead > parts ? 2 * parts - ahead : ahead;
    if (target <= 0 || target >= parts) return false;
    if (pattern.turnRates[size_t(target)] <= engine::Random::Range(0.0F, 1.0F)) return false;
    turnReserved = true;
    turnIndex = target == ahead ? direction * target : -direction * target;
    return true;
}

WorldFishingNote::RESULT WorldFishingNote::Touch(const WorldFishingRaritySetting& rarity) const {
    auto isWithin = [this](float least, float most) {
        return least <= currPosition && currPosition <= most;
    };
    // Perfect goes first, so a place within both ranges isn't judged merely good.
    if (isWithin(rarity.perfectMinimumValue, rarity.perfectMaximumValue)) return RESULT::PERFECT;
    return isWithin(rarity.goodMinimumValue, rarity.goodMaximumValue) ? RESULT::GOOD : RESULT::MISS;
}

}  // namespace QuveloWorld
