#pragma once

#include "module/app/room-common/RoomFeature.h"

namespace MiniGame {

/// One of the things that the game does. `GameRoad` tells these in this order, each at most once.
class GameFeature : public VezeZurozu::Net::RoomFeature {
public:
    /// Who plays, where and by which rules is known.
    virtual void OnMatched() {}
    /// All is loaded, the streams are open.
    virtual void OnPlay() {}
    /// The first zombie is known.
    virtual void OnGameStart() {}
    /// The result is there, or none will come: nothing is sent any more.
    virtual void OnGameOver() {}
};

}  // namespace MiniGame
