#pragma once

#include <functional>
#include <string>

#include "module/app/world-protocol/Forward.h"

namespace QuveloWorld {

/// The feature that enters and leaves the room.
class IWorldRoom {
public:
    virtual ~IWorldRoom() = default;
    /// Null until the room has told of itself.
    virtual const qwcommonpb::RoomInfo* roomInfo() const = 0;
    /// Gets out, also when the server is silent; then `next` in place of the way home.
    virtual void ExitRoom(std::function<void()> next = {}) = 0;
    /// To another public room of that map, a new one when there is none.
    virtual void ChangeRoom(const std::string& /*mapCode*/) {}
};

}  // namespace QuveloWorld
