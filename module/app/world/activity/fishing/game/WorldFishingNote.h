#pragma once

#include <cstdint>

#include "module/app/world/activity/fishing/game/WorldFishingSettings.h"

namespace QuveloWorld {

/// The fish on the bar. It moves in steps; between two of them it is shown on its way from `prevPosition`.
class WorldFishingNote {
public:
    enum class RESULT : int32_t { MISS, GOOD, PERFECT };
    /// A turn is decided on so many lines ahead, so that it can be announced.
    static constexpr int RESERVE_TURN = 3;

    /// 1 to the right, -1 to the left.
    int direction = 1;
    float currPosition = 0;
    float prevPosition = 0;
    /// Of the last turn, and whether the last step had it.
    float turnPosition = 0;
    bool hasTurn = false;
    /// It will turn at a line between the ends: when it crosses that to the right, or for a negative number to the
    /// left.
    bool turnReserved = false;
    int turnIndex = 0;

    void Simulate(const WorldFishingPatternSetting& pattern, float seconds);
    RESULT Touch(const WorldFishingRaritySetting& rarity) const;
    /// Mirrors what the last step did beyond that point.
    void Turn(float point);
    void ClearTurnReservation() { turnReserved = false; }

private:
    /// Whether the last step crossed that place: 1 to the right, -1 to the left, else 0.
    int Crossed(float place) const;
    void TurnAtReserved(int parts);
    /// False when the fish swims on.
    bool ReserveTurn(int line, const WorldFishingPatternSetting& pattern);
};

}  // namespace QuveloWorld
