/*
 * Leads `GameRoad` and its countdown through whole visits, with a server that only notes what it
 * is asked. The tests raise that server's events by hand, let the world's time run and then look
 * at the phase, the name of the next scene and the questions noted. `Told` records which calls
 * reach the features and in which order, while `LateLoader` stretches the loading so that events
 * can fall into it. Where a test needs to see what `Term` leaves behind, it destroys the
 * controller.
 */
#include "module/app/minigame/flow/GameRoad.h"

#include "engine/device/Input.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/application/SceneChange.h"
#include "module/app/minigame/flow/GameResults.h"
#include "module/app/minigame/testing/ZombieTest.h"
#include "module/app/popup/MessageBox.h"

using namespace MiniGame;
using Phase = GameRoad::Phase;

namespace {

class GameRoadTest : public ZombieTest {
protected:
    GameRoad& road() const { return *Find<GameRoad>(); }
    int Left() const { return Find<GameCountdown>()->gameEndTime(); }
    bool IsLeaving() const { return road().phase() == Phase::Leaving; }
    /// Whoever reads the popup presses its button. The next scene needs the application: don't go on.
    void Confirm() {
        // Ends early when the road is leaving already; then no button is pressed. It reports
        // nothing if the time runs out, so callers check the phase themselves.
        world.RunUntil([this] { return IsLeaving() || engine::Scenes::First<MessageBox>(); }, 2);
        if (auto* popup = engine::Scenes::First<MessageBox>()) popup->OnOk();
        world.RunUntil([this] { return IsLeaving(); }, 2);
    }
    void Say(GameEvent::Type type, std::optional<int> param = {}) {
        server.onGameEvent.Raise({type, -1, param});
    }
};

/// Notes what the road tells.
class Told : public GameFeature {
public:
    Lines lines;

    void OnMatched() override { lines.emplace_back("matched"); }
    void OnPlay() override { lines.emplace_back("play"); }
    void OnGameStart() override { lines.emplace_back("start"); }
    void OnGameOver() override { lines.emplace_back("over"); }
};

/// An avatar that takes a second.
class LateLoader : public PlainLoader {
protected:
    void Load(VezeZurozu::Net::DETAIL detail, Complete complete) override {
        // Both values are copied into the callback, since the parameters are gone when it runs a
        // second later.
        engine::After(*this, 1, [this, detail, complete] { PlainLoader::Load(detail, complete); });
    }
};

}  // namespace

TEST_F(GameRoadTest, LeadsFromTheHallToTheEnd) {
    auto& told = Feature<Told>();
    Open();
    EXPECT_EQ(server.Asked(), Lines{"match"});
    EXPECT_EQ(engine::Time::fixedStep, 0.03F);
    Begin({"ann", "me"});
    EXPECT_EQ(told.lines, (Lines{"matched", "play"}));
    server.onGameStart.Raise({.state = GameStart::Warning});
    // Whichever message tells first.
    server.onHitPoints.Raise({0, 100});
    // Whichever of the two messages began the game, the other finds the phase past `Ready`. So
    // "start" stands in the lines once.
    server.onGameStart.Raise({GameStart::Start, 0, {}});
    EXPECT_EQ(road().phase(), Phase::Playing);
    server.onResult.Raise({{}, {}});
    // The second result finds the game `Over` and must not add another "over".
    server.onResult.Raise({{}, {}});
    EXPECT_EQ(told.lines, (Lines{"matched", "play", "start", "over"}));
    scene.Get<MiniGame4Controller>()->Destroy();
    EXPECT_EQ(engine::Time::fixedStep, 0.02F);
}

TEST_F(GameRoadTest, WhoLoadsSlowlyComesIntoAGameThatHasBegun) {
    // Ann's avatar takes a second, which keeps the road in `Loading` while the bite is told.
    players.remotePlayer = PlainPlayer<LateLoader, MiniGame4RemotePlayer>(world);
    Open();
    world.http.Answer("https://api.test", R"({"isSuccess": true, "users": []})");
    server.onMatch.Raise({.userList = {"me", "ann"}, .roomId = "room", .mapId = 1});
    ASSERT_TRUE(world.RunUntil([this] { return players.Count() == 2; }));
    world.Step();
    // As a heartbeat tells it.
    server.onHitPoints.Raise({100, 0});
    EXPECT_EQ(road().phase(), Phase::Loading);
    // No `GameStart` is raised in this test: `Play` has to find the zombie by itself and go on at
    // once.
    EXPECT_TRUE(world.RunUntil([this] { return road().phase() == Phase::Playing; }));
}

TEST_F(GameRoadTest, WhoLeavesWhileMatchingIsTakenOutOfTheHallOnce) {
    Open();
    server.Asked();
    road().ReturnToQuvelo();
    // The second call finds the phase `Leaving`, so the hall gets a single "cancel".
    road().ReturnToQuvelo();
    EXPECT_EQ(server.Asked(), Lines{"cancel"});
    EXPECT_EQ(SceneChange::Next(), "minigameunload");
}

TEST_F(GameRoadTest, TheBackKeyAsksBeforeAGameIsLeft) {
    Begin({"me", "ann"});
    server.onGameStart.Raise({GameStart::Start, 0, {}});
    // Cancelling has to come first, because confirming ends the visit. It also shows that the
    // question can be asked again after a no.
    for (bool leaves : {false, true}) {
        engine::Input::PressBack();
        ASSERT_TRUE(world.RunUntil([] { return engine::Scenes::First<MessageBox>(); }, 1));
        world.Run(0.5);
        auto& box = *engine::Scenes::First<MessageBox>();
        leaves ? box.OnOk() : box.OnCancel();
        world.RunUntil([this] { return IsLeaving(); }, 1);
        EXPECT_EQ(IsLeaving(), leaves);
    }
    EXPECT_EQ(SceneChange::Next(), "minigameunload");
}

TEST_F(GameRoadTest, NobodyIsAskedAboutAGameThatIsOver) {
    Begin({"me", "ann"});
    server.onGameStart.Raise({GameStart::Start, 0, {}});
    engine::Input::PressBack();
    ASSERT_TRUE(world.RunUntil([] { return engine::Scenes::First<MessageBox>(); }, 1));
    server.onResult.Raise({{}});
    EXPECT_TRUE(world.RunUntil([] { return !engine::Scenes::First<MessageBox>(); }, 2));
    // The popup was closed by `End` and not by a button, which must not count as a yes.
    EXPECT_FALSE(IsLeaving());
}

TEST_F(GameRoadTest, NoMatchLeadsHomeAfterAMoment) {
    Open();
    // A match without users means that none was found.
    server.onMatch.Raise({});
    // Just short of the two seconds for which the message stays.
    world.Run(1.9);
    EXPECT_EQ(SceneChange::Next(), "");
    world.RunUntil([this] { return IsLeaving(); }, 1);
    EXPECT_EQ(SceneChange::Next(), "minigameunload");
}

TEST_F(GameRoadTest, PlayingAgainAsksTheHallSoOnce) {
    NativePreference::SetInt("game4PlayAgain", 1);
    Open();
    EXPECT_EQ(server.Asked(), Lines{"match again"});
    EXPECT_TRUE(world.http.Requests().empty()) << "the tables aren't checked again";
    Begin({"me"});
    // The match has used up the mark, so a later visit starts with the usual check again.
    EXPECT_EQ(NativePreference::GetInt("game4PlayAgain"), 0);
    server.onResult.Raise({{}});
    road().ReloadScene();
    EXPECT_EQ(SceneChange::Next(), "minigamemain");
    // `ReloadScene` only remembers the wish; the mark is written when `Term` runs.
    scene.Get<MiniGame4Controller>()->Destroy();
    EXPECT_EQ(NativePreference::GetInt("game4PlayAgain"), 1);
}

TEST_F(GameRoadTest, WithoutRulesOrTablesThereIsNoGame) {
    world.Expect("出现异常");
    server.refuses = true;
    Open();
    server.Asked();
    server.onMatch.Raise({.userList = {"me"}});
    Confirm();
    // A refusal isn't a lost answer, so the rules are asked for once and not a second time.
    EXPECT_EQ(server.Asked(), Lines{"rules"});
    EXPECT_EQ(road().phase(), Phase::Leaving);
}

TEST_F(GameRoadTest, RulesThatOnlyGotLostAreAskedForAgain) {
    server.refuses = true;
    // A deadline that has passed counts as a lost answer. `Ready` is reached only if the second
    // question brings the rules.
    server.refusal = {"", engine::RpcStatus::DeadlineExceeded};
    Begin({"me"});
    EXPECT_EQ(road().phase(), Phase::Ready);
}

TEST_F(GameRoadTest, NobodyWaitsForAGameThatNeverBegins) {
    Begin({"me", "ann"});
    // The road waits 95 seconds for a beginning: at 90 it is still quiet, at 96 it has given up.
    world.Run(90);
    EXPECT_FALSE(engine::Scenes::First<MessageBox>()) << "the others may still load";
    world.Expect("出现异常");
    world.Run(6);
    Confirm();
    EXPECT_EQ(road().phase(), Phase::Leaving);
}

TEST_F(GameRoadTest, FailuresAfterTheResultAreOnlyLogged) {
    Begin({"me"});
    server.onResult.Raise({{}});
    world.Expect("出现异常");
    server.onFailed.Raise("cut");
    world.Run(1);
    // The error came after the result, so no popup leads away from it.
    EXPECT_EQ(road().phase(), Phase::Over);
}

TEST_F(GameRoadTest, TheCountdownFollowsTheServersWhenItIsOffByTwoSeconds) {
    Begin({"me", "ann"});
    EXPECT_EQ(Left(), 120);
    server.onGameStart.Raise({GameStart::Start, 1, {}});
    // Twenty ticks take 120 down to 100. The tenth of a second more keeps the checks below clear
    // of the moment of a tick.
    world.Run(20.1);
    EXPECT_EQ(Left(), 100);
    // Off by one second only, so the device's own count stays.
    Say(GameEvent::TimeCheck, 101);
    EXPECT_EQ(Left(), 100);
    Say(GameEvent::TimeCheck, 98);
    world.Run(1);
    EXPECT_EQ(Left(), 98) << "the next tick shows that very value";
    world.Run(1);
    EXPECT_EQ(Left(), 97);
    Say(GameEvent::TimeCheck, 2);
    // The next three ticks show 2, 1 and 0, the last one 2.9 seconds from here. Five more seconds
    // of patience end at 7.9, so at 7.5 the road still waits and within the next second it leaves.
    world.Run(7.5);
    EXPECT_EQ(road().phase(), Phase::Playing);
    EXPECT_TRUE(world.RunUntil([this] { return IsLeaving(); }, 1));
}

TEST_F(GameRoadTest, AnAbortedGameIsOver) {
    Begin({"me"});
    Say(GameEvent::Abort);
    // The game is over at once, before anybody has read the popup; only its button leads on to
    // `Leaving`.
    EXPECT_EQ(road().phase(), Phase::Over);
    Confirm();
    EXPECT_EQ(road().phase(), Phase::Leaving);
}
