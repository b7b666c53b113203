/*
 * Matches users in a hall and plays their games in rooms, for remote devices over RPC and for
 * users that the host program adds itself. A device's match stream puts it in the hall; when
 * enough wait, they move together into a new room, and later calls find that room by the account
 * in their headers. Hall, rooms and the lists of calls share one mutex, which RPC handlers and
 * public methods take on entry. Time passes only in Advance, which moves the rooms on and then
 * runs the delayed calls that have come due.
 */
#include "servers/zombie/ZombieServer.h"

#include <algorithm>
#include <deque>
#include <mutex>

#include "engine/rpc/Server.h"
#include "module/app/minigame/net/GameRecords.h"
#include "servers/troubles/Troubles.h"
#include "servers/zombie/ZombieRoom.h"

namespace MiniGame {

using engine::RpcHeaders;
using engine::RpcStatus;
using Game4CommonPb::ComResult;
using Game4CommonPb::EmptyArg;
using Player = ZombieRoom::Player;

namespace {

std::string Caller(const RpcHeaders& headers) {
    // Takes the first "account" header. Without one the name is empty, and the lookup of a room
    // then decides what the caller gets.
    auto account = std::ranges::find(headers, "account", &RpcHeaders::value_type::first);
    return account == headers.end() ? "" : account->second;
}

ComResult Success() {
    ComResult result;
    result.set_issuccess(true);
    return result;
}

}  // namespace

struct ZombieServer::State {
    struct Waiting {
        std::string user;
        /// None for who has no device.
        std::optional<ResponseStream<hallPb::MatchRoomResponse>> stream;
    };

    ZombieRules rules;
    // Not recursive: what runs under it must not call anything that takes it again, such as the
    // public methods or the `after` function below.
    std::mutex lock;
    std::vector<Waiting> hall;
    // Newest at the front, as RoomOf depends on that order.
    std::deque<ZombieRoom> rooms;
    // Only goes up, also when rooms are erased, so no two matches of one server share a room id.
    int roomsMade = 0;
    std::vector<std::string> heard;
    // Weak, so that the list doesn't keep a finished call alive. Begin sweeps out the expired
    // ones.
    std::vector<std::weak_ptr<engine::ServerCall>> calls;
    struct Late {
        double seconds;
        std::function<void()> call;
    };
    // What is left to wait for each call, counted down by Advance rather than by a real clock.
    std::vector<Late> late;
    Troubles troubles{
        {.caller = Caller,
         .after =
             [this](double seconds, std::function<void()> call) {
                 // Takes the lock itself, so whoever delays a call must not hold it. That is why
                 // Advance runs the due calls, which may delay others, after letting go.
                 std::lock_guard guard(lock);
                 late.push_back({seconds, std::move(call)});
             },
         .streams = {"MatchRoom", "StartListener", "Move", "GetRoleInfo", "GetGameResult",
                     "GetGameEvent", "GetPlayerInfo", "GetMapInfo", "HandleGameEvent"},
         .eventOf = [](const std::string& stream, const std::string&) { return stream; }}};
    ServiceServer services;
    // Declared last and so destroyed first, while what its handlers use still exists.
    std::unique_ptr<engine::RpcServer> server;

    void ServeHall();
    void ServeGame();
    void Begin(const std::shared_ptr<engine::ServerCall>& call,
               const engine::RpcServer::Begin& serve);

    // Wait, GiveUp, Leave and RoomOf take no lock: the caller holds it, and keeps it for as long
    // as it uses a room or player found this way.
    void Wait(Waiting waiting);
    void GiveUp(const std::string& user);
    void Leave(const std::string& user);
    /// In the latest room first.
    ZombieRoom* RoomOf(const std::string& user);

    template <typename Request, typename Response>
    using Answer =
        std::type_identity_t<std::function<Response(ZombieRoom&, Player&, const Request& request)>>;
    /// A call of those who play.
    template <typename Request, typename Response>
    void On(const ServiceCall<Request, Response>& call, Answer<Request, Response> answer);
    /// What players listen to. `take` hears what they write there.
    template <typename Request, typename Response>
    void On(
        const ServiceStream<Request, Response>& stream, ZombieRoom::Ear<Response> Player::* ear,
        std::type_identity_t<std::function<void(ZombieRoom&, Player&, const Request&)>> take = {});
};

// --- The hall ------------------------------------------------------------------------------------

void ZombieServer::State::Wait(Waiting waiting) {
    // Whoever comes again loses the earlier place in the hall and the seat in a running game, so a
    // user waits once at most and can't fill a match alone.
    GiveUp(waiting.user);
    Leave(waiting.user);
    hall.push_back(std::move(waiting));
    // With two players, "ann" from Join waits here; when "bob" comes with a device the hall is
    // full, and the partition below turns ann, bob into bob, ann. Both the user list and the
    // room's players follow that order.
    if (hall.size() < rules.players) return;

    // Whoever came first: the order of the users doesn't hang on the network.
    std::ranges::stable_partition(hall,
                                  [](const Waiting& each) { return each.stream.has_value(); });
    hallPb::MatchRoomResponse match;
    std::vector<Player> players;
    for (const Waiting& each : hall) {
        match.add_userlist(each.user);
        players.push_back({.user = each.user, .hasDevice = each.stream.has_value()});
    }
    match.set_host("127.0.0.1");
    match.set_port(server->Port());
    match.set_roomid("room" + std::to_string(++roomsMade));
    match.set_mapid(rules.mapId);
    match.set_kondriid(rules.kondriMapId);
    // Follows from the map id: an empty kondriMapId means false, any other text true.
    match.set_usebuild(!rules.kondriMapId.empty());
    rooms.emplace_front(rules, std::move(players));
    // Empties the hall before anybody is told, so the next to come starts a new match. Users
    // without a stream have a seat in the room but nobody to notify.
    for (const Waiting& each : std::exchange(hall, {})) {
        if (!each.stream) continue;
        each.stream->Send(match);
        each.stream->Finish();
    }
}

void ZombieServer::State::GiveUp(const std::string& user) {
    std::erase_if(hall, [&](const Waiting& waiting) {
        if (waiting.user != user) return false;
        // Ends the stream without a match on it, so the device doesn't go on listening for one.
        if (waiting.stream) waiting.stream->Finish();
        return true;
    });
}

void ZombieServer::State::ServeHall() {
    services.On(
        HallSrv::MatchRoom, [this](const ResponseStream<hallPb::MatchRoomResponse>& stream) {
            return RequestListener<hallPb::ComReqWithDdid>{
                [this, stream](const hallPb::ComReqWithDdid& request) {
                    std::lock_guard guard(lock);
                    Wait({request.ddid(), stream});
                },
                {},
                [this, stream] {
                    std::lock_guard guard(lock);
                    // Compares streams and not names: if the user has come again on a newer
                    // stream, the end of the old one leaves that place alone. Who has no stream
                    // equals none and stays too.
                    std::erase_if(hall,
                                  [&](const Waiting& waiting) { return waiting.stream == stream; });
                }};
        });
    services.On(HallSrv::ShutDown,
                [this](const hallPb::ComReqWithDdid& request, const RpcHeaders&) {
                    std::lock_guard guard(lock);
                    GiveUp(request.ddid());
                    // Who gives up as the match is made never hears where to say so.
                    Leave(request.ddid());
                    hallPb::ComResult result;
                    result.set_result(true);
                    return result;
                });
}

// --- The game ------------------------------------------------------------------------------------

ZombieRoom* ZombieServer::State::RoomOf(const std::string& user) {
    // A user may still be listed in an older room after leaving it, so those seats are passed over
    // and the search goes on.
    for (ZombieRoom& room : rooms) {
        Player* player = room.Find(user);
        if (player && !player->hasLeft) return &room;
    }
    return nullptr;
}

void ZombieServer::State::Leave(const std::string& user) {
    if (ZombieRoom* room = RoomOf(user)) room->Leave(*room->Find(user));
    // Erasing may move the other rooms within the deque, so pointers from an earlier RoomOf don't
    // hold after Leave.
    std::erase_if(rooms, [](const ZombieRoom& room) { return room.IsEmpty(); });
}

template <typename Request, typename Response>
void ZombieServer::State::On(const ServiceCall<Request, Response>& call,
                             Answer<Request, Response> answer) {
    services.On(call,
                [this, answer = std::move(answer)](
                    const Request& request, const RpcHeaders& headers) -> engine::Result<Response> {
                    // Held while `answer` runs, so the room and player it gets can't vanish under
                    // it, and it must not lock again.
                    std::lock_guard guard(lock);
                    std::string user = Caller(headers);
                    ZombieRoom* room = RoomOf(user);
                    // Refused before `answer` is reached, so the answers can count on a room and a
                    // player.
                    if (!room) return engine::Error{"in no game", RpcStatus::FailedPrecondition};
                    return answer(*room, *room->Find(user), request);
                });
}

template <typename Request, typename Response>
void ZombieServer::State::On(
    const ServiceStream<Request, Response>& stream, ZombieRoom::Ear<Response> Player::* ear,
    std::type_identity_t<std::function<void(ZombieRoom&, Player&, const Request&)>> take) {
    services.On(stream,
                [this, ear, take = std::move(take)](const ResponseStream<Response>& answer) {
                    std::lock_guard guard(lock);
                    std::string user = Caller(answer.Headers());
                    ZombieRoom* room = RoomOf(user);
                    if (!room) {
                        answer.Finish({RpcStatus::FailedPrecondition, "in no game", {}});
                        return RequestListener<Request>();
                    }
                    // A newer stream of the same kind takes the place of the older one; from then
                    // on the room talks to the newer.
                    room->Find(user)->*ear = answer;
                    // Looks room and player up anew for each event, since the user may have left
                    // or changed rooms since the stream opened. It holds the name, not a pointer
                    // that could dangle.
                    auto withPlayer = [this, user, ear, answer](auto use) {
                        std::lock_guard inside(lock);
                        ZombieRoom* its = RoomOf(user);
                        Player* player = its ? its->Find(user) : nullptr;
                        // Only the stream that is still the player's ear counts. What an outdated
                        // one writes is dropped, and its end doesn't reset the ear of its
                        // successor.
                        if (player && player->*ear == answer) use(*its, *player);
                    };
                    return RequestListener<Request>{
                        [withPlayer, take](const Request& request) {
                            withPlayer([&](ZombieRoom& its, Player& player) {
                                if (take) take(its, player, request);
                            });
                        },
                        {},
                        [withPlayer, ear] {
                            withPlayer([&](ZombieRoom&, Player& player) { (player.*ear).reset(); });
                        }};
                });
}

void ZombieServer::State::ServeGame() {
    using namespace MiniGame4Srv;
    On(GetConfig, [](ZombieRoom& room, Player& player, const EmptyArg&) {
        // Shows that the device got through after the match; the rules' `patience` is about those
        // that never ask.
        player.hasAsked = true;
        return room.Config();
    });
    On(HeartBeat, [](ZombieRoom& room, Player&, const auto&) { return room.Standing(); });
    On(GetItemEffect, [](ZombieRoom& room, Player& player, const Game4Pb::UseItemReq& request) {
        ComResult result;
        result.set_issuccess(room.UseItem(player, request.itemid()));
        return result;
    });
    On(Follow, [](ZombieRoom&, Player&, const auto&) { return Success(); });
    // Registered directly and not through On, which would refuse a caller in no game. Here saying
    // goodbye twice succeeds both times, as Leave does nothing without a room.
    for (const auto& farewell : {GameShutDown, QuitGame}) {
        services.On(farewell, [this](const EmptyArg&, const RpcHeaders& headers) {
            std::lock_guard guard(lock);
            Leave(Caller(headers));
            return Success();
        });
    }

    On(StartListener, &Player::start);
    On(GetRoleInfo, &Player::hitPoints);
    On(GetGameResult, &Player::result);
    On(GetGameEvent, &Player::events);
    // Needs its qualifier: within State the plain name would find ZombieServer::Move first.
    On(MiniGame4Srv::Move, &Player::moved,
       [](ZombieRoom& room, Player& player, const auto& request) {
           room.Move(player, request.movedata());
       });
    On(HandleGameEvent, &Player::emoji, [](ZombieRoom& room, Player& player, const auto& request) {
        // Copied because the request is const. The index is overwritten with the sender's own,
        // whatever the device wrote there.
        Game4CommonPb::GameEvent event = request;
        event.set_userindex(player.move.userIndex);
        room.Tell(&Player::emoji, event);
    });
    On(GetPlayerInfo, &Player::roles, [](ZombieRoom& room, Player& player, const auto& request) {
        Game4Pb::RoleInfo roles = room.Roles();
        // Answers only when the versions differ: a device that has 3 while the room is at 3 hears
        // nothing, one that has 2 gets the whole state. The ear is set here, because the request
        // came through it.
        if (roles.curversion() != request.curversion()) player.roles->Send(roles);
    });
    On(GetMapInfo, &Player::map, [](ZombieRoom& room, Player& player, const auto& request) {
        Game4CommonPb::MapInfo map = room.Map();
        if (map.curversion() != request.curversion()) player.map->Send(map);
    });
}

// --- Outside -------------------------------------------------------------------------------------

void ZombieServer::State::Begin(const std::shared_ptr<engine::ServerCall>& call,
                                const engine::RpcServer::Begin& serve) {
    // "/hall.Service/MatchRoom" becomes "MatchRoom". Without a slash, rfind gives npos, which plus
    // one wraps to 0 and keeps the whole name.
    std::string name = call->Method().substr(call->Method().rfind('/') + 1);
    {
        std::lock_guard guard(lock);
        heard.push_back(name);
        std::erase_if(calls, [](const auto& each) { return each.expired(); });
        calls.push_back(call);
    }
    // Outside the lock, because the handlers that this can reach take it themselves.
    serve(call);
}

ZombieServer::ZombieServer(ZombieRules rules, int port) : state_(std::make_unique<State>()) {
    // Rules and handlers come first and the server last, since calls can arrive as soon as it
    // exists.
    state_->rules = std::move(rules);
    state_->ServeHall();
    state_->ServeGame();
    auto begin = [this, serve = state_->troubles.Around(state_->services.Begin())](
                     const auto& call) { state_->Begin(call, serve); };
    state_->server = std::make_unique<engine::RpcServer>(begin, port);
}

// The server's begin function reaches the state through state_, so the server ends while that
// pointer still holds.
ZombieServer::~ZombieServer() { state_->server.reset(); }

std::string ZombieServer::Address() const { return state_->server->Address(); }

void ZombieServer::Join(const std::string& user) {
    std::lock_guard guard(state_->lock);
    // No stream marks a user without a device. This may complete the hall and so make the match at
    // once.
    state_->Wait({user, {}});
}

void ZombieServer::Move(const std::string& user, engine::Vector3 place) {
    std::lock_guard guard(state_->lock);
    // Without a game the move is dropped silently.
    if (ZombieRoom* room = state_->RoomOf(user)) room->Walk(*room->Find(user), place);
}

engine::Vector3 ZombieServer::Position(const std::string& user) const {
    std::lock_guard guard(state_->lock);
    ZombieRoom* room = state_->RoomOf(user);
    return room ? room->Find(user)->move.pos : engine::Vector3();
}

std::vector<std::vector<ZombieServer::Standing>> ZombieServer::Playing() const {
    std::lock_guard guard(state_->lock);
    std::vector<std::vector<Standing>> games;
    for (const ZombieRoom& room : state_->rooms) {
        if (room.HasEnded()) continue;
        auto& standing = games.emplace_back();
        for (const Player& player : room.players())
            standing.push_back({player.user, player.move.pos, player.isZombie});
    }
    return games;
}

void ZombieServer::Advance(double seconds) {
    std::vector<std::function<void()>> due;
    {
        std::lock_guard guard(state_->lock);
        // Drops a room that becomes empty in this step, but keeps one that was empty before it.
        // Leave makes no such difference and erases every empty room.
        std::erase_if(state_->rooms, [seconds](ZombieRoom& room) {
            const bool wasEmpty = room.IsEmpty();
            room.Advance(seconds);
            return !wasEmpty && room.IsEmpty();
        });
        std::erase_if(state_->late, [&](State::Late& each) {
            // A call delayed by 1 second, with steps of 0.4, goes to 0.6, 0.2 and -0.2 and is due
            // in the third. Exactly 0 is due as well. Calls due in one step run in the order they
            // were added, not by their remaining time.
            each.seconds -= seconds;
            if (each.seconds > 0) return false;
            due.push_back(std::move(each.call));
            return true;
        });
    }
    for (const auto& call : due) call();
}

void ZombieServer::Say(const GameStart& start) {
    std::lock_guard guard(state_->lock);
    for (ZombieRoom& room : state_->rooms) room.Say(start);
}
void ZombieServer::Say(const MapInfo& map) {
    std::lock_guard guard(state_->lock);
    for (ZombieRoom& room : state_->rooms) room.Say(map);
}
void ZombieServer::Say(const std::vector<RoleState>& roles) {
    std::lock_guard guard(state_->lock);
    for (ZombieRoom& room : state_->rooms) room.Say(roles);
}
void ZombieServer::Say(const GameEvent& event) {
    std::lock_guard guard(state_->lock);
    // Emojis have a stream of their own; other events go to the one for game events.
    auto ear = event.type == GameEvent::Emoji ? &Player::emoji : &Player::events;
    for (ZombieRoom& room : state_->rooms) room.Tell(ear, Write(event));
}

void ZombieServer::Cut(const std::string& user) {
    std::lock_guard guard(state_->lock);
    std::erase_if(state_->calls, [&user](const auto& each) {
        auto call = each.lock();
        // An empty name means everybody. A call that is already gone isn't meant, and its entry
        // stays until Begin sweeps it out.
        bool isMeant = call && (user.empty() || Caller(call->Headers()) == user);
        if (isMeant) call->Finish({RpcStatus::Unavailable, "cut", {}});
        return isMeant;
    });
}

bool ZombieServer::Obey(std::string_view order) {
    constexpr std::string_view cut = "cut ";
    // "cut ann" cuts ann, and "cut " with nothing behind the space cuts everybody. "cut" without
    // the space is no cut and goes to the troubles like any other order.
    if (!order.starts_with(cut)) return state_->troubles.Obey(order);
    Cut(std::string(order.substr(cut.size())));
    return true;
}

std::vector<std::string> ZombieServer::Heard() {
    std::lock_guard guard(state_->lock);
    // Hands over the names and leaves an empty list, so each name is reported once.
    return std::exchange(state_->heard, {});
}

}  // namespace MiniGame
