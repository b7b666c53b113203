#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "module/app/world-protocol/Forward.h"

namespace QuveloWorld {

/// How often those at a duel's place have tapped, as the room tells. Taps come as totals, one for each interval.
class WorldGame {
public:
    /// Taps count only in what the player itself has brought about.
    void SetPlayData(std::string_view sender, const qwpb::GamePlayer& player);
    /// Stood up.
    void Remove(std::string_view playerId);

    /// "" while there is none.
    std::string GetOtherPlayerId(std::string_view playerId) const;
    /// Taps of the last interval.
    int64_t GetIntervalCount(std::string_view playerId) const { return Of(playerId).last; }
    /// Wins in a row before this duel's end.
    int GetLastWinningCount(std::string_view playerId) const;
    /// Who is stronger at the moment: 0 for one who is nearly down, 1 for one who has nearly won.
    float GetRate(std::string_view playerId) const;

private:
    struct Taps {
        int64_t total = 0;
        // Of the last interval, and of the one before.
        int64_t last = 0;
        int64_t previous = 0;
    };
    /// None for a player who hasn't told any.
    Taps Of(std::string_view playerId) const;

    std::map<std::string, Taps, std::less<>> taps_;
    std::map<std::string, int, std::less<>> winningCounts_;
};

}  // namespace QuveloWorld
