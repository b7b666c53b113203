#pragma once

#include <functional>
#include <string>

#include "engine/base/Event.h"
#include "module/app/world-protocol/Forward.h"

// What features of the party ask each other.

namespace QuveloParty {

/// The feature that enters and leaves the room.
class IPartyRoom {
public:
    virtual ~IPartyRoom() = default;
    /// Null until the room has told of itself.
    virtual const qwcommonpb::RoomInfo* roomInfo() const = 0;
    /// Gets out, also when the server is silent; then `next` in place of the way home, once.
    virtual void ExitRoom(std::function<void()> next = {}) = 0;
    /// Gets out and begins anew: an accepted invitation, a reserved room, else another match.
    virtual void Restart() = 0;
    /// Gets out if the user means it. While a game is played nobody is asked.
    virtual void AskToLeave() = 0;
};

class IPartyVoice {
public:
    virtual ~IPartyVoice() = default;
    /// An account begins to speak, or ends.
    engine::Event<const std::string&, bool> onSpeaking;
};

}  // namespace QuveloParty
