/*
 * Takes a player from the hall, where a match is made, to the game server that the match reply
 * names, and turns what both send into events. The session's state lives in one `Servers` object,
 * which Term replaces. The order is MatchPlayer, a match reply, GetGameInfo, which connects to the
 * game, and StartNetStreamListen, which opens its streams; moves, emoji and heartbeats follow.
 * Messages pass through the `Read` and `Write` functions, with the size of the match's user list
 * as the limit for user indices.
 */
#include "module/app/minigame/net/Game4NetMgr.h"

#include <algorithm>
#include <string_view>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/minigame/net/GameRecords.h"
#include "module/app/minigame/net/GameServices.h"
#include "module/app/minigame/net/Settings.h"
#include "module/app/world-protocol/ServiceClient.h"

ENGINE_COMPONENT(MiniGame::Game4NetMgr, "MiniGame.Game4NetMgr")

namespace MiniGame {

using engine::Answer;
using engine::RpcStatus;
using Game4CommonPb::EmptyArg;

namespace {

/// Seconds that a call may take, and that a farewell holds its connection.
constexpr double patience = 10;
constexpr double farewellPatience = 5;
// Sent by the first heartbeats, until a reply has brought a real version.
constexpr int noVersion = -9999;

// Without settings the connection is plain. The setting is read for each channel, so hall and game
// server follow the same one.
std::shared_ptr<engine::Channel> Connect(const std::string& address) {
    const Settings* settings = Settings::instance();
    auto safety = settings && settings->isEncrypted ? engine::Channel::Safety::Encrypted
                                                    : engine::Channel::Safety::Plain;
    return std::make_shared<engine::Channel>(address, engine::Channel::Options(), safety);
}

/// Positions, emoji, players' things and the map.
constexpr std::string_view sideStreams[] = {
    MiniGame4Srv::Move.path, MiniGame4Srv::HandleGameEvent.path, MiniGame4Srv::GetPlayerInfo.path,
    MiniGame4Srv::GetMapInfo.path};

EmptyArg Caller() {
    EmptyArg caller;
    caller.set_userid(Settings::UserCode());
    return caller;
}

Game4CommonPb::ComReqArg Version(int version) {
    Game4CommonPb::ComReqArg request;
    request.set_curversion(version);
    return request;
}

/// Nobody waits for its answer, but the connection lives until then.
template <typename Request, typename Response>
void SayFarewell(const std::shared_ptr<engine::Channel>& channel,
                 const ServiceCall<Request, Response>& call, const Request& request,
                 const engine::RpcHeaders& headers) {
    // Term drops the other references right after such a call. The copy of the pointer in the
    // empty callback is what keeps the channel open until the answer or the time limit comes.
    ServiceClient(*channel)
        .Call(call, request, headers, farewellPatience)
        .Then(engine::Always(), [channel](const auto&) {});
}

}  // namespace

// What is known of one session. MatchPlayer empties only the room, while `game`, isLoading and
// isOver keep their values, so a new match after a game needs Term first.
struct Game4NetMgr::Servers {
    explicit Servers(Game4NetMgr& manager) : owner(manager) {}

    Game4NetMgr& owner;
    std::shared_ptr<engine::Channel> hall;
    std::shared_ptr<engine::Channel> game;
    // Host and port from the latest match reply; empty before the first one.
    std::string gameAddress;
    /// Made once: all calls of a game name the same user.
    engine::RpcHeaders headers;
    MatchRoom room;
    // Set by GetGameInfo; from then on match replies are ignored.
    bool isLoading = false;
    // Set by OnGameOver or by a result that can't be read. It stops sending, and Term then no
    // longer ends the game at its server.
    bool isOver = false;

    RequestStream<hallPb::ComReqWithDdid> match;
    RequestStream<Game4CommonPb::PlayerMoveInfo> moves;
    RequestStream<Game4CommonPb::GameEvent> emoji;
    RequestStream<Game4CommonPb::ComReqArg> roles;
    RequestStream<Game4CommonPb::ComReqArg> map;
    int rolesVersion = noVersion;
    int mapVersion = noVersion;

    const engine::RpcHeaders& Headers();
    hallPb::ComReqWithDdid User(bool again) const;
    void TakeMatch(const hallPb::MatchRoomResponse& reply);
    void Listen();
    /// Where the hall has said. It comes from our settings and has the user's token itself.
    void EnterGame() {
        // A second call keeps the channel, so GetGameInfo and Term can both ask for it without
        // knowing whether the other did.
        if (!game) game = Connect(gameAddress);
    }
    bool Plays() const { return game && !isOver; }
    size_t Users() const { return room.userList.size(); }

    /// What `take` is given it hears on the main thread, while the game is there. A stream that breaks fails it, unless
    /// the game can go on without.
    template <typename Request, typename Response>
    RequestStream<Request> Open(engine::Channel& channel,
                                const ServiceStream<Request, Response>& stream,
                                std::type_identity_t<std::function<void(const Response&)>> take);
    /// The same for streams of answers to one request.
    template <typename Request, typename Response>
    void Ask(const ServiceStream<Request, Response>& stream, const Request& request,
             std::type_identity_t<std::function<void(const Response&)>> take) {
        // The writing side is closed after the one request, while answers can go on arriving. The
        // handle isn't kept, since nothing more is written.
        auto opened = Open(*game, stream, std::move(take));
        opened.Write(request);
        opened.CloseWrites();
    }
    /// An error without a game.
    template <typename Request, typename Response, typename Record>
    Answer<Record> Call(
        const ServiceCall<Request, Response>& call, const Request& request,
        std::type_identity_t<std::function<engine::Result<Record>(const Response&)>> read) {
        // The caller gets an answer that is already there, so it needs no separate test for a
        // missing game.
        if (!game) return engine::Result<Record>(engine::Error{"there is no game"});
        engine::Promise<Record> promise;
        ServiceClient(*game)
            .Call(call, request, Headers(), patience)
            .Then(owner, [promise, read = std::move(read)](const engine::Result<Response>& answer) {
                // A failed call skips `read` and keeps its own error. `read` may still make an
                // error of an answer that came, as in Follow.
                promise.Give(answer ? read(*answer) : engine::Result<Record>(answer.Error()));
            });
        return promise.Answer();
    }
};

const engine::RpcHeaders& Game4NetMgr::Servers::Headers() {
    // The values are taken at the first call and kept as long as this object, so a token that
    // changes later is sent only after Term has made a new one.
    if (headers.empty()) {
        headers = {{"token", QuveloRuntimeSettings::AuthToken()},
                   {"duid", QuveloService::DUID()},
                   {"account", Settings::UserCode()},
                   {"version", QuveloService::Version()},
                   {"platform", QuveloService::Platform()},
                   {"code", QuveloUserInfo::Instance().userId}};
    }
    return headers;
}

template <typename Request, typename Response>
RequestStream<Request> Game4NetMgr::Servers::Open(
    engine::Channel& channel, const ServiceStream<Request, Response>& stream,
    std::type_identity_t<std::function<void(const Response&)>> take) {
    // A message can be posted and the manager destroyed before it runs. The reference is therefore
    // tested on the main thread, right before `take`, and not only when the message arrives.
    engine::Ref<Game4NetMgr> manager(&owner);
    ResponseListener<Response> listener;
    listener.received = [manager, take = std::move(take)](Response message) {
        // The posted function owns the message, which has to outlast the listener's call.
        engine::Post([manager, take, message = std::move(message)] {
            if (manager) take(message);
        });
    };
    listener.ended = [manager, this, path = std::string(stream.path)](const RpcStatus& status) {
        if (!manager || status.Success()) return;
        // The hall may end the match as it likes once there is a game.
        bool matters = path == HallSrv::MatchRoom.path ? room.userList.empty()
                                                       : std::ranges::count(sideStreams, path) == 0;
        // With the rule above, a break of the hall's stream is told only while no users are known.
        // A refused HandleGameEvent is passed over, as it is one of the sideStreams, but a broken
        // StartListener raises onFailed.
        if (matters) owner.onFailed.Raise(path + ": " + status.detail);
    };
    return ServiceClient(channel).Open(stream, std::move(listener), Headers());
}

// --- The hall ------------------------------------------------------------------------------------

Game4NetMgr::Game4NetMgr() : servers_(std::make_unique<Servers>(*this)) {}
Game4NetMgr::~Game4NetMgr() = default;

hallPb::ComReqWithDdid Game4NetMgr::Servers::User(bool again) const {
    hallPb::ComReqWithDdid request;
    request.set_ddid(Settings::UserCode());
    request.set_again(again);
    return request;
}

void Game4NetMgr::MatchPlayer(bool again) {
    const Settings* settings = Settings::instance();
    std::string hall = settings ? settings->HallAddress() : "";
    // Told through the event, before any state is touched, so an earlier room stays as it was.
    if (hall.empty()) return onFailed.Raise("there is no hall");
    // An empty user list means that the match is still looked for. CancelMatch, Term and the
    // handler of broken streams all decide by it, so it must be empty before the stream opens.
    servers_->room = {};
    servers_->hall = Connect(hall);
    servers_->match = servers_->Open(
        *servers_->hall, HallSrv::MatchRoom,
        [this](const hallPb::MatchRoomResponse& reply) { servers_->TakeMatch(reply); });
    servers_->match.Write(servers_->User(again));
    servers_->match.CloseWrites();
}

// The hall may reply more than once, and each reply replaces users and address. Once the game is
// loading they must stay, because user indices are positions in this list.
void Game4NetMgr::Servers::TakeMatch(const hallPb::MatchRoomResponse& reply) {
    if (isLoading) return;
    room.userList.assign(reply.userlist().begin(), reply.userlist().end());
    room.roomId = reply.roomid();
    room.mapId = reply.mapid();
    // A later reply without one keeps it.
    if (reply.usebuild()) room.kondriMapId = reply.kondriid();
    gameAddress = reply.host() + ":" + std::to_string(reply.port());
    // Handlers get a copy, so one that starts another match or calls Term doesn't change the room
    // it is reading.
    owner.onMatch.Raise(MatchRoom(room));
}

void Game4NetMgr::CancelMatch() {
    // Taking the channel out makes a second call do nothing: a cancel followed by Term sends one
    // ShutDown.
    auto hall = std::exchange(servers_->hall, nullptr);
    // With users the match has been made. The hall is just let go of then, and leaving is a matter
    // for the game server.
    if (!hall || !servers_->room.userList.empty()) return;
    SayFarewell(hall, HallSrv::ShutDown, servers_->User(false), servers_->Headers());
    servers_->match.Cancel();
}

// --- The game ------------------------------------------------------------------------------------

Answer<GameConfig> Game4NetMgr::GetGameInfo() {
    Servers& servers = *servers_;
    servers.isLoading = true;
    // Needs a match reply before it, as the address comes from there.
    servers.EnterGame();
    return servers.Call<EmptyArg, Game4Pb::GameConfig, GameConfig>(
        MiniGame4Srv::GetConfig, Caller(),
        [](const Game4Pb::GameConfig& config) { return Read(config); });
}

void Game4NetMgr::StartNetStreamListen() {
    // Does nothing before GetGameInfo, which makes the channel.
    if (servers_->game) servers_->Listen();
}

// Four streams are kept because they are written to later: moves by SendMoveData, emoji by
// SendEmoji, roles and map by HeartBeat. The other four take a single request each and then only
// bring answers.
void Game4NetMgr::Servers::Listen() {
    moves = Open(*game, MiniGame4Srv::Move, [this](const Game4CommonPb::SyncMoveInfo& message) {
        owner.onMoves.Raise(Read(message, Users()));
    });
    emoji = Open(*game, MiniGame4Srv::HandleGameEvent, [this](const auto& message) {
        auto event = Read(message, Users());
        // Emoji are taken from this stream alone and all other events from GetGameEvent, so an
        // event that came on both would be raised once.
        if (event && event->type == GameEvent::Emoji) owner.onGameEvent.Raise(*event);
    });
    roles = Open(*game, MiniGame4Srv::GetPlayerInfo, [this](const Game4Pb::RoleInfo& message) {
        // Kept even if the message is then dropped, so the next heartbeat names this version all
        // the same.
        rolesVersion = message.curversion();
        if (auto states = Read(message, Users())) owner.onPlayerInfo.Raise(*states);
    });
    map = Open(*game, MiniGame4Srv::GetMapInfo, [this](const Game4CommonPb::MapInfo& message) {
        mapVersion = message.curversion();
        owner.onMapInfo.Raise(Read(message));
    });

    Game4Pb::GetReady ready;
    ready.set_roomid(room.roomId);
    ready.set_ddid(Settings::UserCode());
    Ask(MiniGame4Srv::StartListener, ready, [this](const Game4Pb::GameStart& message) {
        if (auto start = Read(message, Users())) owner.onGameStart.Raise(*start);
    });
    Ask(MiniGame4Srv::GetRoleInfo, Caller(), [this](const Game4Pb::RoleHpInfo& message) {
        owner.onHitPoints.Raise(Read(message, Users()));
    });
    Ask(MiniGame4Srv::GetGameResult, Caller(), [this](const Game4Pb::GameOverResponse& message) {
        // Nothing is read unless there is one result for each user: three results in a match of
        // two end as a failure.
        auto results = Read(message, Users());
        if (results) return owner.onResult.Raise(*results);
        // The server has ended the game all the same.
        isOver = true;
        // isOver is already set here, so a handler that calls Term doesn't send GameShutDown for a
        // game that has ended.
        owner.onFailed.Raise("the result isn't one for each player");
    });
    Ask(MiniGame4Srv::GetGameEvent, Caller(), [this](const Game4CommonPb::GameEvent& message) {
        auto event = Read(message, Users());
        if (event && event->type != GameEvent::Emoji) owner.onGameEvent.Raise(*event);
    });
}

// False means that the move wasn't taken: there is no game, it is over, or the stream no longer
// accepts writes.
bool Game4NetMgr::SendMoveData(const MoveInfo& move) {
    if (!servers_->Plays()) return false;
    Game4CommonPb::PlayerMoveInfo message;
    *message.mutable_movedata() = Write(move);
    return servers_->moves.WriteFleeting(message);
}

void Game4NetMgr::SendEmoji(int index) {
    if (!servers_->Plays()) return;
    const auto& users = servers_->room.userList;
    // A user's index is the position in the match's list: with "ann" before "me", the user "me"
    // sends 1. The list has to contain our own user.
    auto me = std::ranges::find(users, Settings::UserCode());
    servers_->emoji.Write(Write(GameEvent{GameEvent::Emoji, int(me - users.begin()), index}));
}

void Game4NetMgr::HeartBeat(const MoveInfo& standing) {
    if (!servers_->Plays()) return;
    Game4CommonPb::PlayerMoveInfo message;
    *message.mutable_movedata() = Write(standing);
    message.set_senttime(int64_t(engine::Time::Now()));
    ServiceClient(*servers_->game)
        .Call(MiniGame4Srv::HeartBeat, message, servers_->Headers(), patience)
        .Then(*this, [this](const engine::Result<Game4Pb::RoleInfo>& answer) {
            // A heartbeat without an answer raises nothing; the next one simply tries again.
            if (!answer) return;
            size_t users = servers_->Users();
            // This list names users by its order, unlike the one of the Move stream, hence the
            // other reader.
            if (answer->has_positions()) onHeartBeat.Raise(ReadInOrder(answer->positions(), users));
            if (answer->has_hpinfo()) onHitPoints.Raise(Read(answer->hpinfo(), users));
        });
    // Both streams are told the last version that arrived here.
    servers_->roles.Write(Version(servers_->rolesVersion));
    servers_->map.Write(Version(servers_->mapVersion));
}

Answer<> Game4NetMgr::UseItemEffect(const std::string& uuid) {
    // Refused after the end too, while Follow needs only the channel and so still works once the
    // game is over.
    if (!servers_->Plays()) return engine::Result<>(engine::Error{"the game is over"});
    Game4Pb::UseItemReq request;
    request.set_ddid(Settings::UserCode());
    request.set_itemid(uuid);
    // The item is used up whatever the answer says.
    return servers_->Call<Game4Pb::UseItemReq, Game4CommonPb::ComResult, engine::Nothing>(
        MiniGame4Srv::GetItemEffect, request, [](const auto&) { return engine::Nothing(); });
}

Answer<> Game4NetMgr::Follow(const std::string& userCode) {
    Game4Pb::FollowReq request;
    request.set_followuserid(userCode);
    return servers_->Call<Game4Pb::FollowReq, Game4CommonPb::ComResult, engine::Nothing>(
        MiniGame4Srv::Follow, request, [](const Game4CommonPb::ComResult& result) {
            // The call may succeed and the server still say no. Both kinds of failure reach the
            // caller as an error, with different texts.
            if (result.issuccess()) return engine::Result<>(engine::Nothing());
            return engine::Result<>(engine::Error{"refused"});
        });
}

// --- The end -------------------------------------------------------------------------------------

void Game4NetMgr::OnGameOver() { servers_->isOver = true; }

void Game4NetMgr::QuitGame() {
    // isOver stays as it is, so Term still sends GameShutDown after this unless OnGameOver came.
    if (!servers_->game) return;
    SayFarewell(servers_->game, MiniGame4Srv::QuitGame, Caller(), servers_->Headers());
}

void Game4NetMgr::Term() {
    // Gives up a match without users and leaves one with users alone, so that just one of the two
    // farewells can follow from here.
    CancelMatch();
    Servers& servers = *servers_;
    if (!servers.room.userList.empty() && !servers.isOver) {
        // If the match was made but GetGameInfo never called, the channel is opened just for this
        // farewell.
        servers.EnterGame();
        SayFarewell(servers.game, MiniGame4Srv::GameShutDown, Caller(), servers.Headers());
    }
    // Comes last, as the farewells need the old channels, user list and headers. Their callbacks
    // hold the channels beyond this line.
    servers_ = std::make_unique<Servers>(*this);
}

}  // namespace MiniGame
