/*
 * Keeps the rooms and their members, and tells members what happens around them. Requests come
 * through Try, which finds the account by its token and turns exceptions into errors; Enter and
 * Leave move members in and out and keep each room's counts in step. Events go out by looking up
 * the sender's room, so a sender must be a member at that moment. Everything shares one lock:
 * callers of these methods already hold it, and the timer thread takes it before it runs delayed
 * calls, so features need no locks of their own.
 */
#include "servers/room/Rooms.h"

#include <algorithm>
#include <condition_variable>
#include <stdexcept>
#include <thread>

#include "engine/base/Log.h"
#include "module/app/world-protocol/ForeignMessage.h"
#include "module/app/world-protocol/ServerCodes.h"

using engine::Error;
using engine::RpcStatus;
using qwcommonpb::RoomInfo;
using RoomEvents::Event;

namespace {

/// More than anything needs but a picture; what somebody sends is kept for others and told to all of them.
constexpr size_t mostBytes = 64 << 10;
// Applies to ReqSharePicture alone; Try holds every other request to `mostBytes`.
constexpr size_t mostPictureBytes = 4 << 20;
constexpr size_t mostEntryBytes = 256 << 10;
// Not a hard limit: from here on Named clears out empty rooms before it adds one, but occupied
// rooms stay and the new one is still made.
constexpr size_t mostRooms = 1000;
constexpr size_t mostUsers = 10'000;

/// What a room or map may be called. Whoever looks for a room is told of all.
bool IsId(const std::string& text) {
    // Counted in bytes, so text outside ASCII reaches it with fewer characters.
    constexpr size_t most = 200;
    return !text.empty() && text.size() <= most;
}

void TellLog(const std::exception& error) {
    engine::Log::Error(std::string("the room server: ") + error.what());
}

}  // namespace

std::vector<ServerFeature::Install>& ServerFeature::All() {
    // Made at first use, because features register from static objects whose order across source
    // files is not fixed. It is never deleted, so it also outlasts them.
    static auto* features = new std::vector<Install>();
    return *features;
}

// --- Later -----------------------------------------------------------------------------------------

struct Rooms::Timers {
    using Clock = std::chrono::steady_clock;

    // Borrows the lock of Rooms. The thread is the last field, so the map and the condition exist
    // before it starts, and it is stopped and joined before they go. Whoever destroys this must
    // not hold the lock, or the join would wait for a thread that waits for the lock.
    explicit Timers(std::mutex& of) : lock(of), thread([this](auto stop) { Run(stop); }) {}

    void Run(const std::stop_token& stop) {
        std::unique_lock guard(lock);
        while (!stop.stop_requested()) {
            auto first = waiting.begin();
            if (first == waiting.end()) {
                changed.wait(guard, stop, [this] { return !waiting.empty(); });
            } else if (first->first > Clock::now()) {
                auto until = first->first;
                // Waiting gives up the lock. An earlier entry ends the wait: if the first is due
                // in 10 seconds and one for 2 seconds is added, the loop starts over with the new
                // one. The map can't be empty here, as only this thread removes entries.
                changed.wait_until(guard, stop, until,
                                   [&] { return waiting.begin()->first < until; });
            } else {
                // Taken out before it runs, so a call that throws is not repeated, and one that
                // calls After finds the map in order. The lock stays held during the call.
                auto call = std::move(first->second);
                waiting.erase(first);
                try {
                    call();
                } catch (const std::exception& error) {
                    TellLog(error);
                }
            }
        }
    }

    std::mutex& lock;
    std::multimap<Clock::time_point, std::function<void()>> waiting;
    std::condition_variable_any changed;
    std::jthread thread;
};

// Needs the lock, which handlers and hooks already have. Even with 0 seconds the call never runs
// inside After, but on the timer thread once the lock is free.
void Rooms::After(double seconds, std::function<void()> call) {
    auto wait =
        std::chrono::duration_cast<Timers::Clock::duration>(std::chrono::duration<double>(seconds));
    timers_->waiting.emplace(Timers::Clock::now() + wait, std::move(call));
    timers_->changed.notify_all();
}

Rooms::Rooms() : timers_(std::make_unique<Timers>(lock)) {
    for (ServerFeature::Install install : ServerFeature::All()) install(*this);
}
Rooms::~Rooms() = default;

// --- Calls -----------------------------------------------------------------------------------------

void Rooms::Claim(const std::string& path) {
    // Features install from the constructor, so a path claimed twice keeps the server from being
    // made at all.
    if (!claimed_.insert(path).second) throw std::logic_error("two features answer " + path);
}

std::string Rooms::Caller(const engine::RpcHeaders& headers) const {
    for (const auto& [name, value] : headers) {
        // An unknown token doesn't end the search; a later header with a known one still counts.
        auto known = name == "token" ? tokens.find(value) : tokens.end();
        if (known != tokens.end()) return known->second;
    }
    return "";
}

// The token is checked before the size, and both before `call`, so a refused request changes
// nothing. Success is an Error whose code is 0, which is what OnUser tests for.
Error Rooms::Try(const engine::RpcHeaders& headers, const Wire::Message& request,
                 const std::function<void(const std::string& account)>& call) const {
    std::string account = Caller(headers);
    if (account.empty()) return {"no token", RpcStatus::Unauthenticated};
    const bool isPicture = dynamic_cast<const qwpb::ReqSharePicture*>(&request) != nullptr;
    if (request.ByteSizeLong() > (isPicture ? mostPictureBytes : mostBytes))
        return {"too long", RpcStatus::ResourceExhausted};
    try {
        call(account);
    } catch (const std::exception& error) {
        return {error.what(), RpcStatus::Internal};
    }
    return {};
}

// --- Who is here -----------------------------------------------------------------------------------

Rooms::Member* Rooms::Find(const std::string& account) {
    // The pointer stays good while others come and go, since map entries don't move, but not once
    // this member has left.
    auto member = members_.find(account);
    return member == members_.end() ? nullptr : &member->second;
}

// Goes through all members in the order of their accounts; Leave depends on that order when it
// picks a new owner.
std::vector<Rooms::Member*> Rooms::In(const std::string& room) {
    std::vector<Member*> here;
    for (auto& [account, member] : members_) {
        if (member.room == room) here.push_back(&member);
    }
    return here;
}

std::shared_ptr<RoomNotes> Rooms::User(const std::string& account) {
    // When full, a new account pushes out the first one in the map that is in no room, and that
    // one starts with empty notes next time. If everybody is in a room, the map grows past the
    // limit.
    if (users_.size() >= mostUsers && !users_.contains(account)) {
        auto absent =
            std::ranges::find_if(users_, [this](const auto& user) { return !Find(user.first); });
        if (absent != users_.end()) users_.erase(absent);
    }
    std::shared_ptr<RoomNotes>& user = users_[account];
    if (!user) user = std::make_shared<RoomNotes>();
    return user;
}

Rooms::Room& Rooms::Named(const std::string& id) {
    auto known = rooms_.find(id);
    if (known != rooms_.end()) return known->second;
    // Done before the new room is added, as that one has no users yet and would be cleared too.
    // References to other empty rooms are no longer good after this.
    if (rooms_.size() >= mostRooms) {
        std::erase_if(rooms_, [](const auto& room) {
            return room.second.info.usercnt() + room.second.info.spectatorcount() == 0;
        });
    }
    RoomInfo& info = rooms_[id].info;
    info.set_id(id);
    // Address and time are set after `describe`, so they win over what it fills in; the hooks come
    // last and see all of it.
    if (describe) describe(info);
    info.set_address(address);
    info.set_createdt(Now());
    for (const auto& made : made_) made(info);
    return rooms_[id];
}

std::string Rooms::Refusal(const RoomInfo& room, bool watches) {
    // Nobody has said how many fit in.
    if (room.maxusercount() <= 0) return "";
    // Players and watchers have separate limits: with 4 of 4 players the next player is refused,
    // while a watcher may still come in if watching is on and has a place.
    if (!watches) return room.usercnt() < room.maxusercount() ? "" : ServerCodes::noSpace;
    if (!room.enablespectator()) return ServerCodes::noWatchers;
    return room.spectatorcount() < room.maxspectatorcount() ? "" : ServerCodes::noSpace;
}

Rooms::Room& Rooms::Wished(const qwcommonpb::RoomOption& option, const std::string& owner) {
    bool secret = option.access() == qwcommonpb::RA_Invite;
    auto kind = option.access() == qwcommonpb::RA_Lobby ? qwcommonpb::Lobby : qwcommonpb::Normal;
    // Who is in a room already wants another one.
    const Member* member = Find(owner);
    std::string present = member ? member->room : "";
    for (auto& [id, room] : rooms_) {
        const RoomInfo& info = room.info;
        // The first fit in the order of ids wins, and as text "room10" comes before "room2". A
        // room without a maximum is never picked, as 0 < 0 is false, and a secret wish always
        // leads to a new room.
        if (id != present && !secret && info.type() == kind && info.mapcode() == option.mapcode() &&
            info.usercnt() < info.maxusercount()) {
            return room;
        }
    }
    return Make(option, owner);
}

Rooms::Room& Rooms::Make(const qwcommonpb::RoomOption& option, const std::string& owner) {
    bool secret = option.access() == qwcommonpb::RA_Invite;
    // Named has already run the OnMade hooks when it returns, so they see the room without the
    // title, tags and limits set below.
    Room& room = Named("room" + std::to_string(++roomsMade_));
    RoomInfo& info = room.info;
    bool isLobby = option.access() == qwcommonpb::RA_Lobby;
    info.set_type(secret ? qwcommonpb::Secret : isLobby ? qwcommonpb::Lobby : qwcommonpb::Normal);
    info.set_title(option.title());
    *info.mutable_tags() = option.tags();
    // An id that is empty or too long is passed over, which leaves what Named has filled in.
    if (IsId(option.mapcode())) info.set_mapcode(option.mapcode());
    info.set_maptype(option.maptype());
    if (IsId(option.mapid())) info.set_mapid(option.mapid());
    info.set_maxusercount(option.maxusercount());
    constexpr int placesToWatch = 5;
    info.set_enablespectator(option.enablespectator());
    if (option.enablespectator()) info.set_maxspectatorcount(placesToWatch);
    info.set_owner(owner);
    CutForeign(info);
    return room;
}

// --- Telling ---------------------------------------------------------------------------------------

void Rooms::Tell(const qwpb::DivisionEvent& event) {
    // The sender hears it too. If it is in no room, the event is dropped silently.
    if (const Member* sender = Find(event.sender())) TellRoom(sender->room, event);
}

void Rooms::TellRoom(const std::string& room, const qwpb::DivisionEvent& event) {
    for (const Member* member : In(room)) member->stream.Send(event);
}

void Rooms::TellOthers(const qwpb::DivisionEvent& event) {
    Member* sender = Find(event.sender());
    if (!sender) return;
    for (Member* member : In(sender->room)) {
        if (member != sender) member->stream.Send(event);
    }
}

void Rooms::TellOnly(const std::string& account, const qwpb::DivisionEvent& event) {
    if (Member* member = Find(account)) member->stream.Send(event);
}

void Rooms::SetBusy(Member& member, qwpb::RoomPlayer_Busy busy) {
    // The others' devices would show what is said in private.
    if (member.player.busystatus() != qwpb::RoomPlayer_Busy_B_OneToOne) TellBusy(member, busy);
}

void Rooms::EndBusy(Member& member, qwpb::RoomPlayer_Busy busy) {
    // A late end does no harm: if the member has taken up another state since, that one stays.
    // Otherwise it goes back to `atRest`, which need not be idle.
    if (member.player.busystatus() == busy) TellBusy(member, member.atRest);
}

void Rooms::TellBusy(Member& member, qwpb::RoomPlayer_Busy busy) {
    if (member.player.busystatus() == busy) return;
    // Stored before it is told, so that Welcome shows the same state to those who come later.
    member.player.set_busystatus(busy);
    qwpb::DivisionEvent event = Event(qwpb::ET_ChangeStatus, member.account);
    event.set_busystatus(busy);
    Tell(event);
}

void Rooms::TellAll(const std::vector<std::function<void(Member&)>>& hooks, Member& member) {
    for (const auto& hook : hooks) {
        try {
            hook(member);
        } catch (const std::exception& error) {
            TellLog(error);
        }
    }
}

void Rooms::Reset(Member& member) {
    // Set before the hooks, so that a hook which calls EndBusy brings the member back to idle.
    // TellBusy at the end goes past SetBusy and so ends a private talk as well.
    member.atRest = qwpb::RoomPlayer_Busy_B_Idle;
    TellAll(resets_, member);
    TellBusy(member, qwpb::RoomPlayer_Busy_B_Idle);
}

// --- Coming and going ------------------------------------------------------------------------------

void Rooms::Enter(Member member, const qwpb::ReqEnter& request) {
    // An entry doesn't come through Try and has its own limit. Each refusal below finishes the
    // stream before the member is added or counted.
    if (request.ByteSizeLong() > mostEntryBytes) {
        return member.stream.Finish({RpcStatus::ResourceExhausted, "too long", {}});
    }
    // Who names none goes nowhere.
    Room* room = nullptr;
    auto known = [&](const auto& entry) {
        RoomEvents::Describe(entry, member.player);
        member.name = entry.quveloname();
        member.watches = entry.playtype() == qwcommonpb::RoomPlayType_Enum_Spectator;
        if (IsId(entry.divisionid())) room = &Named(entry.divisionid());
    };
    if (request.has_enter()) known(request.enter());
    if (request.has_enterinvited()) known(request.enterinvited());
    if (request.has_enterrandom()) {
        RoomEvents::Describe(request.enterrandom(), member.player);
        member.name = request.enterrandom().quveloname();
        const qwcommonpb::RoomOption& option = request.enterrandom().option();
        // Who gives it a title makes it.
        room = option.title().empty() ? &Wished(option, member.account)
                                      : &Make(option, member.account);
    }
    if (!room) return member.stream.Finish({RpcStatus::NotFound, "no room", {}});
    RoomInfo& info = room->info;
    if (std::string refusal = Refusal(info, member.watches); !refusal.empty())
        return member.stream.Finish({RpcStatus::Unknown, refusal, {}});
    // The flag counts as 0 or 1: a watcher adds 0 players and 1 spectator. Counting comes before
    // the hooks and Welcome, so the newcomer is told numbers that include it, and a hook that
    // calls Named can't clear this room as empty.
    info.set_usercnt(info.usercnt() + !member.watches);
    info.set_spectatorcount(info.spectatorcount() + member.watches);
    // A room entered by its id belongs to whoever comes first; one from Make has its owner
    // already.
    if (info.owner().empty()) info.set_owner(member.account);
    member.user = User(member.account);
    member.player.set_accountid(member.account);
    // Runs from 0 to 65534: the first member gets 1, the 65535th gets 0, and then numbers repeat.
    member.player.set_voiceid(++voices_ % UINT16_MAX);
    member.room = info.id();
    // The member is not in the map yet, so Find doesn't know it and Tell would reach nobody. What
    // the hooks write into `player` is still in time for the arrival event.
    TellAll(coming_, member);
    Welcome(member, *room);

    // Copied because the member is moved away in the next statement; from there on only `entered`
    // may be used.
    std::string account = member.account;
    Member& entered = members_.insert_or_assign(account, std::move(member)).first->second;
    qwpb::DivisionEvent arrival =
        Event(entered.watches ? qwpb::ET_EnterSpectator : qwpb::ET_Enter, account);
    auto& newcomer =
        entered.watches ? *arrival.mutable_newspectator() : *arrival.mutable_newplayer();
    RoomEvents::Describe(entered.player, newcomer);
    if (entered.player.has_pos()) {
        *newcomer.mutable_spawnpos() = entered.player.pos();
        newcomer.mutable_spawnangle()->set_y(entered.player.angle());
    }
    newcomer.set_voiceid(entered.player.voiceid());
    newcomer.set_partygameslot(entered.player.partygameslot());
    newcomer.set_towerofhellitem(entered.player.towerofhellitem());
    *newcomer.mutable_equipanimalrescue() = entered.player.equipanimalrescue();
    // Must follow the insertion, since Tell finds the room through the sender. The newcomer thus
    // hears of its own arrival, after the three events from Welcome.
    Tell(arrival);
    TellAll(entered_, entered);
}

/// Who was here before, and who the newcomer is.
void Rooms::Welcome(Member& member, const Room& room) {
    qwpb::DivisionEvent info = Event(qwpb::ET_RoomInfo);
    *info.mutable_room() = room.info;
    qwpb::DivisionEvent players = Event(qwpb::ET_Players);
    auto& list = *players.mutable_roomplayerlist();
    // Called before the newcomer is added to the map, so the list holds those already there.
    for (const Member* other : In(room.info.id())) {
        *(other->watches ? list.add_spectators() : list.add_players()) = other->player;
    }
    qwpb::DivisionEvent mine = Event(qwpb::ET_Mine);
    mine.mutable_myinfo()->set_voiceid(member.player.voiceid());
    for (const auto& event : {info, players, mine}) member.stream.Send(event);
}

void Rooms::Leave(const std::string& account, qwcommonpb::BanishReason reason) {
    Member* member = Find(account);
    if (!member) return;
    // Comes first, while the member is still in the map, so the room hears what ends before it
    // hears of the exit.
    Reset(*member);
    qwpb::DivisionEvent event = Event(qwpb::ET_Exit, account);
    event.set_banishreason(reason);
    TellOthers(event);
    // The same event with another kind, so the one who leaves learns the reason too. It has to go
    // out before Finish closes the stream.
    event.set_eventtype(qwpb::ET_Self_Exit);
    member->stream.Send(event);
    member->stream.Finish();

    RoomInfo& info = Of(*member).info;
    info.set_usercnt(info.usercnt() - !member->watches);
    info.set_spectatorcount(info.spectatorcount() - member->watches);
    // `member` is gone after this. `account` is still read below, so callers must not pass a
    // reference to the member's own field.
    members_.erase(account);
    std::vector<Member*> left = In(info.id());
    if (left.empty()) {
        // Watchers count as members, so a room lasts while one is left; its notes go with it.
        rooms_.erase(info.id());
    } else if (info.owner() == account) {
        info.set_owner(left.front()->account);
        // Sent in the new owner's name, as Tell would no longer find the old one.
        event = Event(qwpb::ET_ChangeOwner, info.owner());
        event.set_owner(info.owner());
        Tell(event);
    }
}
