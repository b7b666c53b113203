/*
 * Plays lobby sessions against a fake server, in a world whose time moves when a test runs it. A
 * typical test connects, opens the stream and pushes the room's event, then compares whole lists:
 * what the listener heard and which requests the server got. Both lists are emptied as they are
 * read, so a test reads them once to forget the preparation and again to see the effect. The
 * fixture lets outer services answer at once; some tests put promises in their place to decide the
 * order themselves.
 */
#include "module/app/world-network/lobby/WorldConnector.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-network/testing/FakeGameServer.h"

namespace VezeZurozu::Net::World {
namespace {

using engine::RpcStatus;
using qwpb::DivisionEvent;
using Status = Connector::Status;

/// Notes what it hears; keeps the last invitation's answer.
struct Listener : Connector::ILobbyHandlers {
    std::vector<std::string> heard;
    std::vector<Invited> invitations;

    void OnConnected(Status status, const std::string& error) override {
        // The number is that of Connector::Status. A good connection gives "connected 2 ", with
        // the blank in front of the empty error.
        heard.push_back("connected " + std::to_string(int(status)) + " " + error);
    }
    void OnDisconnected(qwcommonpb::BanishReason reason) override {
        heard.push_back("removed " + std::to_string(reason));
    }
    void OnDisconnect() override { heard.emplace_back("leaving"); }
    void OnInvited(const Invited& invitation) override {
        heard.push_back("invited by " + invitation.hostName);
        invitations.push_back(invitation);
    }
    void OnException(const RpcStatus& status, const std::string& user) override {
        // Detail and user follow each other without a blank. For a lost line the user is empty, so
        // Unavailable with "down" reads "failed 14 down".
        heard.push_back("failed " + std::to_string(status.code) + " " + status.detail + user);
    }
    void OnJoinFailed(const RpcStatus& status, const std::string& user) override {
        heard.push_back("not with " + user + ": " + status.detail);
    }
    void SendErrorLog(const std::string& code) override { heard.push_back("logged " + code); }
};

class WorldConnectorTest : public testing::Test {
protected:
    WorldConnectorTest() {
        Account::SetId("me");
        QuveloService::SetVersion("2.10.0");
        Net::LiveConfig config;
        config.name = "world";
        config.gameServer = "start.quvelo.example:1,kr";
        config.Save(QuveloRuntimeSettings::Active().worldAPIHost);
        // Answers at once, so Connect gets to the stream within its 0.1 seconds. A test that needs
        // the moment before puts a promise here.
        ServiceLayer::Now().getServer = [](auto&&...) {
            return engine::Answer<std::string>(std::string("game.quvelo.example:1"));
        };
        ServiceLayer::Now().loadWorldCatalogue = [] { return NoCatalogue(); };
        connector->serverSetting = engine::Make<ServerSetting>();
        connector->streamDispatcher = engine::Make<StreamDispatcher>();
        connector->streamDispatcher->serverSetting = connector->serverSetting;
        connector->streamDispatcher->events = {
            engine::Make<ExitEvent>(), engine::Make<InviteEvent>(),
            engine::Make<AcceptInviteEvent>(), engine::Make<RoomInfoEvent>()};
        connector->SetLobbyHandlers(&listener);
    }
    // Close runs here and isn't left to the members: listener is declared last and so destroyed
    // first, while the connector would still have its address.
    ~WorldConnectorTest() override { connector->Close(); }
    static engine::Routine NoCatalogue() { co_return; }

    // Leaves the connector at Connecting. The stream is asked for but not opened, so a test can
    // let it fail before or after Open.
    void Connect() {
        engine::Dispatcher::Start(connector->ConnectCoroutine({}), *connector);
        frame.Run(0.1);
    }
    FakeStream& Stream() { return server.Stream(QCommon::Enter); }
    void PushRoom() {
        DivisionEvent event;
        event.set_eventtype(qwpb::ET_RoomInfo);
        event.mutable_room()->set_id("lobby");
        Push(event);
    }
    void Push(const DivisionEvent& event) {
        Stream().Push(event);
        frame.Run(0.1);
    }
    void PushExit(qwcommonpb::BanishReason reason) {
        DivisionEvent event;
        event.set_eventtype(qwpb::ET_Self_Exit);
        event.set_sender("me");
        event.set_banishreason(reason);
        Push(event);
    }
    // Id and name are the same here, so the given host is both the one looked up in the lists and
    // the one in the listener's line.
    void PushInvitation(const std::string& host, const std::string& room) {
        DivisionEvent event;
        event.set_eventtype(qwpb::ET_Invited);
        auto& info = *event.mutable_inviteinfo();
        info.set_sender(host);
        info.set_quveloname(host);
        info.set_toregion("kr");
        info.set_toserveraddr("room.quvelo.example:5");
        info.set_toroomid(room);
        info.set_playtype(qwcommonpb::RoomPlayType_Enum_Player);
        Push(event);
    }
    // The assertion ends only this helper, not the test that called it. Heard drops the line about
    // the connection, so that tests begin with an empty list.
    void ConnectFully() {
        Connect();
        Stream().Open();
        PushRoom();
        ASSERT_EQ(connector->status(), Status::Connected);
        Heard();
    }
    std::vector<std::string> Heard() { return std::exchange(listener.heard, {}); }
    using Lines = std::vector<std::string>;

    engine::TestWorld frame;
    FakeGameServer server;
    engine::Shared<Connector> connector = engine::Make<Connector>();
    Listener listener;
};

TEST_F(WorldConnectorTest, IsConnectedOnceTheLobbyHasToldAboutItself) {
    Connect();
    EXPECT_EQ(connector->status(), Status::Connecting);
    Stream().Open();
    // An open stream isn't enough: a whole second passes after Open, and the state stays
    // Connecting until the room's event comes.
    frame.Run(1);
    EXPECT_EQ(connector->status(), Status::Connecting);
    PushRoom();
    EXPECT_EQ(Heard(), Lines{"connected 2 "});
    EXPECT_EQ(connector->serverSetting->Region(), "kr");
}

TEST_F(WorldConnectorTest, EverySequenceEndsAndTellsHow) {
    struct Case {
        std::function<void()> happens;
        Lines heard;
    };
    // The first two end the stream before it opens, the next two after that, and the last lets it
    // hang. Unavailable (14) and the timeout (4) give status 7 with the name of the code; Unknown
    // (2) gives status 8 with the detail. A plain End after Open arrives as Unknown with EOF, thus
    // "failed 2 EOF" and "connected 8 EOF".
    const Case cases[] = {
        {[&] { Stream().End({RpcStatus::Unavailable, "down", {}}); },
         {"failed 14 down", "connected 7 Unavailable"}},
        {[&] { Stream().End({RpcStatus::Unknown, "10001", {}}); },
         {"failed 2 10001", "connected 8 10001"}},
        {[&] {
             Stream().Open();
             frame.Run(0.1);
             Stream().End();
         },
         {"failed 2 EOF", "connected 8 EOF"}},
        {[&] {
             Stream().Open();
             frame.Run(0.1);
             Stream().End({RpcStatus::Unknown, "Stream removed", {}});
         },
         {"failed 2 Stream removed", "connected 8 Stream removed"}},
        {[&] { frame.Run(60); }, {"failed 4 ", "connected 7 DeadlineExceeded"}},
    };
    for (const Case& each : cases) {
        Connect();
        each.happens();
        frame.Run(0.2);
        EXPECT_EQ(Heard(), each.heard);
        EXPECT_FALSE(connector->CheckConnection(true));
        connector->Close();
        connector->SetLobbyHandlers(&listener);
    }
}

TEST_F(WorldConnectorTest, AnOldApplicationDoesNotStay) {
    Net::LiveConfig config = Net::LiveConfig::current(QuveloRuntimeSettings::Active().worldAPIHost);
    config.minVersion = "2.11";
    config.Save(QuveloRuntimeSettings::Active().worldAPIHost);
    Connect();
    Stream().Open();
    PushRoom();
    EXPECT_EQ(Heard(), Lines{"connected 5 NeedAppUpdate"});
    EXPECT_TRUE(Stream().cancelled);
    // Versions are compared number by number: 2.9.5 is below the application's 2.10.0, though as
    // text it would be above. An empty minimum demands nothing.
    EXPECT_TRUE(Connector::CheckMapVersion("2.9.5"));
    EXPECT_TRUE(Connector::CheckMapVersion(""));
}

TEST_F(WorldConnectorTest, TheServerMayRemoveTheUser) {
    ConnectFully();
    PushExit(qwcommonpb::BR_Duplicated);
    // A removal gives one line only: the end of the stream must not be reported as a lost
    // connection on top of it.
    EXPECT_EQ(Heard(), Lines{"removed 10"});
    EXPECT_EQ(connector->lastError(), "90003");
    EXPECT_TRUE(Stream().cancelled);
}

TEST_F(WorldConnectorTest, LeavingEndsOnceWhateverTheServerDoes) {
    // In turn: the stream breaks before the exit is answered, the server confirms the exit by its
    // event, the stream ends plainly, it ends with an error, or nothing comes at all. In the last
    // case 3 and then 4 seconds pass, so a time limit has to end the leaving.
    const std::function<void()> answers[] = {
        [&] {
            Stream().End({RpcStatus::Unavailable, "", {}});
            server.Answer(QCommon::Exit, [](const auto&) { return qwpb::ResExit(); });
        },
        [&] { PushExit(qwcommonpb::BR_SelfExit); },
        [&] { Stream().End(); },
        [&] { Stream().End({RpcStatus::Unavailable, "", {}}); },
        [&] { frame.Run(3); },
    };
    for (const auto& answer : answers) {
        ConnectFully();
        int left = 0;
        connector->Disconnect([&] { ++left; });
        frame.Run(0.1);
        // Nothing has confirmed the exit yet, so the callback must still wait. Later the count
        // must be exactly 1, which also catches a second call by a late event or the time limit.
        EXPECT_EQ(left, 0);
        answer();
        frame.Run(4);
        EXPECT_EQ(left, 1);
        EXPECT_EQ(connector->status(), Status::None);
        EXPECT_EQ(Heard(), Lines{"leaving"});
        connector->SetLobbyHandlers(&listener);
    }
}

TEST_F(WorldConnectorTest, ALogOutInTheMiddleOfAnEntryLeadsNowhere) {
    // Holds the entry at the point where it waits for the server's address. The log-out comes in
    // between, and the address arrives only after it.
    engine::Promise<std::string> game;
    ServiceLayer::Now().getServer = [&](auto&&...) { return game.Answer(); };
    Connect();
    connector->DisconnectAndReset();
    game.Give(std::string("game.quvelo.example:1"));
    // Longer than the 60 seconds after which a connection is given up, so a timer left over from
    // the entry would be heard.
    frame.Run(61);
    EXPECT_EQ(Heard(), Lines{});
    EXPECT_TRUE(server.calls.empty());
    EXPECT_EQ(connector->status(), Status::None);
    EXPECT_EQ(Account::id(), "defaultId");
}

TEST_F(WorldConnectorTest, ALogOutLeavesTheLobbyEvenIfTheServerDoesNotAnswer) {
    ConnectFully();
    // The exit request fails and no exit event follows. The log-out must be complete after 0.1
    // seconds all the same, so it can't depend on the server.
    server.Answer(QCommon::Exit,
                  [](const auto&) { return engine::Error{"", RpcStatus::Unavailable}; });
    connector->DisconnectAndReset();
    frame.Run(0.1);
    EXPECT_EQ(connector->status(), Status::None);
    EXPECT_TRUE(Stream().cancelled);
    EXPECT_EQ(Account::id(), "defaultId");
}

TEST_F(WorldConnectorTest, ALogOutEndsTheChangeOfTheRegion) {
    ConnectFully();
    server.Answer(QCommon::Exit, [](const auto&) { return qwpb::ResExit(); });
    std::string result;
    engine::Dispatcher::Start(
        connector->SwitchRegion(true, [&](bool done) { result = done ? "done" : "failed"; }),
        *connector);
    frame.Run(0.1);
    connector->DisconnectAndReset();
    frame.Run(0.1);
    // The exit that the change of the region was waiting for comes after the log-out. It must not
    // carry the change on, so the result stays "failed".
    PushExit(qwcommonpb::BR_SelfExit);
    EXPECT_EQ(result, "failed");
    EXPECT_FALSE(connector->isGlobal());
    EXPECT_EQ(connector->status(), Status::None);
}

TEST_F(WorldConnectorTest, ARegionThatCannotBeReachedIsNotKept) {
    ConnectFully();
    server.Answer(QCommon::Exit, [](const auto&) { return qwpb::ResExit(); });
    std::string result;
    auto choose = [&](bool global) {
        engine::Dispatcher::Start(
            connector->SwitchRegion(global, [&](bool done) { result = done ? "done" : "failed"; }),
            *connector);
        frame.Run(0.1);
        // Confirms the exit from the old region. The run after it gives the connector time to ask
        // for the next stream, which the test then lets fail or open.
        PushExit(qwcommonpb::BR_SelfExit);
        frame.Run(0.1);
    };
    choose(true);
    Stream().End({RpcStatus::Unavailable, "", {}});
    frame.Run(0.1);
    EXPECT_EQ(result, "failed");
    EXPECT_FALSE(connector->isGlobal());
    connector->SetLobbyHandlers(&listener);
    ConnectFully();
    choose(true);
    Stream().Open();
    PushRoom();
    EXPECT_EQ(result, "done");
    EXPECT_TRUE(connector->isGlobal());
    EXPECT_EQ(Account::metadata()[1].second, "global");
}

TEST_F(WorldConnectorTest, AnAnswerBelongsToItsInvitation) {
    ConnectFully();
    LobbyFeatures::Now().inviteMode = [] { return InviteMode::ALL; };
    PushInvitation("ann", "ann's");
    PushInvitation("bob", "bob's");
    EXPECT_EQ(Heard(), (Lines{"invited by ann", "invited by bob"}));
    server.Names();
    // Bob's offer has removed Ann's, so her answer is no longer for the latest and sends nothing;
    // the server would count it as Bob's.
    listener.invitations[0].reply(qwcommonpb::Decline);
    frame.Run(0.1);
    EXPECT_EQ(server.Names(), Lines{});
    server.Answer(QWorld::AcceptInvite, [](const auto&) { return qwpb::ResAcceptInvite(); });
    listener.invitations[1].reply(qwcommonpb::Accept);
    frame.Run(0.1);
    // The acceptance is asked first, and the lobby is left only after the server has agreed.
    EXPECT_EQ(server.Names(), (Lines{"AcceptInvite", "Exit"}));
    EXPECT_EQ(NativePreference::GetString("Invited"), "kr|room.quvelo.example:5|bob's|Player");
    EXPECT_EQ(Connector::referrerInfo()->type, ReferrerType::INVITE);
    // Reading with true deletes the record, so the second read finds nothing.
    EXPECT_EQ(Connector::GetInvitationData(true)->division, "bob's");
    EXPECT_FALSE(Connector::GetInvitationData(true));
}

TEST_F(WorldConnectorTest, StrangersAreRefusedUnlessTheUserTakesAll) {
    ConnectFully();
    // Only Ann is followed, so Eve is refused before the block list matters.
    ServiceLayer::Now().getFollowingList = [] { return engine::Answer<Lines>(Lines{"ann"}); };
    PushInvitation("ann", "ann's");
    EXPECT_EQ(Heard(), Lines{"invited by ann"});
    PushInvitation("eve", "eve's");
    EXPECT_EQ(Heard(), Lines{});
    EXPECT_EQ(server.Last(QWorld::AcceptInvite).accept(), qwcommonpb::BlockOption);
    // Ann's stays open.
    listener.invitations[0].reply(qwcommonpb::Accept);
    frame.Run(0.1);
    EXPECT_EQ(server.Last(QWorld::AcceptInvite).accept(), qwcommonpb::Accept);
}

TEST_F(WorldConnectorTest, AnAnswerWaitsForTheLookAtNewerInvitations) {
    ConnectFully();
    LobbyFeatures::Now().inviteMode = [] { return InviteMode::ALL; };
    struct Case {
        std::vector<BlockedUser> blocked;
        qwcommonpb::AcceptType answer;
        Lines sent;
    };
    // Whom the user never sees, Ann's is the latest again; else the server would take it for an answer to Eve.
    const Case cases[] = {
        {{}, qwcommonpb::Decline, {}},
        {{{.userId = "eve"}}, qwcommonpb::Decline, {"AcceptInvite", "AcceptInvite"}},
        {{{.userId = "eve"}}, qwcommonpb::Accept, {"AcceptInvite", "AcceptInvite"}}};
    for (const Case& each : cases) {
        // An empty list that is already known lets Ann through at once. The Reset after her makes
        // each invitation from Eve wait for the promise.
        BlockUserRegistry::Set({});
        PushInvitation("ann", "ann's");
        BlockUserRegistry::Reset();
        engine::Promise<std::vector<BlockedUser>> blocked;
        ServiceLayer::Now().findMyBlockingList = [&blocked] { return blocked.Answer(); };
        // Two from Eve, so that one of the refused isn't the latest. If she is blocked, the first
        // is only removed, the second is refused at the server, and then Ann's answer follows: two
        // requests, not three. If she isn't, her offers remove Ann's, whose answer is dropped.
        for (int i = 0; i < 2; ++i) PushInvitation("eve", "eve's");
        server.Names();
        auto ann = std::ranges::find(listener.invitations, "ann",
                                     &Connector::ILobbyHandlers::Invited::host);
        ASSERT_NE(ann, listener.invitations.end());
        ann->reply(each.answer);
        frame.Run(0.1);
        EXPECT_EQ(server.Names(), Lines{});
        blocked.Give(each.blocked);
        frame.Run(0.1);
        EXPECT_EQ(server.Names(), each.sent);
        if (!each.sent.empty()) EXPECT_EQ(server.Last(QWorld::AcceptInvite).accept(), each.answer);
        listener.invitations.clear();
    }
}

TEST_F(WorldConnectorTest, TheLatestInvitationCountsWhoeverIsKnownFirst) {
    ConnectFully();
    LobbyFeatures::Now().inviteMode = [] { return InviteMode::ALL; };
    BlockUserRegistry::Reset();
    std::vector<engine::Promise<std::vector<BlockedUser>>> lists;
    // Each invitation gets a promise of its own in the order of arrival: 0 is Ann's, 1 is Bob's.
    ServiceLayer::Now().findMyBlockingList = [&lists] { return lists.emplace_back().Answer(); };
    PushInvitation("ann", "ann's");
    PushInvitation("bob", "bob's");
    // Bob is known first, and his offer removes Ann's from the list. When her check ends she isn't
    // found there any more, so she is not offered, and invitations[0] below is Bob's.
    for (const size_t known : {1, 0}) {
        lists.at(known).Give(std::vector<BlockedUser>());
        frame.Run(0.1);
    }
    EXPECT_EQ(Heard(), Lines{"invited by bob"});
    server.Names();
    server.Answer(QWorld::AcceptInvite, [](const auto&) { return qwpb::ResAcceptInvite(); });
    listener.invitations[0].reply(qwcommonpb::Accept);
    frame.Run(0.1);
    EXPECT_EQ(server.Names(), (Lines{"AcceptInvite", "Exit"}));
}

TEST_F(WorldConnectorTest, AFullRoomOffersTheOtherRoleOnce) {
    auto& canvas = frame.Create("Canvas");
    canvas.Add<engine::Canvas>();
    TemplateFactory::templateCanvas() = canvas;
    ConnectFully();
    LobbyFeatures::Now().inviteMode = [] { return InviteMode::ALL; };
    PushInvitation("ann", "ann's");
    // The same error comes for each role: the first time it leads to the question about the other
    // role, the second time to the notice that the room is full.
    server.Answer(QWorld::AcceptInvite,
                  [](const auto&) { return engine::Error{"10062", RpcStatus::Unknown}; });
    connector->ReplyInvitation(qwcommonpb::Accept);
    auto answer = [&] {
        frame.Run(0.5);
        auto* box = engine::Scenes::First<MessageBox>();
        ASSERT_TRUE(box);
        box->OnOk();
        frame.Run(0.5);
    };
    server.Names();
    answer();
    EXPECT_EQ(server.Names(), Lines{"AcceptInvite"});
    EXPECT_EQ(server.Last(QWorld::AcceptInvite).playtype(),
              qwcommonpb::RoomPlayType_Enum_Spectator);
    answer();
    // Closing the notice sends nothing more, so the other role is offered once. A full room isn't
    // reported through OnJoinFailed either.
    EXPECT_EQ(server.Names(), Lines{});
    EXPECT_EQ(Heard(), Lines{"invited by ann"});
}

TEST_F(WorldConnectorTest, WhoTurnsBackOnTheWayAndChoosesAnotherRoomComesThereAlone) {
    ConnectFully();
    Connector::SetInvitationData(
        {"kr", "room.quvelo.example:5", "bob's", qwcommonpb::RoomPlayType_Enum_Player});
    QuveloFollowUser ann;
    ann.userId = "ann";
    Connector::SetInvites({ann});
    connector->EnterRoom("room.quvelo.example:5", "beach7", qwcommonpb::RoomPlayType_Enum_Player,
                         "");
    frame.Run(0.1);
    // The exit isn't confirmed in this test. The records are written before the lobby is left, so
    // they can be checked already.
    EXPECT_EQ(Connector::selectedMapInfo()->division, "beach7");
    EXPECT_FALSE(Connector::GetInvitationData(false));
    EXPECT_TRUE(Connector::invites().empty());
}

TEST_F(WorldConnectorTest, AQuickEntryGoesThroughTheLobbysExit) {
    ConnectFully();
    BlockUserRegistry::Set({});
    server.Answer(QCommon::Exit, [](const auto&) { return qwpb::ResExit(); });
    server.Answer(QWorld::QuickEnterRoom, [](const auto&) {
        qwpb::ResQuickEnterRoom found;
        found.set_serveraddress("room.quvelo.example:5");
        found.set_divisionid("beach7");
        found.set_mapcode("map/Beach");
        return found;
    });
    bool found = false;
    connector->QuickEnterRoom({}, ReferrerType::QUICK, [&](bool result) { found = result; });
    frame.Run(0.1);
    EXPECT_TRUE(found);
    PushExit(qwcommonpb::BR_SelfExit);
    // EnterRoom gets the address from the dispatcher, which the search has pointed to the server
    // named in the answer.
    EXPECT_EQ(Connector::selectedMapInfo()->address, "room.quvelo.example:5");
    EXPECT_EQ(Connector::selectedMapInfo()->division, "beach7");
    EXPECT_EQ(Connector::selectedMapKey(), "map/Beach");
    EXPECT_EQ(Connector::referrerInfo()->type, ReferrerType::QUICK);
    EXPECT_EQ(connector->status(), Status::None);
}

TEST_F(WorldConnectorTest, ALostLobbyComesBackBeforeARoomIsSearched) {
    ServiceLayer::Now().worldCatalogue = [] {
        return *engine::Json::Parse(R"({"json": {"useReconnectLobbyAndroid": {"real": true}}})");
    };
    ConnectFully();
    BlockUserRegistry::Set({});
    server.Answer(QWorld::QuickEnterRoom, [](const auto&) { return qwpb::ResQuickEnterRoom(); });
    std::string result;
    // Loses the lobby and searches at once. The half second lets the new connection start, whose
    // stream the test then opens or ends.
    auto search = [&] {
        Stream().End({RpcStatus::Unavailable, "down", {}});
        frame.Run(0.1);
        EXPECT_EQ(connector->status(), Status::GrpcError);
        server.Names();
        connector->QuickEnterRoom({}, ReferrerType::QUICK,
                                  [&](bool found) { result = found ? "found" : "none"; });
        frame.Run(0.5);
    };
    search();
    Stream().Open();
    PushRoom();
    EXPECT_EQ(connector->status(), Status::Connected);
    frame.Run(3);
    EXPECT_EQ(server.Names(), Lines{"QuickEnterRoom"});
    // An answer without a division counts as no room. The exchange clears the text, so the "none"
    // of the second round can't be left over from this one.
    EXPECT_EQ(std::exchange(result, ""), "none");
    EXPECT_FALSE(BlockUserRegistry::Initialized());

    search();
    Stream().End({RpcStatus::Unavailable, "still down", {}});
    frame.Run(4);
    // The lobby didn't come back, so no search is sent; the caller still hears the result and no
    // cover stays.
    EXPECT_EQ(server.Names(), Lines{});
    EXPECT_EQ(result, "none");
    EXPECT_FALSE(Loading::HasLoading());
}

TEST_F(WorldConnectorTest, TheOnlineStateWaitsForTheLobby) {
    // Both are set before there is a lobby. The state is read when it is sent, so the last one
    // goes out.
    connector->SetOnlineState("shop");
    connector->SetOnlineState("game");
    frame.Run(0.1);
    ConnectFully();
    frame.Run(0.1);
    EXPECT_EQ(server.Last(QCommon::SetOnlineStatus).onlinestatus(), "game");
    // The empty state takes back the last one set, so "shop" counts again.
    connector->SetOnlineState("");
    frame.Run(0.1);
    EXPECT_EQ(server.Last(QCommon::SetOnlineStatus).onlinestatus(), "shop");
    EXPECT_EQ(connector->GetOnlineState(), "shop");
}

}  // namespace
}  // namespace VezeZurozu::Net::World
