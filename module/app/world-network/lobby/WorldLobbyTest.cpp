/*
 * Runs the real lobby between a server and a shell that the tests play, and checks what it asks of
 * the one and tells the other. Connect goes the shell's way: it asks for a connection, opens the
 * stream and pushes the first room event, after which the lobby counts as connected. Tests then
 * push events or end streams and let the world's time run, often for six seconds, just over the
 * five between two tries. Reading the shell's calls also empties them, so a bare Heard() drops
 * what came before.
 */
#include "module/app/world-network/lobby/WorldLobby.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/base/OfUser.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/SceneChange.h"
#include "module/app/shell/Module.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/lobby/NativeProxyWorld.h"
#include "module/app/world-network/testing/FakeGameServer.h"

namespace {

using namespace VezeZurozu::Net;
using Lines = std::vector<std::string>;

/// The module with a user whose avatar may enter worlds, before a server that the test plays.
class WorldLobbyTest : public testing::Test {
protected:
    WorldLobbyTest() {
        world.Step();
        QuveloUserInfo& user = QuveloUserInfo::Instance();
        QuveloRuntimeSettings::SetAuthToken("token");
        user.userId = "me";
        user.characterId = "c1";
        QuveloService::SetVersion("2.10.0");
        QuveloRuntimeSettings::Active().worldWebHost = "https://web.quvelo.example";
        QuveloRuntimeSettings::Active().worldAPIHost = "world";
        // The path has to fit the settings above: the version 2.10.0 stands in it whole, and once
        // more without its dots as 2100.
        world.http.Answer(
            "/world/config/world2100?platform=Android&version=2.10.0&language=English",
            R"({"name": "world", "gameServer": "start.quvelo.example:1,kr"})");
        // Takes arguments of any kind and number and names the same server each time.
        ServiceLayer::Now().getServer = [](auto&&...) {
            return engine::Answer<std::string>(std::string("game.quvelo.example:1"));
        };
        World::LobbyFeatures::Now().inviteMode = [] { return World::InviteMode::ALL; };
        // Drops what the shell was told during start-up.
        world.shell.Calls();
    }
    // Closes the connection while the fake server and the world still exist, as members end only
    // after this body.
    ~WorldLobbyTest() override { WorldLobby::TheConnector().Close(); }
    engine::ShellValue Ask(const std::string& method, std::vector<engine::ShellValue> values) {
        return world.shell.CallModuleWith("world.NativeProxyWorldHandler." + method,
                                          std::move(values));
    }
    /// What the shell hears of worlds.
    Lines Heard() {
        Lines lines = world.shell.Calls();
        // Leaves the answers to the "connect" callback and the calls to the world's handlers.
        // Other callbacks, such as "quick", are dropped, so tests that need them read the shell's
        // calls themselves.
        std::erase_if(lines, [](const std::string& line) {
            return !line.starts_with("connect.") && !line.starts_with("world.");
        });
        return lines;
    }
    // Looked up at each use, because every new try has a stream of its own.
    FakeStream& Stream() { return server.Stream(QCommon::Enter); }
    void Push(const std::function<void(qwpb::DivisionEvent&)>& fill) {
        qwpb::DivisionEvent event;
        fill(event);
        // The event is handled while the world runs, so what it causes can be checked as soon as
        // Push returns.
        Stream().Push(event);
        world.Run(0.1);
    }
    void Connect() {
        Ask("connection", {world.shell.Callback("connect")});
        // The login comes first, and there is no stream to open until it is through.
        world.Run(0.2);
        Stream().Open();
        Push([](qwpb::DivisionEvent& event) {
            event.set_eventtype(qwpb::ET_RoomInfo);
            event.mutable_room()->set_id("lobby");
        });
    }

public:
    void Invite(const std::string& host) {
        Push([&host](qwpb::DivisionEvent& event) {
            event.set_eventtype(qwpb::ET_Invited);
            event.mutable_inviteinfo()->set_sender(host);
            event.mutable_inviteinfo()->set_toserveraddr("room.quvelo.example:5");
            event.mutable_inviteinfo()->set_toroomid(host + "'s");
            event.mutable_inviteinfo()->set_playtype(qwcommonpb::RoomPlayType_Enum_Player);
        });
    }
    /// Looked up until the line breaks.
    void InviteUnknown(const std::string& host) {
        // The registry forgets what it knew, so the sender has to be looked up. The promise is
        // never kept, and the lambda holds on to it, so the invitation stays undecided for the
        // rest of the test.
        BlockUserRegistry::Reset();
        const engine::Promise<std::vector<BlockedUser>> unanswered;
        ServiceLayer::Now().findMyBlockingList = [unanswered] { return unanswered.Answer(); };
        Invite(host);
    }
    void BreakLine() { Stream().End({engine::RpcStatus::Unknown, "Stream removed", {}}); }
    /// Answers the latest call at last.
    void LetIn() {
        // Fits a test that has left AcceptInvite without an answer, so that this call is still
        // open and is the last one.
        server.calls.back().promise.Give(
            engine::RpcReply{{}, Wire::Encode(qwpb::ResAcceptInvite())});
        world.Run(0.1);
    }

protected:
    // Stands before the server, so it is made first and ends last.
    engine::TestWorld world{ModuleOptions()};
    FakeGameServer server;
};

TEST_F(WorldLobbyTest, TheShellConnectsAndHearsOfInvitations) {
    Connect();
    // 2 is the number of Connected. It comes once, although connecting takes several steps.
    EXPECT_EQ(Heard(), Lines{"connect.onConnectionCallback(2)"});
    EXPECT_EQ(Ask("connectorStatus", {}), engine::ShellValue(2));
    Push([](qwpb::DivisionEvent& event) {
        event.set_eventtype(qwpb::ET_Invited);
        event.mutable_inviteinfo()->set_sender("friend");
        event.mutable_inviteinfo()->set_quveloname("Mina");
        event.mutable_inviteinfo()->set_toserveraddr("room.quvelo.example:5");
    });
    // An invitation makes exactly one call to the shell.
    EXPECT_EQ(Heard().size(), 1U);
}

TEST_F(WorldLobbyTest, ABrokenLineIsTriedFiveTimesMore) {
    Connect();
    size_t before = server.streams.size();
    // Each round lasts longer than the wait of five seconds, so one try fits into it. The new
    // streams are never opened, and the count isn't set back. Rounds one to five each bring a
    // stream, the sixth reaches the limit, and the last two show that it stays quiet.
    for (int i = 0; i < 8; ++i) {
        Stream().End({engine::RpcStatus::Unavailable, "", {}});
        world.Run(6);
    }
    EXPECT_EQ(server.streams.size() - before, 5U);
}

TEST_F(WorldLobbyTest, WhoLooksForARoomDuringAnOutageDoesntEndTheLobbysOwnTries) {
    ServiceLayer::Now().worldCatalogue = [] {
        return *engine::Json::Parse(R"({"json": {"useReconnectLobbyAndroid": {"real": true}}})");
    };
    Connect();
    size_t before = server.streams.size();
    Stream().End({engine::RpcStatus::Unavailable, "", {}});
    world.Run(0.1);
    server.isReachable = false;
    // Asked 0.1 seconds into the wait, while the lobby's timer is still running. The seven seconds
    // that follow are enough for that one try, but not for another after it.
    Ask("quickEnter", {0, "", "", 0, world.shell.Callback("enter")});
    world.Run(7);
    EXPECT_EQ(server.streams.size() - before, 1U);
}

TEST_F(WorldLobbyTest, TheShellsListsLeadToEveryServer) {
    Connect();
    // The values are region, address, division, role, referrer and map version. The address isn't
    // the one that getServer names, so the lobby can know it only from this call.
    Ask("enterRoom", {"kr", "room7.elsewhere.example:5", "beach7", 1, 0, ""});
    EXPECT_TRUE(KnownServers::Knows("room7.elsewhere.example:5"));
}

TEST_F(WorldLobbyTest, AServerThatBeganAnewIsEnteredWithANewToken) {
    Connect();
    // A first break and a successful return to the stream, so that the second break meets a lobby
    // that has already tried again.
    Stream().End({engine::RpcStatus::Unavailable, "", {}});
    world.Run(6);
    // Drops the names of the calls so far, so that the login of Connect isn't counted below.
    server.Names();
    // The old login may have run out long ago.
    QuveloRuntimeSettings::SetAuthToken("renewed");
    Stream().End({engine::RpcStatus::Unauthenticated, "no token", {}});
    world.Run(6);
    // Exactly one new login, and with the user's present token: a remembered one would still be
    // "token".
    EXPECT_EQ(std::ranges::count(server.Names(), std::string("ServerToken")), 1);
    EXPECT_EQ(server.Last(QCommon::ServerToken).token(), "renewed");
}

TEST_F(WorldLobbyTest, ALobbyThatTheServerClosesIsEnteredAgain) {
    Connect();
    size_t before = server.streams.size();
    // Ends without an error, which isn't a reason to stay away: one try follows after five
    // seconds.
    Stream().End();
    world.Run(6);
    EXPECT_EQ(server.streams.size() - before, 1U);
}

TEST_F(WorldLobbyTest, ARoomHasTheConnectionForItself) {
    Connect();
    // The server hasn't let the user go when the room is entered.
    WorldLobby::Instance().DisconnectWorld(false);
    // The server gives no answer to the leaving here, so Disconnect alone keeps the stream open.
    // Only GiveWay cuts it.
    world.Run(0.1);
    EXPECT_FALSE(Stream().cancelled);
    WorldLobby::Instance().GiveWay();
    EXPECT_TRUE(Stream().cancelled);

    SceneChange::EnterArea("worldload", "worldunload");
    size_t before = server.streams.size();
    Heard();
    Ask("connection", {world.shell.Callback("connect")});
    world.Run(1);
    // 0 is None. In a room the request is answered with the status as it is, and no stream is
    // opened.
    EXPECT_EQ(Heard(), Lines{"connect.onConnectionCallback(0)"});
    EXPECT_EQ(server.streams.size(), before);
}

TEST_F(WorldLobbyTest, WhomAnotherDeviceHasReplacedStaysOutUntilTheyWantARoomHere) {
    ServiceLayer::Now().worldCatalogue = [] {
        return *engine::Json::Parse(R"({"json": {"useReconnectLobbyAndroid": {"real": true}}})");
    };
    Connect();
    const size_t before = server.streams.size();
    // The way the server tells a user that another device has taken their place: their own exit,
    // with BR_Duplicated as the reason.
    Push([](qwpb::DivisionEvent& event) {
        event.set_eventtype(qwpb::ET_Self_Exit);
        event.set_sender("me");
        event.set_banishreason(qwcommonpb::BR_Duplicated);
    });
    Heard();
    // The shell asks every few seconds, and so does the way home out of a room that the other device has taken.
    for (int i = 0; i < 3; ++i) {
        Ask("connection", {world.shell.Callback("connect")});
        WorldLobby::Instance().ConnectWorld(WorldLobby::Flags());
        // Longer than the wait between two tries, so a timer that had been started would show as a
        // new stream.
        world.Run(6);
    }
    // Six requests but three answers: ConnectWorld with flags brings no callback, and the shell's
    // has been used up by then. 8 is the status that a replaced connector keeps.
    EXPECT_EQ(Heard(), Lines(3, "connect.onConnectionCallback(8)"));
    EXPECT_EQ(server.streams.size(), before);

    // The user's own wish for a room ends the staying out, and one stream is opened.
    Ask("quickEnter", {0, "", "", 0, world.shell.Callback("enter")});
    world.Run(1);
    EXPECT_EQ(server.streams.size(), before + 1);
}

TEST_F(WorldLobbyTest, AGuestWhoSignsInIsHimselfInTheLobbyToo) {
    Connect();
    EXPECT_EQ(server.Last(QCommon::ServerToken).accountid(), "me");
    const std::string service = "service.NativeProxyServiceHandler.";
    // The token comes before the user, so that it is there when the change of user leads to a new
    // login.
    world.shell.CallModule(service + "setAuthToken", "dora's");
    world.shell.CallModule(service + "setAccountUser",
                           R"({"user":{"userId":"dora","isRegistered":true,"characterId":"c2"}})");
    world.Run(1);
    auto login = server.Last(QCommon::ServerToken);
    EXPECT_EQ(login.accountid(), "dora");
    EXPECT_EQ(login.token(), "dora's");
    // This is the latest stream, the one of the second login, and it has to stay open.
    EXPECT_FALSE(Stream().cancelled);
}

TEST_F(WorldLobbyTest, APartyKeepsItsToken) {
    // The lobby knows a party by the name of the active scene, so the scene must be called "game"
    // and be made active. Loading it beside the others isn't enough.
    auto party = engine::Scenes::Load(engine::Make<engine::Template>(world.Create("Party")), "game",
                                      engine::Scenes::Mode::Add);
    ASSERT_TRUE(world.RunUntil([&party] { return party.Ready(); }));
    ASSERT_TRUE(party.Get());
    engine::Scenes::SetActive(*party.Get());
    Heard();
    Ask("connection", {world.shell.Callback("connect")});
    world.Run(1);
    EXPECT_EQ(Heard(), Lines{"connect.onConnectionCallback(0)"});
    // No stream at all, since the test never connected before the party.
    EXPECT_TRUE(server.streams.empty());
}

TEST_F(WorldLobbyTest, TheLobbyComesWithTheUsersAvatar) {
    QuveloUserInfo::Instance().characterId = "";
    // Without an avatar the request is only kept. It gets no answer, and nothing goes to the
    // server.
    Ask("connection", {world.shell.Callback("connect")});
    world.Run(1);
    EXPECT_TRUE(server.streams.empty());
    QuveloUserInfo::Instance().characterId = "c1";
    // Nobody asks again: the lobby notices the avatar by itself and takes up the waiting request.
    world.Run(0.2);
    Stream().Open();
    Push([](qwpb::DivisionEvent& event) {
        event.set_eventtype(qwpb::ET_RoomInfo);
        event.mutable_room()->set_id("lobby");
    });
    // The callback of the first request has survived the wait and hears the outcome.
    EXPECT_EQ(Heard(), Lines{"connect.onConnectionCallback(2)"});
}

TEST_F(WorldLobbyTest, EachAnswerCountsForItsOwnInvitation) {
    std::vector<std::shared_ptr<engine::ShellHandler>> questions;
    world.shell.Answer("onInvite", [&](std::span<const engine::ShellValue> values) {
        // The fifth value is the handler by which the shell answers. It is kept, so the test can
        // answer late and in any order.
        questions.push_back(values[4].To<std::shared_ptr<engine::ShellHandler>>());
        return engine::ShellValue();
    });
    server.Answer(QWorld::AcceptInvite, [](const auto&) { return qwpb::ResAcceptInvite(); });
    Connect();
    for (const char* friendly : {"ann", "bob"}) Invite(friendly);
    ASSERT_EQ(questions.size(), 2U);
    Heard();
    // The division of the stored invitation is the sender's name with "'s", so it tells whose
    // invitation was accepted, or "none".
    auto room = [] {
        auto invitation = World::Connector::GetInvitationData(false);
        return invitation ? invitation->division : "none";
    };
    // The server has only the later one by now.
    questions[0]->FromShell("onInviteAcceptCallback", {0});
    // Agreeing to the older question must not bring in the newer room, and the older one can't be
    // had any more.
    world.Run(0.1);
    EXPECT_EQ(room(), "none");
    questions[1]->FromShell("onInviteAcceptCallback", {0});
    world.Run(0.1);
    EXPECT_EQ(room(), "bob's");
}

TEST_F(WorldLobbyTest, WhoIsBlockedInvitesNobody) {
    std::vector<BlockedUser> blocked{{.userId = "eve"}};
    // Refers to the vector above, so clearing that changes what the service answers next.
    ServiceLayer::Now().findMyBlockingList = [&blocked] {
        return engine::Answer<std::vector<BlockedUser>>(blocked);
    };
    server.Answer(QWorld::AcceptInvite, [](const auto&) { return qwpb::ResAcceptInvite(); });
    Connect();
    Heard();
    Invite("eve");
    EXPECT_EQ(Heard(), Lines{});
    // The shell hears nothing, but the server is told that the invitation was turned down because
    // of a block.
    EXPECT_EQ(server.Last(QWorld::AcceptInvite).accept(), qwcommonpb::BlockOption);
    // The shell's own screens unblock people, too.
    blocked.clear();
    // The list has to be asked for again here, or the unblocked user would still be kept out.
    Invite("eve");
    EXPECT_EQ(Heard().size(), 1U);
}

/// How an invitation ends that the user has agreed to.
struct JoinEnd {
    // Also becomes the test's name, with only its letters left.
    const char* name;
    /// What the server answers, the last one again and again.
    std::vector<engine::Result<qwpb::ResAcceptInvite>> answers;
    /// Whether it lets the user go then.
    bool letsGo = true;
    // Runs half a second after the user has agreed, and before a box that asks something is
    // confirmed.
    std::function<void(WorldLobbyTest&)> meanwhile;
    // Runs when the question is on the screen and the user hasn't agreed yet.
    std::function<void(WorldLobbyTest&)> before;
    enum class Told : uint8_t { OnTheWay, Toast, Box, Nothing } told = Told::Toast;
};
// With this a failed case is printed by its name and not as raw bytes.
std::ostream& operator<<(std::ostream& out, const JoinEnd& end) { return out << end.name; }

class JoinEndTest : public WorldLobbyTest, public testing::WithParamInterface<JoinEnd> {};

TEST_P(JoinEndTest, TheUserIsOnTheWayOrKnowsWhyNotAndTheShellHearsItOnce) {
    const JoinEnd& end = GetParam();
    std::vector<std::shared_ptr<engine::ShellHandler>> questions, boxes;
    // Takes the list by reference, so the lambda that it returns writes into the test's own vector
    // after keep has returned.
    auto keep = [](auto& list) {
        return [&list](std::span<const engine::ShellValue> values) {
            list.push_back(values[4].To<std::shared_ptr<engine::ShellHandler>>());
            return engine::ShellValue();
        };
    };
    world.shell.Answer("onInvite", keep(questions));
    world.shell.Answer("onSystemPopup", keep(boxes));
    size_t answered = 0;
    server.Answer(QWorld::AcceptInvite, [&](const auto&) {
        // With two answers the calls get number 0, then 1, then 1 again and so on.
        return end.answers[std::min(answered++, end.answers.size() - 1)];
    });
    // A case without answers leaves the call open until LetIn. The function above must not run for
    // it, since there is no last answer to fall back on.
    if (end.answers.empty()) server.Forget(QWorld::AcceptInvite);
    server.Answer(QCommon::Exit, [&](const auto&) -> engine::Result<qwpb::ResExit> {
        if (end.letsGo) return qwpb::ResExit();
        return engine::Error{"10001", engine::RpcStatus::Unknown};
    });
    Connect();
    Invite("ann");
    ASSERT_EQ(questions.size(), 1U);
    if (end.before) end.before(*this);
    // Only what the shell hears after the user's consent counts below.
    Heard();
    questions[0]->FromShell("onInviteAcceptCallback", {0});
    world.Run(0.5);
    // "Watch instead?"
    const bool isAsked = end.answers.size() > 1 && !boxes.empty();
    if (end.meanwhile) end.meanwhile(*this);
    // Comes after `meanwhile`, so in "a newer invitation" the user confirms a box whose invitation
    // has been overtaken.
    if (isAsked) boxes[0]->FromShell("onSystemPopupConfirmCallback", {true});
    std::string next;
    bool hasToast = false;
    world.RunUntil(
        [&] {
            next = SceneChange::Next();
            // Remembered from step to step, because a toast may be gone again before the time is
            // up.
            hasToast = hasToast || engine::Scenes::First<Toast>();
            return !next.empty();
        },
        4);

    using Told = JoinEnd::Told;
    EXPECT_EQ(next, end.told == Told::OnTheWay ? "worldload" : "");
    EXPECT_EQ(hasToast, end.told == Told::Toast);
    // The question and a final box are counted apart: "both roles are full" has 1 + 1, "room to
    // watch" 1 + 0, and "the room is gone" 0 + 1.
    EXPECT_EQ(boxes.size(), size_t(isAsked) + size_t(end.told == Told::Box));
    // Whoever doesn't get into a world has this told to the shell once, even when the user sees
    // nothing.
    EXPECT_EQ(std::ranges::count(Heard(), "world.NativeProxyWorld.onWorldJoinCanceled()"),
              end.told == Told::OnTheWay ? 0 : 1);
}

// A refusal by the server itself, with its code in the detail. `lost` below has no code, only the
// status of the line.
engine::Error Failed(const char* code) { return {code, engine::RpcStatus::Unknown}; }
const engine::Error lost{"", engine::RpcStatus::Unavailable};
// An empty reply is already a yes.
const qwpb::ResAcceptInvite yes;

// A case that names no outcome expects a toast, and one that doesn't say otherwise has a server
// that lets the user go. As the cases show, 10062 leads to the question whether to watch, and
// 10063 after it to a final box.
INSTANTIATE_TEST_SUITE_P(
    , JoinEndTest,
    testing::Values(
        JoinEnd{.name = "at once", .answers = {yes}, .told = JoinEnd::Told::OnTheWay},
        JoinEnd{.name = "lost once", .answers = {lost, yes}, .told = JoinEnd::Told::OnTheWay},
        JoinEnd{.name = "lost for good", .answers = {lost}},
        JoinEnd{.name = "an unknown code", .answers = {Failed("12345")}},
        JoinEnd{
            .name = "the room is gone", .answers = {Failed("10002")}, .told = JoinEnd::Told::Box},
        JoinEnd{.name = "room to watch",
                .answers = {Failed("10062"), yes},
                .told = JoinEnd::Told::OnTheWay},
        JoinEnd{.name = "both roles are full",
                .answers = {Failed("10062"), Failed("10063")},
                .told = JoinEnd::Told::Box},
        JoinEnd{.name = "the lobby doesn't let go", .answers = {yes}, .letsGo = false},
        JoinEnd{.name = "a newer invitation",
                .answers = {Failed("10062"), yes},
                .meanwhile = [](WorldLobbyTest& test) { test.Invite("bob"); }},
        JoinEnd{.name = "the line breaks while a newer one is looked up",
                .answers = {yes},
                .meanwhile = [](WorldLobbyTest& test) { test.BreakLine(); },
                .before = [](WorldLobbyTest& test) { test.InviteUnknown("bob"); }},
        JoinEnd{.name = "something else is wanted",
                .answers = {},
                .meanwhile =
                    [](WorldLobbyTest& test) {
                        // The user turns to another screen while the server's answer is still out.
                        // The yes that LetIn then gives comes too late and must not lead into the
                        // room.
                        SceneChange::Want(SceneChange::Wanted::Screen, [] {});
                        test.LetIn();
                    },
                .told = JoinEnd::Told::Nothing}),
    [](const auto& info) {
        std::string name = info.param.name;
        // A test's name may not hold blanks or apostrophes, so "lost once" becomes "lostonce". Two
        // names that differ only in such signs would clash.
        std::erase_if(name, [](char letter) { return std::isalpha(uint8_t(letter)) == 0; });
        return name;
    });

TEST_F(WorldLobbyTest, AQuickEntryLeadsNobodyOutOfWhatHeHasOpenedMeanwhile) {
    server.Answer(QCommon::Exit, [](const auto&) { return qwpb::ResExit(); });
    Connect();
    // The same entry twice: once the user opens another screen while it is under way, and once he
    // waits.
    for (bool hasOpened : {true, false}) {
        BlockUserRegistry::Set({});
        Heard();
        Ask("quickEnter", {0, "map/Beach", "", 0, world.shell.Callback("quick")});
        world.Run(0.5);
        // The server has no answer prepared for this call, so it stays open until the test gives
        // one below.
        ASSERT_EQ(server.calls.back().path, QWorld::QuickEnterRoom.path);
        EXPECT_TRUE(Loading::HasLoading());
        if (hasOpened) SceneChange::Want(SceneChange::Wanted::Screen, [] {});
        world.Run(0.1);
        // The loading screen goes as soon as something else is wanted, though the call is still
        // open. Otherwise it would cover what the user has opened.
        EXPECT_EQ(Loading::HasLoading(), !hasOpened);
        qwpb::ResQuickEnterRoom found;
        found.set_serveraddress("game.quvelo.example:1");
        found.set_divisionid("beach7");
        server.calls.back().promise.Give(engine::RpcReply{{}, Wire::Encode(found)});
        std::string next;
        // Stops at the next scene change. Where none may come, the whole four seconds pass, so a
        // late one would be seen too.
        world.RunUntil([&] { return !(next = SceneChange::Next()).empty(); }, 4);
        EXPECT_EQ(next, hasOpened ? "" : "worldload");
        // The callback says true in both rounds, since a room was found. That the user doesn't go
        // there is told separately and after it.
        Lines heard{"quick.onQuickEnterCallback(true)"};
        if (hasOpened) heard.emplace_back("world.NativeProxyWorld.onWorldJoinCanceled()");
        Lines lines = world.shell.Calls();
        // Heard() would drop the "quick" lines, so the calls are read directly and filtered here.
        std::erase_if(lines, [](const std::string& line) {
            return !line.starts_with("quick.") && !line.contains("onWorldJoinCanceled");
        });
        EXPECT_EQ(lines, heard);
    }
}

TEST_F(WorldLobbyTest, EachAnswerCountsForItsOwnPopup) {
    std::vector<std::shared_ptr<engine::ShellHandler>> popups;
    world.shell.Answer("onSystemPopup", [&](std::span<const engine::ShellValue> values) {
        popups.push_back(values[4].To<std::shared_ptr<engine::ShellHandler>>());
        return engine::ShellValue();
    });
    std::string done;
    for (const char* name : {"watch", "full", "late"}) {
        // The name is captured by value, because each action runs long after its round of the
        // loop.
        NativeProxyWorld::OpenSystemPopup({.title = name,
                                           .text = "",
                                           .confirm = "Yes",
                                           .cancel = "No",
                                           .confirmAction = [&done, name] { done += name; },
                                           .cancelAction = {}});
    }
    ASSERT_EQ(popups.size(), 3U);
    auto confirm = [&](size_t place) {
        popups[place]->FromShell("onSystemPopupConfirmCallback", {true});
        // The action runs in the world's next step, so without it `done` would be checked too
        // early.
        world.Step();
    };
    // The upper one first, and somebody taps twice.
    for (size_t place : {1U, 0U, 0U}) confirm(place);
    // Place 1 adds "full" and place 0 adds "watch". The second tap on place 0 adds nothing, as a
    // popup counts one answer.
    EXPECT_EQ(done, "fullwatch");
    // The third popup is still unanswered and outlives its user. Its confirmation then must not
    // run the former user's action.
    engine::EndUser();
    confirm(2);
    EXPECT_EQ(done, "fullwatch") << "the next user wasn't asked";
}

}  // namespace
