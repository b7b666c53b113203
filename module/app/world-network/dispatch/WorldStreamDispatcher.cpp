/*
 * Brings the player into the world's lobby and rooms. An entry builds its request, calls
 * `BeginEntry` and starts a coroutine in the scope `Entry()`; that waits for a leave under way,
 * moves to the right server, takes what the entry needs and opens the stream as its last step. A
 * step that fails ends the coroutine through `FailEntry`, which is how the callback hears of it.
 * The search for a room shares the preparation but runs in the scope `Search()` and hands its
 * error to the caller instead.
 */
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"

#include "engine/base/Record.h"
#include "engine/scene/Ask.h"
#include "engine/scene/Component.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/NetworkErrorCodes.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/dispatch/Channels.h"
#include "module/app/world-network/dispatch/Entries.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-protocol/ActionEffect.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(VezeZurozu::Net::World::StreamDispatcher, "VezeZurozu.Net.World.StreamDispatcher",
                 serverSetting, events)

namespace VezeZurozu::Net::World {

using engine::Result;
using engine::RpcStatus;

namespace {

/// Effects of the moment are pointless after a pause.
StreamDispatcherBase::EventType KindOf(const qwpb::DivisionEvent& event) {
    // An action whose key is an effect, like "@ACTEFF:bob|spark|hit|3|10|0|0|0", is ignored in a
    // pause. One with the key "IDLE" goes on to the common rule and is kept.
    if (event.eventtype() == qwpb::ET_Action && ActionEffect::Is(event.actiondata().key())) {
        return StreamDispatcherBase::EventType::IgnoreOnPause;
    }
    return StreamDispatcherBase::GetEventType(event);
}

}  // namespace

StreamDispatcher::StreamDispatcher()
    : StreamDispatcherOf({2, 20, 60}, KindOf, RoomMember::ReadAhead) {}

void StreamDispatcher::OnEnable() {
    // Channels that were set beforehand stay as they are; just an empty list gets the full set.
    if (events.empty()) events = WorldChannels();
}

// Says no on the user's behalf, in the form that each question takes: an invitation wants an
// option and a play type, the other two a plain false. Events that ask nothing are passed over.
void StreamDispatcher::Refuse(const qwpb::DivisionEvent& question) {
    switch (question.eventtype()) {
        case qwpb::ET_Invited:
            rpcManager().AcceptInvite(qwcommonpb::BlockOption,
                                      qwcommonpb::RoomPlayType_Enum_NoneType);
            break;
        case qwpb::ET_OneToOne: rpcManager().AnswerOneToOne(false); break;
        case qwpb::ET_MakeNickName: rpcManager().AnswerMakeNickName(false); break;
        default: break;
    }
}

// --- Entries ---------------------------------------------------------------------------------------

void StreamDispatcher::EnterLobby(const RoomVisitor& visitor, qwcommonpb::RoomAccess access,
                                  OnStatus onStatus) {
    qwcommonpb::RoomOption option = Requests::Lobby();
    option.set_access(access);
    // Must come before `Entry()` is used: it ends the entry under way, and the coroutine has to
    // start in the scope of the new one.
    BeginEntry(std::move(onStatus));
    engine::Dispatcher::Start(Lobby(Requests::EnterRandom(WithAgent(visitor), option)), Entry());
}

void StreamDispatcher::EnterRoom(const std::string& address, const std::string& division,
                                 PlayType playType, const RoomVisitor& visitor, OnStatus onStatus) {
    BeginEntry(std::move(onStatus));
    engine::Dispatcher::Start(
        Room(address, Requests::Enter(WithAgent(visitor), division, playType)), Entry());
}

// Differs from `EnterRoom` in the request alone; the server is checked in the same way.
void StreamDispatcher::EnterInvitedRoom(const std::string& address, const std::string& division,
                                        PlayType playType, const RoomVisitor& visitor,
                                        OnStatus onStatus) {
    BeginEntry(std::move(onStatus));
    engine::Dispatcher::Start(
        Room(address, Requests::EnterInvited(WithAgent(visitor), division, playType)), Entry());
}

void StreamDispatcher::CreatePublicRoom(const RoomVisitor& visitor, const NewRoom& room,
                                        OnStatus onStatus) {
    CreateRoom(visitor, room, qwcommonpb::RA_Public, std::move(onStatus));
}

void StreamDispatcher::CreateSecretRoom(const RoomVisitor& visitor, const NewRoom& room,
                                        OnStatus onStatus) {
    CreateRoom(visitor, room, qwcommonpb::RA_Invite, std::move(onStatus));
}

// A new room is asked for as a random entry whose options describe it, so there is no division to
// name. The empty address keeps it on the present server.
void StreamDispatcher::CreateRoom(const RoomVisitor& visitor, const NewRoom& room,
                                  qwcommonpb::RoomAccess access, OnStatus onStatus) {
    qwcommonpb::RoomOption option;
    option.set_access(access);
    option.set_view(qwcommonpb::VO_All);
    option.set_title(room.title);
    option.set_maptype(room.mapType);
    option.set_mapcode(room.mapCode);
    option.set_mapid(room.customMapId);
    option.set_maxusercount(room.maxUserCount);
    option.set_enablespectator(room.enableSpectator);
    Requests::AddTags(option, room.tags);
    BeginEntry(std::move(onStatus));
    engine::Dispatcher::Start(Room({}, Requests::EnterRandom(WithAgent(visitor), option)), Entry());
}

// Takes the request by value, since the coroutine goes on after `EnterLobby` has returned.
engine::Routine StreamDispatcher::Lobby(qwpb::ReqEnter request) {
    // A leave disposes the shared connection as its last step. An entry that didn't wait would
    // lose its new connection to it.
    co_await engine::While(IsLeaving);
    // Not on the server of the last room.
    rpcManager().DeleteSettings();
    rpcManager().Initialize(*serverSetting);
    // The region is left empty. An error of the service goes to the entry unchanged.
    Result<std::string> server = co_await ServiceLayer::Now().getServer("", "ST_World");
    if (!server) co_return FailEntry(server.Error());
    // Has to come before `GoTo`, which refuses a server that isn't known.
    KnownServers::Learn(*server);
    Result<> moved = co_await GoTo(*server, "ST_World");
    if (!moved) co_return FailEntry(moved.Error());
    Result<> token = co_await TakeToken(&rpcManager());
    if (!token) co_return FailEntry(token.Error());
    EnterStream(request);
}

// Moves first and prepares then. A refused server thus costs no call, the token is asked for on
// the new server, and a room on an outdated connection has ended even if the preparation fails.
engine::Routine StreamDispatcher::Room(std::string address, qwpb::ReqEnter request) {
    co_await engine::While(IsLeaving);
    Result<> moved = co_await GoTo(address, "ST_World");
    if (!moved) co_return FailEntry(moved.Error());
    Result<> prepared = co_await Prepare();
    if (!prepared) co_return FailEntry(prepared.Error());
    EnterStream(request);
}

engine::RoutineOf<Result<>> StreamDispatcher::Prepare() {
    Result<> token = co_await TakeToken(&rpcManager());
    // One return for two cases: `token` holds the error if there is none, and success if the block
    // list is already here.
    if (!token || BlockUserRegistry::Initialized()) co_return token;
    auto blocked = co_await ServiceLayer::Now().findMyBlockingList();
    if (!blocked) {
        // Whatever the service said, the entry gets the common code for a failed service call,
        // such as "90300" in place of "no list".
        RpcStatus failed = NetworkErrorCodes::StatusCoreApiFailed();
        co_return engine::Error{failed.detail, failed.code};
    }
    // Later entries skip the question from here on, until the registry is reset.
    BlockUserRegistry::Set(*blocked);
    co_return engine::Nothing();
}

engine::Answer<qwpb::ResQuickEnterRoom> StreamDispatcher::QuickEnterRoom(
    const qwcommonpb::RoomOption& option) {
    // In the scope of the search, a newer entry doesn't cancel this, but `Leave` and `Dispose` do.
    return engine::Ask(FindRoom(option), Search());
}

// Copies the option, because the caller's may be gone before the search ends.
engine::RoutineOf<Result<qwpb::ResQuickEnterRoom>> StreamDispatcher::FindRoom(
    qwcommonpb::RoomOption option) {
    co_await engine::While(IsLeaving);
    Result<> prepared = co_await Prepare();
    if (!prepared) co_return prepared.Error();
    auto room = co_await rpcManager().QuickEnterRoom(option);
    if (room) {
        // The stream in use goes on where it is; the next entry goes there.
        Result<bool> moved = rpcManager().ChangeAddress(room->serveraddress());
        // A room whose address can't be used is no find: the caller gets the error and not the
        // room.
        if (!moved) co_return moved.Error();
    }
    // Either the room or the server's own error.
    co_return room;
}

}  // namespace VezeZurozu::Net::World
