/*
 * Tests the obstacle game on two levels. The first test drives an obstacle and a player tick by
 * tick, without a stage; the others play rounds on a simulated one, with the user "me" and another
 * player "ann". Play() brings a round up to its first obstacle, and Pass() goes on from there,
 * obstacle by obstacle. Checked are points and lives, the drawn course, what is shown of others,
 * and when the end is sent.
 */
#include "module/app/party/game/obstacle/ObstacleController.h"
#include "module/app/party/testing/GameStage.h"

using namespace QuveloParty;
using TYPE = ObstacleNote::TYPE;

namespace {

TEST(ObstacleCourse, OnlyTheFittingMoveInTimeGetsPast) {
    struct Case {
        TYPE note, move;
        /// After so many ticks of the obstacle.
        int tapped;
        /// 0: it gets past.
        int crashes;
    };
    // A move protects in its ticks 1 to 5 and has to cover the obstacle's 9 and 10, so taps after
    // 5 to 8 ticks work. Tapped at 4 it stands at 5 on tick 9 but at 6 on tick 10, hence the crash
    // at 10. Tapped at 9 it comes after tick 9 has been judged.
    for (const Case& each :
         {Case{TYPE::JUMP, TYPE::JUMP, 5, 0}, Case{TYPE::BEND, TYPE::BEND, 8, 0},
          Case{TYPE::JUMP, TYPE::JUMP, 4, 10}, Case{TYPE::JUMP, TYPE::JUMP, 9, 9},
          Case{TYPE::BEND, TYPE::JUMP, 6, 9}}) {
        ObstacleNote note;
        ObstacleLocalPlayer player;
        note.Start(each.note);
        std::vector<int> crashes;
        while (note.IsInProgress()) {
            if (note.lifeIndex == each.tapped)
                (each.move == TYPE::JUMP ? player.jump : player.bend).Start();
            // The same order as in ObstacleController::Tick(); the numbers above depend on it.
            note.Do();
            player.Do();
            if (player.IsCrashWith(note)) crashes.push_back(note.lifeIndex);
        }
        auto expected = each.crashes ? std::vector{each.crashes} : std::vector<int>();
        EXPECT_EQ(crashes, expected) << each.tapped;
    }
}

class Obstacles : public GameStage {
protected:
    ObstacleController& Play(int64_t seed = 7) {
        auto& game = Enter<ObstacleController>(qwpb::PGT_AvoidObstacle, {"me", "ann"}, seed);
        EXPECT_TRUE(world.RunUntil([this] { return !server.Names().empty(); }));
        StartGame();
        EXPECT_TRUE(world.RunUntil([&game] { return game.buttonGroup->Active(); }, 20));
        // How it will be is shown before.
        EXPECT_TRUE(world.RunUntil([&game] { return !game.Note().IsInProgress(); }, 20));
        // The example's obstacle stays in progress until BeginPlaying() clears it; without the
        // wait before, this one would be met by the example.
        EXPECT_TRUE(world.RunUntil([&game] { return game.Note().IsInProgress(); }));
        return game;
    }
    /// Until this obstacle has gone; jumps or bends at the right moment, if told.
    void Pass(ObstacleController& game, bool avoids) {
        bool hasActed = !avoids;
        ASSERT_TRUE(world.RunUntil(
            [&] {
                if (!hasActed && game.Note().lifeIndex == 6) {
                    game.Note().type == TYPE::JUMP ? game.OnClickJump() : game.OnClickBend();
                    // A second tap changes nothing.
                    game.Note().type == TYPE::JUMP ? game.OnClickBend() : game.OnClickJump();
                    hasActed = true;
                }
                return !game.Note().IsInProgress();
            },
            5));
        world.RunUntil([&game] { return game.Note().IsInProgress(); }, 2);
    }
};

TEST_F(Obstacles, EachOneThatIsAvoidedCountsAndFiveMissesEndIt) {
    auto& game = Play();
    float speed = game.Velocity();
    for (int i = 0; i < 3; ++i) Pass(game, true);
    EXPECT_EQ(game.Player().score, 3);
    EXPECT_EQ(game.Player().lifeCount, 5);
    EXPECT_GT(game.Velocity(), speed);
    // One life for each obstacle, although each is in the hit range for two ticks.
    for (int i = 0; i < 5; ++i) Pass(game, false);
    EXPECT_FALSE(game.Player().HasLife());
    EXPECT_FALSE(game.buttonGroup->Active());
    EXPECT_EQ(Sent().score(), 3);
    EXPECT_EQ(Sent().bonusscore(), game.GetBonus());
    (void)server.Names();
    // The time runs out for somebody who is out already; that must not send a second end.
    world.Run(game.duration);
    EXPECT_EQ(std::ranges::count(server.Names(), "EndPartyGame"), 0);
    Finish({"ann", "me"});
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }));
}

TEST_F(Obstacles, TheCourseDependsOnTheSeedOnly) {
    auto course = [&](bool avoids) {
        // The seeds are 5 and 2^32 + 5, alike in the lower 32 bits, and must give the same course.
        // In the run that avoids nothing the sixth obstacle comes after the last life, so the
        // course has to go on drawing without the user.
        auto& game = Play((int64_t(avoids) << 32) + 5);
        std::vector<std::pair<TYPE, float>> seen;
        for (int i = 0; i < 6; ++i) {
            seen.emplace_back(game.Note().type, game.Velocity());
            Pass(game, avoids);
        }
        round.reset();
        PartyGamePlayerRegistry::Clear();
        return seen;
    };
    EXPECT_EQ(course(true), course(false));
}

TEST_F(Obstacles, OthersAreShownAsTheyTell) {
    Play();
    auto tell = [this](const char* key) {
        qwpb::PlayerPartyGameInfo state;
        state.mutable_avoidobstacleinfo()->set_eventkey(key);
        Sync("ann", state);
    };
    tell("SCORE");
    tell("SCORE");
    // The states carry no score; the 2 comes from counting the events.
    EXPECT_EQ(screen.told.back(), "score 1 2");
    tell("DIE");
    EXPECT_FALSE(PartyGamePlayerRegistry::Get("ann")->container->Object().InScene());
    // Who was away comes back to the end: that time counts.
    (void)server.Names();
    world.Away(60);
    world.Run(0.5);
    EXPECT_EQ(std::ranges::count(server.Names(), "EndPartyGame"), 1);
}

TEST_F(Obstacles, WhoIsAwayWhileItIsExplainedEndsWithTheOthers) {
    auto& game = Enter<ObstacleController>(qwpb::PGT_AvoidObstacle, {"me", "ann"});
    EXPECT_TRUE(world.RunUntil([this] { return !server.Names().empty(); }));
    StartGame();
    world.Away(20);
    auto hasEnded = [this] { return std::ranges::count(server.Names(), "EndPartyGame") > 0; };
    // The 20 seconds away count, so the end comes within 25; without them the play alone would
    // take 30.
    EXPECT_TRUE(world.RunUntil(hasEnded, game.duration - 5));
}

TEST_F(Obstacles, EarlyRanksEndItInEveryPhase) {
    for (double seconds : {0.1, 3.5, 6.0, 8.0, 12.0}) {
        isShown = false;
        PartyGamePlayerRegistry::Clear();
        auto& game = Enter<ObstacleController>(qwpb::PGT_AvoidObstacle, {"me", "ann"});
        StartGame();
        world.Run(seconds);
        Leave("ann");
        Finish({"me"});
        EXPECT_TRUE(world.RunUntil([this] { return isShown; })) << seconds;
        // The ranks may come when the buttons are shown but the play hasn't begun; they have to go
        // then too.
        EXPECT_FALSE(game.buttonGroup->Active()) << seconds;
        round.reset();
        EXPECT_TRUE(PartyGamePlayerRegistry::Local()->container->Object().InScene());
    }
}

}  // namespace
