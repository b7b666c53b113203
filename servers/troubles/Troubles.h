#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "engine/rpc/Server.h"

/// What goes wrong between users and a stand-in server, as orders tell. Any thread.
class Troubles {
public:
    using Begin = engine::RpcServer::Begin;
    struct Site {
        /// Whose call it is.
        std::function<std::string(const engine::RpcHeaders&)> caller;
        std::function<void(double seconds, std::function<void()> call)> after;
        /// The calls on which the server sends as it likes.
        std::vector<std::string_view> streams;
        /// What such a message is called; "" for one that always arrives.
        std::function<std::string(const std::string& stream, const std::string& message)> eventOf;
    };
    explicit Troubles(Site site) : site_(std::move(site)) {}

    struct Trouble {
        enum class Kind : uint8_t {
            /// The call is done, and nobody hears of it.
            AnswerLost,
            AnswerLate,
            /// The call never arrives.
            CallLost,
            Refused,
            EventTwice,
            /// From now on no events but those that always arrive.
            Silence,
            /// For the web: a gateway gives up, and the call is done later.
            AtWork,
            /// The call is done, and the answer empty.
            Empty,
            /// Somebody in between answers with a page of their own.
            Page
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

        bool Read(std::string_view name, const std::string& value);
    };

    /// A line of text: docs/rooms.md has them. False for what can't be read.
    bool Obey(std::string_view order);
    /// What comes and goes by `begin`, with its troubles.
    Begin Around(Begin begin);
    /// For a server of the web, which makes them itself: the one of this call.
    std::optional<Trouble> OnTheWeb(std::string_view what, const std::string& account) {
        return Find(Part::Web, what, account);
    }

private:
    enum class Part : uint8_t { Call, Stream, Event, Web };
    class Stream;
    class Call;

    static bool Concerns(const Trouble& trouble, Part part);
    std::optional<Trouble> Find(Part part, std::string_view what, const std::string& account);

    Site site_;
    std::mutex lock_;
    std::vector<Trouble> all_;
    int64_t count_ = 0;
};
