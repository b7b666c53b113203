#pragma once

#include "module/app/state/SharedVariable.h"

namespace QuveloParty {

/// What a game switches off while it is played. In the lobby all of it is on.
struct PartySwitches {
    VezeZurozu::Net::BoolVariable showPlayerName;
    /// Over the players.
    VezeZurozu::Net::BoolVariable showPlayerScore;
    VezeZurozu::Net::BoolVariable showPlayerState;
    /// Players may be tapped to see their cards.
    VezeZurozu::Net::BoolVariable characterTouchEnabled;

    PartySwitches();
    static PartySwitches& Now();
    void Reset();
};

}  // namespace QuveloParty
