#pragma once

namespace QuveloWorld {

/// The feature that makes the room's players.
class IPlayers {
public:
    virtual ~IPlayers() = default;
    /// The user's vehicle is still on its way: the room stays covered for it, though not for long.
    virtual void AwaitVehicle(bool isComing) = 0;
    /// Somebody has turned up or gone: who is built how far is decided anew.
    virtual void Refresh() = 0;
};

}  // namespace QuveloWorld
