/*
 * Runs the manager against a zombie server over local connections and checks what its events tell.
 * Events become lines in `notes` or overwrite a last known value such as hitPoints or places.
 * Answers need real time to arrive and a step of the world to be delivered, so the tests wait with
 * Until, and Plays also moves the server's own clock. Enter brings a test to a game of two that is
 * listening; one test talks to a Python process instead.
 */
#include "module/app/minigame/net/Game4NetMgr.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/base/Format.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/minigame/flow/MiniGame4Controller.h"
#include "module/app/minigame/net/Settings.h"
#include "servers/zombie/ZombieServer.h"

using engine::Format;
using engine::Vector3;
using namespace MiniGame;
using Lines = std::vector<std::string>;

namespace {

class Game4NetMgrTest : public testing::Test {
protected:
    Game4NetMgrTest() {
        QuveloUserInfo::Instance().hashCode = "me";
        // MatchPlayer takes the hall's address from the settings, so they have to be in place
        // before a test starts a match.
        Visit(server.Address());
        Listen();
        world.Step();
    }
    // Some tests have destroyed the controller already, so this relies on Destroy bearing a second
    // call.
    ~Game4NetMgrTest() override { controller.Destroy(); }

    static void Visit(const std::string& address) {
        auto settings = engine::Make<Settings>();
        settings->GLOBAL_BETA_SERVER = "127.0.0.1";
        settings->GLOBAL_PORT = std::stoi(address.substr(address.find(':') + 1));
        Settings::SetInstance(settings);
    }
    void Note(const std::string& line) { notes.push_back(line); }
    void Listen() {
        game.onMatch.Add(game, [this](const MatchRoom& room) {
            Note(Format("match {0} {1}", int(room.userList.size()), room.mapId));
        });
        game.onGameStart.Add(game, [this](const GameStart& start) {
            Note(start.state == GameStart::Warning ? "warning" : "start");
        });
        // Hit points, places and coins overwrite the last value and add no line, so comparing all
        // of `notes` doesn't depend on how often they arrive.
        game.onHitPoints.Add(game, [this](const std::vector<int>& hp) { hitPoints = hp; });
        game.onMoves.Add(game, [this](const std::vector<MoveInfo>& moved) {
            for (const MoveInfo& move : moved) places[move.userIndex] = move.pos;
        });
        game.onHeartBeat.Add(game, [this](const auto&) { Note("heartbeat"); });
        game.onPlayerInfo.Add(game, [this](const auto& roles) { coins = roles.at(0).coins; });
        game.onMapInfo.Add(game, [this](const MapInfo& map) { coinsLeft = map.coins.size(); });
        game.onGameEvent.Add(game, [this](const GameEvent& event) {
            // An event without a number is noted with -1.
            Note(Format("event {0} {1} {2}", int(event.type), event.userIndex,
                        event.param.value_or(-1)));
        });
        game.onResult.Add(game, [this](const std::vector<BattleResult>& result) {
            Note(Format("result {0} {1}", result.at(0).result, result.at(1).killNum));
        });
        game.onFailed.Add(game, [this](const std::string&) { Note("failed"); });
    }
    /// Real time passes too.
    bool Until(const std::function<bool()>& test) {
        // At most 5000 rounds of a millisecond or more, so a test that never comes true gives up
        // after some five seconds.
        for (int i = 0; i < 5000 && !test(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            world.Step();
        }
        return test();
    }
    bool Hears(const std::string& line) {
        return Until([&] { return std::ranges::count(notes, line) > 0; });
    }
    // The wait for MatchRoom puts "me" into the match before "ann" joins, which makes "me" user 0
    // and "ann" user 1 in all the tests below. A failed ASSERT here leaves just this function, not
    // the test that called it.
    void Enter() {
        game.MatchPlayer(false);
        ASSERT_TRUE(Until([&] { return Calls("MatchRoom") == 1; }));
        server.Join("ann");
        ASSERT_TRUE(Hears("match 2 1")) << testing::PrintToString(notes);
        auto rules = game.GetGameInfo();
        ASSERT_TRUE(Until([&] { return rules.Ready(); }));
        ASSERT_TRUE(rules.Get()) << rules.Get().Error().text;
        config = *rules.Get();
        game.StartNetStreamListen();
    }
    long Calls(const std::string& name) {
        // The server hands over each call once, so they are gathered in `heard`; otherwise a
        // second count would miss the earlier ones.
        for (const std::string& call : server.Heard()) heard.push_back(call);
        return std::ranges::count(heard, name);
    }
    /// The server's time passes until the user hears it.
    bool Plays(const std::string& line) {
        return Until([&] {
            // Each round adds 0.05 to the server's time, which makes about 250 in the 5000 rounds
            // of Until.
            server.Advance(0.05);
            return std::ranges::count(notes, line) > 0;
        });
    }

    // Members are destroyed in reverse order, so the world outlives the server and the references
    // into it.
    engine::TestWorld world;
    // The zombie is user 1, the one who joins second.
    ZombieServer server{{.zombie = 1}};
    engine::SceneObject& scene = world.Create("Game");
    MiniGame4Controller& controller = scene.Add<MiniGame4Controller>();
    Game4NetMgr& game = engine::SceneObject::Create("Servers", scene).Add<Game4NetMgr>();
    GameConfig config;
    Lines notes;
    Lines heard;
    std::vector<int> hitPoints;
    std::map<int, Vector3> places;
    int coins = 0;
    size_t coinsLeft = 0;
};

}  // namespace

TEST_F(Game4NetMgrTest, AGameGoesFromTheHallToItsResult) {
    Enter();
    EXPECT_EQ(config.humanSpeedMax, 3);
    EXPECT_EQ(config.reach, 1);
    ASSERT_EQ(config.initPosition.size(), 2);
    ASSERT_TRUE(Plays("warning"));
    ASSERT_TRUE(Plays("start"));
    EXPECT_EQ(config.initPosition[0], Vector3(0, 0, 7));

    // What the user does comes back as the server saw it.
    game.SendMoveData({0, {0, 0, 5}, 90, 150});
    ASSERT_TRUE(Until([&] { return places.contains(0); }));
    EXPECT_EQ(places[0], Vector3(0, 0, 5));
    ASSERT_TRUE(Plays("event 4 0 1"));
    // Coins come with the roles and the rest with the map, on two streams without a common order,
    // so both are awaited together.
    EXPECT_TRUE(Until([&] { return coins == 5 && coinsLeft == 11; })) << coins << coinsLeft;
    game.SendEmoji(3);
    EXPECT_TRUE(Hears("event 9 0 3"));
    game.HeartBeat({0, {0, 0, 5}});
    EXPECT_TRUE(Hears("heartbeat"));

    // The user stands at 5, so 4.5 is half a unit away and within the reach of 1 checked above.
    server.Move("ann", {0, 0, 4.5F});
    EXPECT_TRUE(Plays("result True 1"));
    // Hit points have a stream of their own and may arrive after the result.
    EXPECT_TRUE(Until([&] { return hitPoints == std::vector{0, 0}; }));
    EXPECT_EQ(std::ranges::count(notes, "failed"), 0);
}

TEST_F(Game4NetMgrTest, AForeignServerRunsAGame) {
    // The pointer closes the pipe if an assertion leaves the test early.
    std::unique_ptr<FILE, int (*)(FILE*)> peer(
        popen("/usr/bin/python3 module/app/minigame/net/Peer.py", "r"), pclose);
    int port = 0;
    // The peer prints its port first; reading it also waits until the process has got that far.
    ASSERT_EQ(fscanf(peer.get(), "%d", &port), 1);
    Visit("127.0.0.1:" + std::to_string(port));
    game.MatchPlayer(false);
    ASSERT_TRUE(Hears("match 2 1"));
    auto rules = game.GetGameInfo();
    ASSERT_TRUE(Until([&] { return rules.Ready(); }));
    EXPECT_EQ(rules.Get()->gameTime, 60);
    game.StartNetStreamListen();
    ASSERT_TRUE(Hears("start"));
    game.SendMoveData({0, {1.5F, 0, -2}, 90, 150});
    EXPECT_TRUE(Hears("result True 3"));
    EXPECT_EQ(places[0], Vector3(1.5F, 0, -2));
    EXPECT_EQ(notes, (Lines{"match 2 1", "warning", "start", "result True 3"}));
    // pclose waits for the process to exit, so the manager leaves first. The pointer is released
    // so that the pipe isn't closed twice.
    controller.Destroy();
    EXPECT_EQ(pclose(peer.release()), 0);
}

TEST_F(Game4NetMgrTest, WhoLeavesWhileMatchingGivesUpOnce) {
    game.MatchPlayer(true);
    ASSERT_TRUE(Until([&] { return Calls("MatchRoom") == 1; }));
    // Cancelling and then destroying are two ways to give up, and together they may send one
    // ShutDown.
    game.CancelMatch();
    controller.Destroy();
    ASSERT_TRUE(Until([&] { return Calls("ShutDown") == 1; }));
    // Two more players would be enough for a match, so a user still waiting at the hall would now
    // hear of one.
    server.Join("ann");
    server.Join("bob");
    world.Run(1);
    EXPECT_EQ(notes, Lines());
    // Comparing the whole list also shows that no call went to a game server.
    EXPECT_EQ(heard, (Lines{"MatchRoom", "ShutDown"}));
}

/// The answer is still on its way to whoever leaves.
TEST_F(Game4NetMgrTest, WhoLeavesAsTheMatchIsMadeLeavesItsGame) {
    game.MatchPlayer(false);
    ASSERT_TRUE(Until([&] { return Calls("MatchRoom") == 1; }));
    server.Join("ann");
    // Sleeps without stepping the world: the server has made the match, but the manager hasn't
    // been given the reply.
    for (int i = 0; i < 5000 && server.Playing().empty(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    ASSERT_EQ(server.Playing().size(), 1);
    controller.Destroy();
    EXPECT_TRUE(Until([this] { return server.Playing().empty(); }));
}

TEST_F(Game4NetMgrTest, AGameThatIsntOverIsEndedAtItsServer) {
    Enter();
    ASSERT_TRUE(Plays("start"));
    controller.Destroy();
    EXPECT_TRUE(Until([&] { return Calls("GameShutDown") == 1; }));
    // Gives the ending streams time to report; after leaving, none of them may count as a failure.
    world.Run(1);
    EXPECT_EQ(std::ranges::count(notes, "failed"), 0);
}

TEST_F(Game4NetMgrTest, ABrokenConnectionIsTold) {
    Enter();
    ASSERT_TRUE(Plays("start"));
    server.Cut();
    EXPECT_TRUE(Hears("failed"));
    // Each stream hears it by itself.
    EXPECT_TRUE(Until([this] { return !game.SendMoveData({}); }));
}

TEST_F(Game4NetMgrTest, HallAndGameMayBeTwoHosts) {
    Settings::instance()->GLOBAL_BETA_SERVER = "localhost";
    Enter();
    EXPECT_TRUE(Plays("start"));
}

TEST_F(Game4NetMgrTest, OnlyTheStreamsThatTheGameNeedsEndIt) {
    server.Obey("refuse HandleGameEvent");
    Enter();
    ASSERT_TRUE(Until([this] { return Calls("HandleGameEvent") == 1; }));
    int frames = 0;
    // The test is false 300 times, and the world steps after each, which leaves a wrong failure
    // time to show up.
    Until([&frames] { return ++frames > 300; });
    EXPECT_EQ(std::ranges::count(notes, "failed"), 0);
}

TEST_F(Game4NetMgrTest, ARefusedCallIsAnError) {
    server.Obey("refuse GetConfig status=13");
    game.MatchPlayer(false);
    ASSERT_TRUE(Until([&] { return Calls("MatchRoom") == 1; }));
    server.Join("ann");
    ASSERT_TRUE(Hears("match 2 1"));
    auto rules = game.GetGameInfo();
    ASSERT_TRUE(Until([&] { return rules.Ready(); }));
    // The answer is ready but holds an error: a failed call is told to its caller.
    EXPECT_FALSE(rules.Get());
    EXPECT_TRUE(Until([&] { return Calls("GetConfig") == 1; }));
}
