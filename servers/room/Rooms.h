#pragma once

#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <typeindex>
#include <vector>

#include "module/app/world-protocol/RoomEvents.h"

/// What a feature of the stand-in game server remembers: made at first use, gone with whom or what it is about.
class RoomNotes {
public:
    template <typename T>
    T& Note() {
        std::shared_ptr<void>& note = notes_[typeid(T)];
        if (!note) note = std::make_shared<T>();
        return *static_cast<T*>(note.get());
    }

private:
    std::map<std::type_index, std::shared_ptr<void>> notes_;
};

/// The rooms of the stand-in game server, and who is in them, for its features. Whatever they give to it runs on the
/// server's threads, one at a time; an exception there fails that call and nothing else.
class Rooms {
public:
    struct Member : RoomNotes {
        std::string account;
        /// The avatar's.
        std::string name;
        /// Its id.
        std::string room;
        bool watches = false;
        /// What the others see of it while nothing else keeps it busy.
        qwpb::RoomPlayer_Busy atRest = qwpb::RoomPlayer_Busy_B_Idle;
        /// What features remember of the account itself: it outlives the room.
        std::shared_ptr<RoomNotes> user;
        /// As those hear who come later. Features keep it true.
        qwpb::RoomPlayer player;
        ResponseStream<qwpb::DivisionEvent> stream;

        Member(std::string who, ResponseStream<qwpb::DivisionEvent> events)
            : account(std::move(who)), stream(std::move(events)) {}
    };
    struct Room : RoomNotes {
        /// As those hear who come later, too.
        qwcommonpb::RoomInfo info;
    };

    // --- What features answer

    template <typename Response>
    using Result = engine::Result<Response>;
    template <typename Function>
    using Handler = std::type_identity_t<std::function<Function>>;

    /// A call that only members of a room may make.
    template <typename Request, typename Response>
    void On(const ServiceCall<Request, Response>& call,
            Handler<Result<Response>(Member&, const Request&)> answer) {
        OnUser(call, [this, answer = std::move(answer)](const std::string& account,
                                                        const Request& request) {
            Member* member = Find(account);
            return member ? answer(*member, request) : Result<Response>(Outside());
        });
    }
    /// The same, which the whole room hears of, the caller too. `fill` writes what the event tells.
    template <typename Request, typename Response>
    void Relay(const ServiceCall<Request, Response>& call, qwpb::EventType kind,
               Handler<void(Member&, const Request&, qwpb::DivisionEvent&)> fill = {}) {
        On(call, [this, kind, fill = std::move(fill)](Member& member, const Request& request) {
            qwpb::DivisionEvent event = RoomEvents::Event(kind, member.account);
            if (fill) fill(member, request, event);
            Tell(event);
            return Result<Response>(Response());
        });
    }
    /// A call that is enough to be heard.
    template <typename Request, typename Response>
    void Accept(const ServiceCall<Request, Response>& call) {
        OnUser(call, [](const auto&, const auto&) { return Result<Response>(Response()); });
    }
    /// A call that every user may make, also outside of rooms.
    template <typename Request, typename Response>
    void OnUser(const ServiceCall<Request, Response>& call,
                Handler<Result<Response>(const std::string&, const Request&)> answer) {
        Claim(call.path);
        services.On(call, [this, answer = std::move(answer)](const Request& request,
                                                             const engine::RpcHeaders& headers) {
            std::lock_guard guard(lock);
            Result<Response> result = Outside();
            engine::Error failure = Try(headers, request, [&](const std::string& account) {
                result = answer(account, request);
            });
            return failure.code == 0 ? result : Result<Response>(failure);
        });
    }
    /// What members send without waiting for an answer.
    template <typename Request, typename Response>
    void OnStream(const ServiceStream<Request, Response>& stream,
                  Handler<void(Member&, const Request&)> take) {
        Claim(stream.path);
        services.On(stream, [this, take = std::move(take)](const ResponseStream<Response>& answer) {
            auto received = [this, take, headers = answer.Headers()](const Request& request) {
                std::lock_guard guard(lock);
                Try(headers, request, [&](const std::string& account) {
                    if (Member* member = Find(account)) take(*member, request);
                });
            };
            return RequestListener<Request>{received, [answer] { RoomEvents::Close(answer); }, {}};
        });
    }
    /// Somebody comes in; the room hears of it right after. Fills in what it is told then.
    void OnComing(std::function<void(Member&)> coming) { coming_.push_back(std::move(coming)); }
    /// A member has come: it knows the room and who is there, and has been told to them.
    void OnEntered(std::function<void(Member&)> entered) { entered_.push_back(std::move(entered)); }
    /// What a member is in the middle of ends: it leaves, or plays or watches from now on. Its room still hears it.
    void OnReset(std::function<void(Member&)> reset) { resets_.push_back(std::move(reset)); }
    /// A room is there from now on: `describe` has filled what usual ones are like.
    void OnMade(std::function<void(qwcommonpb::RoomInfo&)> made) {
        made_.push_back(std::move(made));
    }
    /// Some seconds later. Who was there may have left by then.
    void After(double seconds, std::function<void()> call);
    /// Seconds since 1970, as events are stamped.
    static double Now() { return RoomEvents::Event({}).ts(); }
    /// When the present day or week is over.
    static double EndOf(double period) { return (std::floor(Now() / period) + 1) * period; }
    static constexpr double day = 86400;
    static constexpr double week = 7 * day;

    // --- Who is here

    /// Null for who is in no room.
    Member* Find(const std::string& account);
    std::vector<Member*> In(const std::string& room);
    Room& Of(const Member& member) { return rooms_.at(member.room); }
    /// `Member::user`, also of who is in no room.
    std::shared_ptr<RoomNotes> User(const std::string& account);
    const std::map<std::string, Room>& All() const { return rooms_; }
    /// A public room like the wished one that has a place, or a new one.
    Room& Wished(const qwcommonpb::RoomOption& option, const std::string& owner);
    Room& Make(const qwcommonpb::RoomOption& option, const std::string& owner);
    Room& Named(const std::string& id);
    /// Why nobody more may play or watch there, as `ServerCodes` has it; "" when somebody may.
    static std::string Refusal(const qwcommonpb::RoomInfo& room, bool watches);
    /// Of all that newcomers are told of a room: no line holds more.
    static constexpr size_t mostKept = 16 << 20;

    // --- Telling

    /// The room of the event's sender.
    void Tell(const qwpb::DivisionEvent& event);
    void TellRoom(const std::string& room, const qwpb::DivisionEvent& event);
    void TellOthers(const qwpb::DivisionEvent& event);
    void TellOnly(const std::string& account, const qwpb::DivisionEvent& event);
    /// The whole room hears it, unless it is so already. A private talk goes on until it is ended.
    void SetBusy(Member& member, qwpb::RoomPlayer_Busy busy);
    /// Free again, unless the member is busy with something else by now.
    void EndBusy(Member& member, qwpb::RoomPlayer_Busy busy);

    // --- The server's own part, under the lock

    Rooms();
    ~Rooms();
    Rooms(const Rooms&) = delete;
    Rooms& operator=(const Rooms&) = delete;

    /// The caller's account, or "" without a token of ours.
    std::string Caller(const engine::RpcHeaders& headers) const;
    /// Its first message tells which room.
    void Enter(Member member, const qwpb::ReqEnter& request);
    void Leave(const std::string& account, qwcommonpb::BanishReason reason);
    void Reset(Member& member);

    std::mutex lock;
    std::map<std::string, std::string> tokens;
    std::string address;
    /// Fills what a room is like that is entered by its id before anybody has described it.
    std::function<void(qwcommonpb::RoomInfo&)> describe;
    ServiceServer services;
    /// What features remember of all rooms together.
    RoomNotes notes;

private:
    struct Timers;
    static engine::Error Outside() { return {"in no room", engine::RpcStatus::FailedPrecondition}; }
    /// Throws when another feature answers it already.
    void Claim(const std::string& path);
    /// An error without a code when all went well.
    engine::Error Try(const engine::RpcHeaders& headers, const Wire::Message& request,
                      const std::function<void(const std::string& account)>& call) const;
    /// One that fails leaves the others alone.
    static void TellAll(const std::vector<std::function<void(Member&)>>& hooks, Member& member);
    void Welcome(Member& member, const Room& room);
    void TellBusy(Member& member, qwpb::RoomPlayer_Busy busy);

    std::map<std::string, Member> members_;
    std::map<std::string, Room> rooms_;
    std::map<std::string, std::shared_ptr<RoomNotes>> users_;
    int roomsMade_ = 0;
    uint32_t voices_ = 0;
    std::vector<std::function<void(qwcommonpb::RoomInfo&)>> made_;
    std::vector<std::function<void(Member&)>> coming_;
    std::vector<std::function<void(Member&)>> entered_;
    std::vector<std::function<void(Member&)>> resets_;
    std::set<std::string> claimed_;
    std::unique_ptr<Timers> timers_;
};

/// Installs itself in every server:
///
///     static const ServerFeature horn([](Rooms& rooms) { rooms.Relay(QWorld::Honk, qwpb::ET_Honk); });
class ServerFeature {
public:
    using Install = void (*)(Rooms& rooms);
    explicit ServerFeature(Install install) { All().push_back(install); }
    static std::vector<Install>& All();
};
