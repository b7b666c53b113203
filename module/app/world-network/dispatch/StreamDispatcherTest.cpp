/*
 * Drives the world and party dispatchers against a fake game server and a test world that runs the
 * frames. The fixture swaps the two service calls for answers held in members, so a test changes
 * `game` or `blocked` to make a step fail. A test starts an entry, runs some frames and lets the
 * stream open, mostly through `Entered`, then compares what was recorded. `asked` holds the calls
 * to the service and `told` the statuses that reached the callbacks, each in order of arrival. So
 * an exact comparison of these lists also proves that nothing else was asked or told.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/assets/Resources.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/dispatch/PartyStreamDispatcher.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/testing/FakeGameServer.h"

namespace VezeZurozu::Net {
namespace {

using engine::RpcStatus;

class DispatcherTest : public testing::Test {
protected:
    // The body runs after all members are built, so the dispatchers can be set up here although
    // they are declared further down.
    DispatcherTest() {
        Account::SetId("ann");
        QuveloRuntimeSettings::Active().gameServerDomains = {"quvelo.example"};
        auto server = engine::Make<ServerSetting>();
        server->Parse("start.quvelo.example:20000,kr");
        // Both dispatchers share one setting. Its region "kr" comes back in the party's question
        // to the service.
        world->serverSetting = party->serverSetting = server;
        ServiceLayer& service = ServiceLayer::Now();
        // Reads `game` at the time of the call, so a test may still change it after the fixture is
        // built. The lobby passes an empty region, which leaves "ST_World " with a blank at its
        // end; the party gives "ST_Party kr".
        service.getServer = [this](const std::string& region, const std::string& type) {
            asked.push_back(type + " " + region);
            return engine::Answer<std::string>(game);
        };
        service.findMyBlockingList = [this] {
            asked.emplace_back("blocked");
            return engine::Answer<std::vector<BlockedUser>>(blocked);
        };
    }
    // Members are destroyed after this body, so both dispatchers still have the server and the
    // frames while they end their streams.
    ~DispatcherTest() override {
        world->Dispose();
        party->Dispose();
    }
    // A line is name, code and detail. Success has code 0 and no detail, so it reads "room 0 "
    // with a blank at its end.
    StreamDispatcherBase::OnStatus Note(const std::string& name) {
        return [this, name](const RpcStatus& status) {
            told.push_back(name + " " + std::to_string(status.code) + " " + status.detail);
        };
    }
    /// The entry request of the latest stream, once the server has answered.
    qwpb::ReqEnter Entered() {
        // The frames take the entry through its waits up to the stream. An entry that failed
        // before that leaves no stream, and `back()` must not be called on an empty list, so tests
        // of failures run the frames themselves.
        frame.Run(0.1);
        server.streams.back()->Open();
        return server.streams.back()->Written<qwpb::ReqEnter>().front();
    }
    using Lines = std::vector<std::string>;

    // Declared before the dispatchers, and so destroyed after them.
    engine::TestWorld frame;
    FakeGameServer server;
    engine::Shared<World::StreamDispatcher> world = engine::Make<World::StreamDispatcher>();
    engine::Shared<Party::StreamDispatcher> party = engine::Make<Party::StreamDispatcher>();
    engine::Result<std::string> game = std::string("game.quvelo.example:1");
    engine::Result<std::vector<BlockedUser>> blocked = std::vector<BlockedUser>{{.userId = "bob"}};
    Lines asked;
    Lines told;
    const RoomVisitor ann{.avatar = "{}", .name = "Ann"};
};

TEST_F(DispatcherTest, TheLobbyIsOnTheServerThatTheServiceNames) {
    world->EnterLobby(ann, qwcommonpb::RA_Lobby, Note("lobby"));
    qwpb::ReqEnter request = Entered();
    EXPECT_EQ(request.enterrandom().option().access(), qwcommonpb::RA_Lobby);
    // `EnterLobby` sets nothing but the access; the 12 comes from the preset of `Requests::Lobby`.
    EXPECT_EQ(request.enterrandom().option().maxusercount(), 12);
    EXPECT_EQ(server.calls.back().address, "game.quvelo.example:1");
    // No "blocked" here: the lobby takes a token but goes without the block list.
    EXPECT_EQ(asked, Lines{"ST_World "});
    EXPECT_EQ(told, Lines{"lobby 0 "});
}

TEST_F(DispatcherTest, ARoomNeedsTheBlockListOnce) {
    world->EnterRoom("room.quvelo.example:2", "room1", qwcommonpb::RoomPlayType_Enum_Player, ann,
                     Note("room"));
    EXPECT_EQ(Entered().enter().divisionid(), "room1");
    EXPECT_EQ(server.calls.back().address, "room.quvelo.example:2");
    EXPECT_TRUE(BlockUserRegistry::IsBlocked("bob"));
    // A new room has no address of its own and stays on the server of the first one, so the
    // service isn't asked for a server either.
    world->CreateSecretRoom(ann, {.title = "Mine", .tags = "#fun day"}, Note("mine"));
    qwpb::ReqEnter request = Entered();
    EXPECT_EQ(request.enterrandom().option().access(), qwcommonpb::RA_Invite);
    EXPECT_EQ(request.enterrandom().option().tags_size(), 3);
    // The first entry filled the registry, and `Prepare` skips the question for the second.
    EXPECT_EQ(asked, Lines{"blocked"});
    EXPECT_EQ(told, (Lines{"room 0 ", "mine 0 "}));
}

TEST_F(DispatcherTest, EveryFailureReachesTheEntry) {
    auto enter = [&](const char* name, const char* address) {
        world->EnterRoom(address, "room1", qwcommonpb::RoomPlayType_Enum_Player, ann, Note(name));
        frame.Run(0.1);
    };
    // The error is that of `ChangeAddress`, not "unknown server", so a text that doesn't parse
    // gets past the question whether the server is known.
    enter("port", "a.quvelo.example:port");
    blocked = engine::Error{"no list", 2};
    // The service's own "no list" doesn't reach the entry: `Prepare` puts the common code 90300 in
    // its place. The lobby below passes the service's error on as it is.
    enter("list", "");
    game = engine::Error{"10099", 2};
    world->EnterLobby(ann, qwcommonpb::RA_Lobby, Note("service"));
    frame.Run(0.1);
    // The entry "list" got past the token, so without this reset the last entry could go on with
    // the one it has.
    Account::Reset();
    server.Answer(QCommon::ServerToken,
                  [](const auto&) { return engine::Error{"10002", RpcStatus::Unknown}; });
    // `blocked` still fails here, yet the entry tells 10002, because `Prepare` takes the token
    // before the list.
    enter("token", "");
    EXPECT_EQ(told, (Lines{"port 2 no port: a.quvelo.example:port", "list 2 90300",
                           "service 2 10099", "token 2 10002"}));
    // Each of the four failures comes before `EnterStream`.
    EXPECT_TRUE(server.streams.empty());
}

TEST_F(DispatcherTest, ATokenThatOnlyGotLostIsAskedForAgain) {
    int times = 0;
    server.Answer(QCommon::ServerToken, [&times](const auto&) {
        // The first call times out and the second succeeds. The entry must hide the first failure,
        // so `told` has the success alone.
        if (++times == 1)
            return engine::Result<qwpb::ResServerToken>(
                engine::Error{"", RpcStatus::DeadlineExceeded});
        qwpb::ResServerToken response;
        response.set_servertoken("token");
        return engine::Result<qwpb::ResServerToken>(response);
    });
    world->EnterRoom("", "room1", qwcommonpb::RoomPlayType_Enum_Player, ann, Note("room"));
    EXPECT_EQ(Entered().enter().divisionid(), "room1");
    EXPECT_EQ(told, Lines{"room 0 "});
}

TEST_F(DispatcherTest, ARoomEndsWithItsConnection) {
    // An empty list still counts as a list, so the first entry needs nothing from the service.
    BlockUserRegistry::Set({});
    auto enter = [&](const char* name, const char* address) {
        world->EnterRoom(address, "room1", qwcommonpb::RoomPlayType_Enum_Player, ann, Note(name));
    };
    enter("first", "");
    Entered();
    // Makes the second entry ask for the list again and fail there. By then `GoTo` has moved to
    // the other server and ended the first stream.
    BlockUserRegistry::Reset();
    blocked = engine::Error{"no list", 2};
    enter("second", "room.quvelo.example:2");
    // A minute of frames gives a late complaint about the first stream time to show up in `told`.
    for (int second = 0; second < 60; ++second) {
        frame.Run(1);
        world->DispatchFrame();
    }
    // Nobody misses the heartbeat of the first one.
    EXPECT_EQ(told, (Lines{"first 0 ", "second 2 90300"}));
    EXPECT_FALSE(world->IsStreamOpen());
}

TEST_F(DispatcherTest, AnInvitationLeadsToNobodyElsesServer) {
    // A neighbour of a known host may be anybody's.
    const char* const strangers[] = {"evil.example:1", "10.0.0.1:1", "other.quvelo.example:1",
                                     "notgames.example:1", "evil.example#.games.example:1"};
    // Replaces the domain of the fixture, so "other.quvelo.example" is a stranger too.
    // "notgames.example" ends in the same letters but has no dot before them, and the last
    // stranger only carries the known domain behind a "#".
    QuveloRuntimeSettings::Active().gameServerDomains = {"games.example"};
    for (const char* address : strangers) {
        world->EnterInvitedRoom(address, "trap", qwcommonpb::RoomPlayType_Enum_Player, ann,
                                Note("link"));
        frame.Run(0.1);
    }
    EXPECT_EQ(told, (Lines(5, "link 2 unknown server")));
    // `Room` checks the server before it prepares anything, so a stranger isn't even asked for a
    // token.
    EXPECT_TRUE(server.calls.empty());
    // A learnt server counts by its host: port 7 is learnt and port 1 is then accepted, though the
    // same address was refused above. The other address shows that a host below a known domain
    // passes, whatever its letter case.
    KnownServers::Learn("10.0.0.1:7");
    for (const char* address : {"10.0.0.1:1", "Room7.Games.Example:1"}) {
        // The address serves as the division too, so each request can be told from the other. An
        // entry may go without a callback.
        world->EnterInvitedRoom(address, address, qwcommonpb::RoomPlayType_Enum_Player, ann, {});
        EXPECT_EQ(Entered().enterinvited().divisionid(), address);
    }
}

TEST_F(DispatcherTest, LeavingOrANewerEntryEndsTheOneUnderWay) {
    // Holds the service's answer back, so that the second entry can arrive while the first still
    // waits.
    engine::Promise<std::string> server1;
    ServiceLayer::Now().getServer = [&](auto&&...) { return server1.Answer(); };
    world->EnterLobby(ann, qwcommonpb::RA_Lobby, Note("first"));
    world->EnterLobby(ann, qwcommonpb::RA_Lobby, Note("second"));
    server1.Give(std::string("game.quvelo.example:1"));
    frame.Run(0.1);
    // Both entries waited for the same answer, but only the second may go on to a stream.
    EXPECT_EQ(server.streams.size(), 1);
    engine::Promise<std::string> server2;
    ServiceLayer::Now().getServer = [&](auto&&...) { return server2.Answer(); };
    world->EnterLobby(ann, qwcommonpb::RA_Lobby, Note("third"));
    world->Dispose();
    Account::Reset();
    // The answer comes after `Dispose` and must not wake the third entry.
    server2.Give(std::string("game.quvelo.example:1"));
    frame.Run(1);
    // The server never opened the second entry's stream, so there is no "second 0 " before its
    // cancellation, which has code 1.
    EXPECT_EQ(told, (Lines{"first 1 ", "second 1 ", "third 1 "}));
    EXPECT_EQ(server.streams.size(), 1);
    EXPECT_TRUE(server.streams[0]->cancelled);
}

TEST_F(DispatcherTest, AQuickEntryMovesTheNextEntryOnly) {
    world->EnterLobby(ann, qwcommonpb::RA_Lobby, Note("lobby"));
    Entered();
    server.Answer(QWorld::QuickEnterRoom, [](const auto&) {
        qwpb::ResQuickEnterRoom found;
        found.set_serveraddress("10.0.0.2:3");
        found.set_divisionid("beach");
        return found;
    });
    auto found = world->QuickEnterRoom({});
    frame.Run(0.1);
    EXPECT_EQ(found.Get()->divisionid(), "beach");
    // Made just to see where a call goes. The stream is still open, so calls stay on the lobby's
    // server although the next address is set.
    world->rpcManager().Exit();
    EXPECT_EQ(server.calls.back().address, "game.quvelo.example:1");
    EXPECT_FALSE(server.streams[0]->cancelled);
    // Leaves the later search without an answer, so that it is still waiting when `Dispose` comes.
    server.Forget(QWorld::QuickEnterRoom);
    world->EnterRoom("", "beach", qwcommonpb::RoomPlayType_Enum_Player, ann, Note("room"));
    Entered();
    EXPECT_TRUE(server.streams[0]->cancelled);
    world->rpcManager().Exit();
    EXPECT_EQ(server.calls.back().address, "10.0.0.2:3");

    auto late = world->QuickEnterRoom({});
    EXPECT_FALSE(late.Ready());
    world->Dispose();
    frame.Run(0.1);
    // `Dispose` restarts the scope of the search, which cancels the answer instead of leaving it
    // open.
    EXPECT_TRUE(late.Get().Error().IsCancelled());
}

TEST_F(DispatcherTest, APartyIsMatchedThenEntered) {
    server.Answer(QParty::SearchGameRoom, [](const auto&) {
        qwpb::ResSearchGameRoom found;
        found.mutable_gameroom()->set_id("party7");
        found.mutable_gameroom()->set_address("10.0.0.3:4");
        return found;
    });
    auto room = party->MatchGame();
    frame.Run(0.1);
    EXPECT_EQ(*room.Get(), "party7");
    // The match has already pointed the connection to the party's server, so the address stays
    // empty.
    party->EnterRoom("", *room.Get(), ann, Note("party"));
    EXPECT_EQ(Entered().enter().divisionid(), "party7");
    party->rpcManager().ReadyPartyGame();
    EXPECT_EQ(server.calls.back().address, "10.0.0.3:4");
    // One question about the server and none about blocked users: a party does without the list.
    EXPECT_EQ(asked, Lines{"ST_Party kr"});
    EXPECT_EQ(told, Lines{"party 0 "});
}

TEST_F(DispatcherTest, EveryChannelAndEveryKindOfEventHasItsPlace) {
    auto built = engine::Resources::Load<World::StreamDispatcher>("network/WorldStreamDispatcher");
    auto games = engine::Resources::Load<Party::StreamDispatcher>("network/PartyStreamDispatcher");
    ASSERT_TRUE(built && games);
    std::set<qwpb::EventType> heard;
    std::set<const engine::Type*> listed;
    for (const auto* events : {&built->events, &games->events}) {
        for (const auto& channel : *events) {
            heard.insert(channel->Types().begin(), channel->Types().end());
            // `typeid` on a reference to a polymorphic object gives the type of the object itself,
            // which is the one to look for among the registered types.
            const StreamEvent& event = *channel;
            listed.insert(engine::Type::Find(typeid(event)));
        }
    }
    // Finds channels that were written and registered but put into neither resource. Only an
    // instance shows whether a type is a `StreamEvent`, so one is made of each unlisted type and
    // dropped again.
    for (const engine::Type* type : engine::Type::All()) {
        if (!type->Name().starts_with("VezeZurozu.Net.") || listed.contains(type)) continue;
        std::unique_ptr<engine::Tracked> made(type->MakeNew());
        EXPECT_FALSE(dynamic_cast<StreamEvent*>(made.get())) << type->Name();
    }
    Lines unheard;
    // ARRAYSIZE is the highest number plus one, and the numbers may have gaps, which `IsValid`
    // skips. The names come out in the order of their numbers, as the list below must have them.
    for (int kind = 0; kind < qwpb::EventType_ARRAYSIZE; ++kind) {
        if (qwpb::EventType_IsValid(kind) && !heard.contains(qwpb::EventType(kind))) {
            unheard.push_back(qwpb::EventType_Name(qwpb::EventType(kind)));
        }
    }
    // Nobody asks for these.
    EXPECT_EQ(unheard,
              (Lines{"ET_Resources", "ET_Acquire", "ET_Unicast", "ET_HeartBeat", "ET_Entered",
                     "ET_DestroyVehicle", "ET_PartyGameAbnormalExitPenalty"}));
}

TEST_F(DispatcherTest, EffectsOfTheMomentAreDroppedInAPause) {
    world->EnterLobby(ann, qwcommonpb::RA_Lobby, Note("lobby"));
    Entered();
    qwpb::DivisionEvent action;
    action.set_eventtype(qwpb::ET_Action);
    action.mutable_actiondata()->set_key("@ACTEFF:bob|spark|hit|3|10|0|0|0");
    // The common rule doesn't know effects; the world's dispatcher adds that with its own
    // `KindOf`.
    EXPECT_EQ(StreamDispatcherBase::GetEventType(action), StreamDispatcherBase::EventType::Etc);
    struct Actions : StreamEvent {
        std::span<const qwpb::EventType> Types() const override {
            // A span doesn't own its elements, so the array has to outlive the call.
            static constexpr qwpb::EventType types[] = {qwpb::ET_Action};
            return types;
        }
        void Close() override {}
        void Take(const qwpb::DivisionEvent& event) override {
            keys.push_back(event.actiondata().key());
        }
        Lines keys;
    };
    auto actions = engine::Make<Actions>();
    world->events = {actions};
    // Both actions arrive during the pause and are of the same event type. The key alone decides
    // that "IDLE" is kept and the effect is dropped.
    world->SetApplicationPause(true);
    server.streams.back()->Push(action);
    action.mutable_actiondata()->set_key("IDLE");
    server.streams.back()->Push(action);
    world->SetApplicationPause(false);
    world->DispatchFrame();
    EXPECT_EQ(actions->keys, Lines{"IDLE"});
}

}  // namespace
}  // namespace VezeZurozu::Net
