#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "module/app/world-protocol/Forward.h"

namespace QuveloWorld {

/// Points, or seconds as a clock shows them.
enum class SCORE_TYPE : int32_t { SCORE, TIMER_MM_SS, TIMER_MM_SS_FF };

/// The best first.
using Ranks = std::vector<qwcommonpb::Rank>;

/// How a world board looks besides its rankers. Keys of the content; "" for nothing.
struct RankingBoardLook {
    /// A picture that tells how the game goes.
    std::string guide;
    /// An effect over the user's own row.
    std::string arrow;
    /// Of a text; "" for the usual one.
    std::string title = {};
};

/// A feature whose activity is ranked. It calls `show` when the server has answered; false when this map has none of it.
class IRankings {
public:
    using Show = std::function<void(SCORE_TYPE type, const Ranks& ranks)>;

    virtual ~IRankings() = default;
    virtual bool AskRoomRanking(Show /*show*/) { return false; }
    /// A text's key, which names the game.
    virtual std::string RoomTitle() const { return "QW_Ranking_Room"; }
    virtual bool AskWorldRanking(Show /*show*/) { return false; }
    virtual RankingBoardLook WorldBoard() const { return {}; }
};

/// The feature that shows rankings in the map.
class IRankingBoards {
public:
    virtual ~IRankingBoards() = default;
    /// Somebody's result may have changed that game's.
    virtual void RefreshRoomRanking(IRankings& game) = 0;
    virtual void RefreshWorldRanking() = 0;
};

}  // namespace QuveloWorld
