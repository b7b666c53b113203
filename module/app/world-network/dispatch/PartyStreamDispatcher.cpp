/*
 * Leads a user into a party room in two separate steps. MatchGame finds a server, asks it for a
 * room and leaves the manager pointed at that room's server; EnterRoom goes to an address and
 * opens the stream. Both wait until an earlier room has been left, and both take the token after
 * moving, since it comes from the server that the manager then points to.
 */
#include "module/app/world-network/dispatch/PartyStreamDispatcher.h"

#include "engine/base/Record.h"
#include "engine/scene/Ask.h"
#include "engine/scene/Component.h"
#include "engine/scene/Waits.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/dispatch/Channels.h"
#include "module/app/world-network/dispatch/Entries.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(VezeZurozu::Net::Party::StreamDispatcher, "VezeZurozu.Net.Party.StreamDispatcher",
                 serverSetting, events)

namespace VezeZurozu::Net::Party {

using engine::Result;

StreamDispatcher::StreamDispatcher() : StreamDispatcherOf({2, 7, 10}, GetEventType) {}

void StreamDispatcher::OnEnable() {
    // Channels that are already there stay, so enabling the component again does not cut off their
    // listeners.
    if (events.empty()) events = PartyChannels();
}

engine::Answer<std::string> StreamDispatcher::MatchGame() { return engine::Ask(Match(), Search()); }

engine::RoutineOf<Result<std::string>> StreamDispatcher::Match() {
    co_await engine::While(IsLeaving);
    Result<std::string> server =
        co_await ServiceLayer::Now().getServer(rpcManager().region, "ST_Party");
    if (!server) {
        // The lookup's own code is dropped and only its text kept, because callers expect the code
        // of a status.
        co_return engine::Error{server.Error().text, engine::RpcStatus::Unknown};
    }
    KnownServers::Learn(*server);
    Result<> moved = co_await GoTo(*server, "ST_Party");
    if (!moved) co_return moved.Error();
    Result<> token = co_await TakeToken(&rpcManager());
    if (!token) co_return token.Error();
    auto match = co_await rpcManager().SearchGameRoom();
    if (!match) co_return match.Error();
    KnownServers::Learn(match->gameroom().address());
    // The room may be on another server than the one that matched it. No token is taken here, as
    // the entry does that itself.
    moved = co_await GoTo(match->gameroom().address(), "ST_Party");
    if (!moved) co_return moved.Error();
    co_return match->gameroom().id();
}

void StreamDispatcher::EnterRoom(const std::string& address, const std::string& division,
                                 const RoomVisitor& visitor, OnStatus onStatus) {
    // Takes the callback before the routine starts, since Room reports failures through FailEntry
    // and returns nothing to the caller.
    BeginEntry(std::move(onStatus));
    auto request =
        Requests::Enter(WithAgent(visitor), division, qwcommonpb::RoomPlayType_Enum_NoneType);
    engine::Dispatcher::Start(Room(address, std::move(request)), Entry());
}

// The parameters are values because the routine goes on after EnterRoom has returned, when
// references to the caller's arguments could be dangling.
engine::Routine StreamDispatcher::Room(std::string address, qwpb::ReqEnter request) {
    co_await engine::While(IsLeaving);
    // The server of last time may have gone.
    Result<> moved = co_await GoTo(address, "ST_Party");
    if (!moved) co_return FailEntry(moved.Error());
    Result<> token = co_await TakeToken(&rpcManager());
    if (!token) co_return FailEntry(token.Error());
    EnterStream(request);
}

}  // namespace VezeZurozu::Net::Party
