#pragma once

#include "module/app/room-common/RoomFeature.h"
#include "module/app/world/room/WorldPlayerRegistry.h"

namespace VezeZurozu::Net::World {
class StreamDispatcher;
}

namespace QuveloWorld {

/// A feature of worlds. Its template in `content/world/features/` is all it takes to be there.
class WorldFeature : public RoomFeature {
public:
    /// The same room after a broken connection; the server's state has gone on.
    virtual void OnRoomReentered() {}

protected:
    /// Null without a connection: then there is nothing to do.
    VezeZurozu::Net::World::StreamDispatcher* Dispatcher() const;
};

/// Keeps something for each player.
class PlayerFeature : public WorldFeature {
public:
    /// In the room, without an avatar. `player.member` tells what the player is in the middle of.
    virtual void OnPlayer(PlayerInfo& /*player*/) {}
    /// The avatar has been built, or built anew: put on it what belongs there. Comes again and again: it sets, it
    /// never adds.
    virtual void OnAvatar(PlayerInfo& /*player*/) {}
    /// All of it ends: the player leaves, watches from now on, or is told of anew. Does nothing for one who has nothing.
    virtual void OnPlayerReset(PlayerInfo& /*player*/) {}
};

}  // namespace QuveloWorld
