#pragma once

#include "servers/room/Rooms.h"

/// Everybody's best result in a game since the server began, the best first.
class Rankings {
public:
    enum class Game : uint8_t { SkiJump, Shooting, UnderwaterCave, Course, Tower, Rescue };

    struct Records {
        bool inRoom = false;
        bool inWorld = false;
    };
    /// In the caller's room and in the world. Points, or seconds on a course; what isn't above 0 counts for nothing.
    /// Tells where it is the caller's best.
    static Records Report(Rooms& rooms, const Rooms::Member& member, Game game, double score);

    struct Place {
        int32_t rank = -1;
        double score = 0;
    };
    /// Tells the world's best, and returns the caller's place there.
    static Place World(Rooms& rooms, const Rooms::Member& member, Game game,
                       google::protobuf::RepeatedPtrField<qwcommonpb::Rank>& best);
};
