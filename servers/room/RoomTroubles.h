#pragma once

#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "engine/rpc/Server.h"

/// Something that goes wrong between users and the stand-in game server.
struct RoomTrouble {
    enum class Kind : uint8_t {
        /// The call is done, and nobody hears of it.
        AnswerLost,
        /// The call never arrives.
        CallLost,
        Refused,
        AnswerLate,
        EventTwice,
        /// From now on no events but heartbeats.
        Silence
    };
    Kind kind = Kind::AnswerLost;
    /// The call's name, "Chat" say, or the event's; any unless set.
    std::string what = {};
    /// Anybody's unless set.
    std::string account = {};
    /// So often, and of those that it concerns only each tenth, say.
    int times = 1;
    int each = 1;
    engine::RpcStatus status{engine::RpcStatus::Unavailable, "", {}};
    double seconds = 5;
};

/// Puts them into a server's calls. Any thread.
class RoomTroubles {
public:
    using Begin = engine::RpcServer::Begin;
    using Caller = std::function<std::string(const engine::RpcHeaders&)>;
    using After = std::function<void(double seconds, std::function<void()> call)>;
    RoomTroubles(Caller caller, After after)
        : caller_(std::move(caller)), after_(std::move(after)) {}

    void Add(RoomTrouble trouble);
    void Clear();
    Begin Around(Begin begin);

private:
    class Stream;
    class Call;
    std::optional<RoomTrouble> Find(bool isEvent, std::string_view what,
                                    const std::string& account);

    Caller caller_;
    After after_;
    std::mutex lock_;
    std::vector<RoomTrouble> all_;
    int64_t count_ = 0;
};
