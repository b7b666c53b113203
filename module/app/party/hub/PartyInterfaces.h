#pragma once

#include <functional>
#include <string>
#include <string_view>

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

/// Who is in the room, as people see it.
class IPartyUsers {
public:
    struct User {
        std::string userId;
        std::string userName;
        std::string quveloCode;
        std::string thumbnail;
        std::string profile;
        std::string badge;
        bool isOfficialAccount = false;
    };
    virtual ~IPartyUsers() = default;
    /// Also of those who left; null for an unknown one.
    virtual const User* GetRoomUser(std::string_view userId) const = 0;
};

class ISelection {
public:
    virtual ~ISelection() = default;
    /// Shows the user's card; "" hides it.
    virtual void SelectUser(const std::string& userId) = 0;
};

class IPartyVoice {
public:
    virtual ~IPartyVoice() = default;
    /// An account begins to speak, or ends.
    engine::Event<const std::string&, bool> onSpeaking;
};

}  // namespace QuveloParty
