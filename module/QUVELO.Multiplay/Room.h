#pragma once

#include <deque>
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
    /// The user's own number in the list `players`.
    int32_t player = 0;
    /// How the server hears of it; none in a room that nobody serves.
    std::function<void(const engine::Json& message)> tell;
    /// The line has broken.
    engine::Event<> lost;

    /// Seconds since it began, the same for all players.
    double Time() const;
    void SetTime(double now);
    /// Into the user's own entry of `players`, if the server agrees. Of what is sent faster than the server listens, or
    /// while the line is broken, the last value of each field arrives.
    void Send(const std::string& field, const engine::Json& value);
    /// After a broken line: what was on its way is lost, and so is the entry when the seat is another one.
    void SendAgain();
    /// A field of the room: it belongs to whoever is first.
    void Claim(const std::string& field, const engine::Json& value) { Say("claim", field, value); }

    /// For somebody who plays alone: the same rules without a server.
    static engine::Shared<Room> Alone(const engine::Json& who);

private:
    struct Saying {
        const char* what;
        std::string field;
        engine::Json value;
    };
    void Say(const char* what, const std::string& field, const engine::Json& value);
    /// As much of what waits as the server takes now.
    void TellWaiting();

    double began_ = 0;
    /// Of each field the last value.
    std::map<std::string, engine::Json> sent_;
    std::deque<Saying> waiting_;
    /// So many messages may go at once. They grow back.
    double allowance_ = 1;
    double counted_ = 0;
    engine::Connection telling_;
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
