/*
 * A room server in one process, with its state in memory. A client gets a token for its account,
 * opens the Enter stream with it and asks for a room on that stream; from then on the stream
 * brings it the room's events. Other calls find their account by the token, turn the request into
 * an event and relay it to the members of the sender's room. One mutex guards tokens, members and
 * rooms: Caller takes it by itself, while the functions that change or relay expect it to be held.
 */
#include "module/app/world-protocol/RoomServer.h"

#include "module/app/world-protocol/RoomEvents.h"

using engine::RpcHeaders;
using engine::RpcStatus;
using qwcommonpb::RoomInfo;
using qwpb::DivisionEvent;
using RoomEvents::Event;

namespace {

constexpr auto fullRoom = "10062";

// One account's open Enter stream. It is there from the accepted call until Leave, or until Join
// finds the room full, so it may exist without a room for a while.
struct Member {
    ResponseStream<DivisionEvent> stream;
    /// Empty until the entry request has come.
    std::string room;
    // Watchers are counted and listed apart from players and take no player's place.
    bool watches = false;
    /// For the party game.
    bool ready = false;
    // Filled from the entry request and shown to those who come later.
    qwpb::RoomPlayer player;
};

// A packet for named accounts reaches just those; any other reaches everybody it doesn't exclude.
// Relay has already narrowed the choice to the speaker's room.
bool Reaches(const qwpb::ReqVoice& packet, const std::string& account) {
    if (packet.tt() == qwpb::TT_To) return std::ranges::count(packet.to(), account) > 0;
    return std::ranges::count(packet.except(), account) == 0;
}

}  // namespace

struct RoomServer::State {
    /// Guards all but the services.
    std::mutex lock;
    // Account by token. An account may hold several tokens, each of which stays valid.
    std::map<std::string, std::string> accounts;
    // By account, so that each has one stream at most.
    std::map<std::string, Member> members;
    std::map<std::string, RoomInfo> rooms;
    std::string address;
    // While not empty, new entries are ended with this code.
    std::string refusal;
    ServiceServer services;
    std::unique_ptr<engine::RpcServer> server;

    void Serve();
    // The identity type keeps `fill` out of deduction: Request comes from the call alone, and a
    // lambda with auto parameters, or nullptr, can then convert to the function pointer.
    template <typename Request, typename Response>
    void Relay(const ServiceCall<Request, Response>& call, qwpb::EventType kind,
               void (*fill)(const std::type_identity_t<Request>&, DivisionEvent&));

    /// The caller's account, or "" without a token of ours.
    std::string Caller(const RpcHeaders& headers);
    /// To the sender's room, or only to those of it that `hears` accepts.
    void Relay(const DivisionEvent& event,
               const std::function<bool(const std::string& account)>& hears = {});
    // The room of that id, made on first use.
    RoomInfo& Room(const std::string& id);
    RoomInfo& Room(const qwcommonpb::RoomOption& option, const std::string& owner);
    void Join(const std::string& account, const qwpb::ReqEnter& request);
    void Leave(const std::string& account, qwcommonpb::BanishReason reason);
    void BeReady(const std::string& account);
};

std::string RoomServer::State::Caller(const RpcHeaders& headers) {
    // Locks by itself, so a handler must call it before it takes the lock: the mutex is not
    // recursive and would block for good.
    std::lock_guard guard(lock);
    for (const auto& [name, value] : headers) {
        if (name == "token" && accounts.contains(value)) return accounts[value];
    }
    return "";
}

// --- Under the lock ------------------------------------------------------------------------------

void RoomServer::State::Relay(const DivisionEvent& event,
                              const std::function<bool(const std::string& account)>& hears) {
    auto sender = members.find(event.sender());
    // An event from an unknown sender, or from one who has not entered a room yet, is dropped.
    // Handlers rely on this: an empty account from Caller matches no member.
    if (sender == members.end() || sender->second.room.empty()) return;
    for (auto& [account, member] : members) {
        if (member.room == sender->second.room && (!hears || hears(account)))
            member.stream.Send(event);
    }
}

RoomInfo& RoomServer::State::Room(const std::string& id) {
    RoomInfo& room = rooms[id];
    // The index above makes an empty record if there is none, and the empty id marks it as new.
    // Such a room has no limit of users until somebody sets one.
    if (!room.id().empty()) return room;
    room.set_id(id);
    room.set_address(address);
    room.set_createdt(Event({}).ts());
    return room;
}

/// A public room like the wished one that has a place, or a new one.
RoomInfo& RoomServer::State::Room(const qwcommonpb::RoomOption& option, const std::string& owner) {
    // A secret room is never shared by chance: the wish for one skips the search and always makes
    // a new room.
    bool secret = option.access() == qwcommonpb::RA_Invite;
    for (auto& [id, room] : rooms) {
        // Only the map decides whether a room is like the wished one; title and tags are not
        // compared. Rooms made by id alone have a limit of 0 and are not picked, as no count is
        // below it.
        if (!secret && room.type() != qwcommonpb::Secret && room.mapcode() == option.mapcode() &&
            room.usercnt() < room.maxusercount()) {
            return room;
        }
    }
    RoomInfo& room = Room("room" + std::to_string(rooms.size() + 1));
    room.set_type(secret ? qwcommonpb::Secret : qwcommonpb::Normal);
    room.set_title(option.title());
    *room.mutable_tags() = option.tags();
    room.set_mapcode(option.mapcode());
    room.set_maptype(option.maptype());
    room.set_mapid(option.mapid());
    room.set_maxusercount(option.maxusercount());
    room.set_enablespectator(option.enablespectator());
    room.set_owner(owner);
    return room;
}

void RoomServer::State::Join(const std::string& account, const qwpb::ReqEnter& request) {
    // Throws if the account is no member, so callers look it up first.
    Member& member = members.at(account);
    member.player.set_accountid(account);
    RoomInfo* room = nullptr;
    auto known = [&](const auto& entry) {
        RoomEvents::Describe(entry, member.player);
        member.watches = entry.playtype() == qwcommonpb::RoomPlayType_Enum_Spectator;
        // The pointer stays good while rooms are added, as a map doesn't move its entries.
        room = &Room(entry.divisionid());
    };
    if (request.has_enter()) known(request.enter());
    if (request.has_enterinvited()) known(request.enterinvited());
    if (request.has_enterrandom()) {
        RoomEvents::Describe(request.enterrandom(), member.player);
        room = &Room(request.enterrandom().option(), account);
    }
    // A request without any entry part changes no room; the member may still send a proper one.
    if (!room) return;
    // A limit of 0 means none, and watchers get in even when all places are taken.
    if (!member.watches && room->maxusercount() > 0 && room->usercnt() >= room->maxusercount()) {
        // The stream is ended before the erase, which destroys the member and with it the
        // reference used here.
        member.stream.Finish({RpcStatus::Unknown, fullRoom, {}});
        members.erase(account);
        return;
    }

    // The flag counts as 0 or 1: a player raises the first number and a watcher the second. Leave
    // takes away the same. This comes before the room is copied below, so the newcomer reads a
    // count that includes them.
    room->set_usercnt(room->usercnt() + !member.watches);
    room->set_spectatorcount(room->spectatorcount() + member.watches);
    DivisionEvent info = Event(qwpb::ET_RoomInfo);
    *info.mutable_room() = *room;
    DivisionEvent players = Event(qwpb::ET_Players);
    auto& list = *players.mutable_roomplayerlist();
    // The newcomer's own room is still empty here, so the list holds only those who were there
    // before.
    for (const auto& [other, present] : members) {
        if (present.room != room->id()) continue;
        *(present.watches ? list.add_spectators() : list.add_players()) = present.player;
    }
    DivisionEvent mine = Event(qwpb::ET_Mine);
    mine.mutable_myinfo()->set_voiceid(static_cast<uint32_t>(members.size()));
    for (const DivisionEvent& event : {info, players, mine}) member.stream.Send(event);

    // Set after the list is made but before the arrival is relayed, since Relay looks up the
    // sender's room. The newcomer is in that room by then and gets the arrival too.
    member.room = room->id();
    DivisionEvent arrival =
        Event(member.watches ? qwpb::ET_EnterSpectator : qwpb::ET_Enter, account);
    RoomEvents::Describe(member.player, *(member.watches ? arrival.mutable_newspectator()
                                                         : arrival.mutable_newplayer()));
    Relay(arrival);
}

void RoomServer::State::Leave(const std::string& account, qwcommonpb::BanishReason reason) {
    auto leaving = members.find(account);
    // Leaving twice, or without having come, does nothing, so callers need no check.
    if (leaving == members.end()) return;
    DivisionEvent event = Event(qwpb::ET_Exit, account);
    event.set_banishreason(reason);
    // The others hear of an exit; the one who leaves gets the same event as a kind of its own and
    // then the end of the stream.
    Relay(event, [&](const std::string& other) { return other != account; });
    event.set_eventtype(qwpb::ET_Self_Exit);
    const Member& member = leaving->second;
    member.stream.Send(event);
    member.stream.Finish();
    // A member who never got into a room was not counted.
    if (!member.room.empty()) {
        RoomInfo& room = rooms.at(member.room);
        room.set_usercnt(room.usercnt() - !member.watches);
        room.set_spectatorcount(room.spectatorcount() - member.watches);
    }
    // Last, because the stream, room and flag used above belong to this entry.
    members.erase(leaving);
}

/// The party begins once all are ready.
void RoomServer::State::BeReady(const std::string& account) {
    auto member = members.find(account);
    if (member == members.end()) return;
    member->second.ready = true;
    for (const auto& [name, other] : members) {
        // One who isn't ready is enough to wait; the last one to report gets past this loop.
        if (other.room == member->second.room && !other.ready) return;
    }
    // Cleared so that the next party waits for everybody again.
    for (auto& [name, other] : members) {
        if (other.room == member->second.room) other.ready = false;
    }
    Relay(Event(qwpb::ET_PartyGameStartCountdown, account));
    Relay(Event(qwpb::ET_StartPartyGame, account));
}

// --- Calls ---------------------------------------------------------------------------------------

/// A call that the whole room hears of, its caller too.
template <typename Request, typename Response>
void RoomServer::State::Relay(const ServiceCall<Request, Response>& call, qwpb::EventType kind,
                              void (*fill)(const std::type_identity_t<Request>&, DivisionEvent&)) {
    services.On(call, [this, kind, fill](const Request& request, const RpcHeaders& headers) {
        // Before the lock is taken below, as Caller takes it too.
        std::string account = Caller(headers);
        if (account.empty()) {
            return engine::Result<Response>(engine::Error{"no token", RpcStatus::Unauthenticated});
        }
        DivisionEvent event = Event(kind, account);
        // Runs after sender and time are set, so a fill may read both from the event. Null is for
        // events that say enough by their kind and sender.
        if (fill) fill(request, event);
        std::lock_guard guard(lock);
        Relay(event);
        // The answer is a success even if the caller is in no room and nobody heard.
        return engine::Result<Response>(Response());
    });
}

void RoomServer::State::Serve() {
    services.On(QCommon::ServerToken,
                [this](const qwpb::ReqServerToken& request, const RpcHeaders&) {
                    qwpb::ResServerToken response;
                    std::lock_guard guard(lock);
                    // Tokens are numbered by how many were given: the first is "token1". None is
                    // ever removed, so the number doesn't come twice.
                    response.set_servertoken("token" + std::to_string(accounts.size() + 1));
                    accounts[response.servertoken()] = request.accountid();
                    return response;
                });
    services.On(QCommon::Enter, [this](const ResponseStream<DivisionEvent>& stream) {
        std::string account = Caller(stream.Headers());
        if (account.empty()) {
            stream.Finish({RpcStatus::Unauthenticated, "no token", {}});
            // The stream is already ended, so an empty listener will do.
            return RequestListener<qwpb::ReqEnter>();
        }
        std::lock_guard guard(lock);
        if (!refusal.empty()) {
            stream.Finish({RpcStatus::Unknown, refusal, {}});
            return RequestListener<qwpb::ReqEnter>();
        }
        // A second entry of the same account puts out the first. This must come before the
        // emplace, which would leave an existing entry, with its old stream, as it is.
        Leave(account, qwcommonpb::BR_Duplicated);
        members.emplace(account, Member{.stream = stream});
        DivisionEvent entered = Event(qwpb::ET_Entered, account);
        // Only makes the part present; it has no contents to fill.
        entered.mutable_entered();
        stream.Send(entered);
        return RequestListener<qwpb::ReqEnter>{
            [this, account, stream](const qwpb::ReqEnter& request) {
                std::lock_guard guard(lock);
                // Pings are answered whether or not a room has been entered.
                if (request.rt() == qwpb::RT_Ping) return stream.Send(Event(qwpb::ET_HeartBeat));
                auto member = members.find(account);
                // Only the first entry counts: once the member has a room, further ones are
                // ignored.
                if (member != members.end() && member->second.room.empty()) Join(account, request);
            },
            {},
            [this, account, stream] {
                std::lock_guard guard(lock);
                auto member = members.find(account);
                // The account may have entered again on a newer stream. The comparison keeps the
                // end of the old one from throwing out the new member.
                if (member != members.end() && member->second.stream == stream) {
                    Leave(account, qwcommonpb::BR_PingTimeout);
                }
            }};
    });
    services.On(QCommon::Exit, [this](const qwpb::ReqExit&, const RpcHeaders& headers) {
        std::string account = Caller(headers);
        // Without a known token the account is empty and Leave finds nobody; the caller gets the
        // same answer.
        std::lock_guard guard(lock);
        Leave(account, qwcommonpb::BR_SelfExit);
        return qwpb::ResExit();
    });
    services.On(QCommon::Move, [this](const ResponseStream<qwpb::ResMove>& stream) {
        // The token is looked up once, when the stream opens, and not for each move.
        auto moved = [this, account = Caller(stream.Headers())](const qwpb::ReqMove& request) {
            std::lock_guard guard(lock);
            // Movers don't get their own moves back.
            Relay(RoomEvents::Moved(account, request),
                  [&](const std::string& other) { return other != account; });
        };
        return RequestListener<qwpb::ReqMove>{moved, [stream] { RoomEvents::Close(stream); }, {}};
    });
    services.On(QCommon::Voice, [this](const ResponseStream<qwpb::ResVoice>& stream) {
        auto spoken = [this, account = Caller(stream.Headers())](const qwpb::ReqVoice& packet) {
            DivisionEvent event = Event(qwpb::ET_Voice, account);
            // Only the sound is passed on; the targets serve to choose the listeners.
            event.set_voice(packet.voice());
            std::lock_guard guard(lock);
            Relay(event, [&](const std::string& other) { return Reaches(packet, other); });
        };
        return RequestListener<qwpb::ReqVoice>{spoken, [stream] { RoomEvents::Close(stream); }, {}};
    });
    services.On(QParty::SearchGameRoom, [this](const qwpb::ReqSearchGameRoom&, const RpcHeaders&) {
        qwpb::ResSearchGameRoom response;
        std::lock_guard guard(lock);
        *response.mutable_gameroom() = Room("party");
        return response;
    });
    services.On(QParty::PartyGameResourceReady, [this](const auto&, const RpcHeaders& headers) {
        std::string account = Caller(headers);
        std::lock_guard guard(lock);
        BeReady(account);
        return qwpb::ResPartyGameResourceReady();
    });

    Relay(QCommon::Broadcast, qwpb::ET_Broadcast,
          [](auto& q, auto& e) { *e.mutable_broadcastdata() = q; });
    Relay(QCommon::Chat, qwpb::ET_Chat, [](auto& q, auto& e) { e.set_chat(q.msg()); });
    Relay(QCommon::SetProfile, qwpb::ET_ChangeProfile,
          [](auto& q, auto& e) { e.set_profilemessage(q.profilemessage()); });
    Relay(QWorld::LookAt, qwpb::ET_LookAt, [](auto& q, auto& e) { *e.mutable_lookat() = q; });
    Relay(QWorld::TakePicture, qwpb::ET_SelfieFlash, nullptr);
    Relay(QWorld::AttachObject, qwpb::ET_SetAttachObject,
          [](auto& q, auto& e) { e.set_attachobjectid(q.objectid()); });
    Relay(QWorld::ActionObject, qwpb::ET_SetActionObject,
          [](auto& q, auto& e) { e.set_actionobjectid(q.objectid()); });
    Relay(QWorld::OccupyMannequin, qwpb::ET_Mannequin,
          [](auto& q, auto& e) { e.set_mannequin(q.mannequin()); });
    Relay(QWorld::SetNotice, qwpb::ET_ChangeNotice, [](auto& q, auto& e) {
        // The sender stands in for an id that the request doesn't bring.
        e.mutable_changenotice()->set_id(e.sender());
        e.mutable_changenotice()->set_name(q.name());
        e.mutable_changenotice()->set_message(q.message());
    });
    Relay(QWorld::SetSharedObject, qwpb::ET_SharedObject, [](auto& q, auto& e) {
        qwcommonpb::SharedObject& object = *e.mutable_sharedobject();
        object.set_userid(e.sender());
        object.set_objectid(q.objectid());
        object.set_objectstate(q.objectstate());
        object.set_nextobjectstate(q.nextobjectstate());
        object.set_type(q.type());
        // The request gives a duration and the event a moment: at 1000 seconds, 30 become 1030.
        // Zero or less leaves the field unset, for no end.
        if (q.expiretime() > 0) object.set_expiretime(e.ts() + q.expiretime());
    });
    Relay(QParty::SyncPartyGame, qwpb::ET_SyncPartyGameInfo,
          [](auto& q, auto& e) { *e.mutable_playerpartygameinfo() = q.gameinfo(); });
    // Uses the same field as the sync above, so receivers must tell them apart by the kind of
    // event.
    Relay(QParty::EndPartyGame, qwpb::ET_PartyGameEndPlayer,
          [](auto& q, auto& e) { *e.mutable_playerpartygameinfo() = q.gameresult(); });
    Relay(QParty::ReplayPartyGame, qwpb::ET_ReplayPartyGamePlayer, nullptr);
}

// --- Outside -------------------------------------------------------------------------------------

RoomServer::RoomServer(const std::function<void(ServiceServer&)>& more, int port)
    : state_(std::make_unique<State>()) {
    // All services, those of the caller included, are registered before the server starts with
    // them.
    state_->Serve();
    if (more) more(state_->services);
    state_->server = std::make_unique<engine::RpcServer>(state_->services.Begin(), port);
    // The address is known only once the server runs, and by then calls may already be coming in,
    // hence the lock.
    std::lock_guard guard(state_->lock);
    state_->address = state_->server->Address();
}

// Ends the server while the state that its handlers use is still whole.
RoomServer::~RoomServer() { state_->server.reset(); }

std::string RoomServer::Address() const { return state_->server->Address(); }

// With an empty account it goes to all members of all rooms, even those who have not entered one
// yet.
void RoomServer::Push(const DivisionEvent& event, const std::string& account) {
    std::lock_guard guard(state_->lock);
    for (auto& [name, member] : state_->members) {
        if (account.empty() || name == account) member.stream.Send(event);
    }
}

void RoomServer::Remove(const std::string& account, qwcommonpb::BanishReason reason) {
    std::lock_guard guard(state_->lock);
    state_->Leave(account, reason);
}

// Affects later entries only; members stay. An empty code lets people in again.
void RoomServer::Refuse(std::string code) {
    std::lock_guard guard(state_->lock);
    state_->refusal = std::move(code);
}

// Counts tokens, not people: an account that asked twice counts as two.
size_t RoomServer::TokensGiven() const {
    std::lock_guard guard(state_->lock);
    return state_->accounts.size();
}
