#pragma once

#include <map>
#include <string>

#include "engine/base/Answer.h"
#include "engine/base/Json.h"
#include "module/QUVELO.Multiplay/RoomState.h"

namespace QUVELO::Multiplay {

/// A room that was joined. Its gateway feeds the state.
class Room : public engine::Asset {
public:
    std::string Id, Name, SessionId;
    RoomState state;
};

using Headers = std::map<std::string, std::string>;

/// The way to the rooms' servers. Without one a world is played alone.
class IGateway {
public:
    virtual ~IGateway() = default;
    /// "joinById", the room, and what the server wants to know. A room that can't be had is an error, or none.
    virtual engine::Answer<engine::Shared<Room>> CreateMatchMakeRequest(const std::string& method,
                                                                        const std::string& roomName,
                                                                        const engine::Json& options,
                                                                        const Headers& headers) = 0;
};

class RoomSyncClientBase {
public:
    explicit RoomSyncClientBase(IGateway& gateway) : gateway_(gateway) {}

    /// Back into a room whose connection was lost. Tries once.
    engine::Answer<engine::Shared<Room>> Reconnect(const std::string& roomId,
                                                   const std::string& sessionId,
                                                   const std::string& applicationId,
                                                   const Headers& headers) {
        const auto options =
            engine::Json::Object().Set("sessionId", sessionId).Set("applicationId", applicationId);
        return gateway_.CreateMatchMakeRequest("joinById", roomId, options, headers);
    }

private:
    IGateway& gateway_;
};

}  // namespace QUVELO::Multiplay
