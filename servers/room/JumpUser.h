#pragma once

#include <set>
#include <string>
#include <vector>

#include "servers/room/Rooms.h"

/// What somebody owns in jump maps. It outlives the room.
struct JumpUser {
    int coins = 0;
    int eventCoins = 0;
    /// Each at its level: "tower_umbrella_2".
    std::vector<std::string> items;
    std::string equipped;
    /// Which of the event's rewards are received.
    std::set<int> eventRewards;
    int towerClears = 0;

    static JumpUser& Of(const Rooms::Member& member) { return member.user->Note<JumpUser>(); }
};
