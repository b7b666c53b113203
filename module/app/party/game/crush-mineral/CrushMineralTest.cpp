/*
 * Plays rounds of the mineral game on a stage with simulated time, and checks what is shown and
 * what goes to the server. One test predicts the blocks from the seed and follows hits, a miss and
 * the end of the time. The other lets the result come at different moments and checks that the
 * round still closes.
 */
#include "module/app/party/game/crush-mineral/PartyGameCrushMineral.h"
#include "module/app/party/testing/GameStage.h"

using namespace QuveloParty;
using State = PartyGameCrushMineral::GameState;

namespace {

class CrushMineral : public GameStage {
protected:
    // Returns when the crosshair is on, which BeginPlaying does, so taps are accepted from then
    // on.
    PartyGameCrushMineral& Play(int64_t seed) {
        auto& game = Enter<PartyGameCrushMineral>(qwpb::PGT_CrushMineral, {"me", "ann"}, seed);
        EXPECT_TRUE(world.RunUntil([this] { return !server.Names().empty(); }));
        StartGame();
        EXPECT_TRUE(world.RunUntil([&game] { return game.crosshair->Active(); }, 20));
        return game;
    }
    static void Tap(PartyGameCrushMineral& game, int kind) {
        kind == 0 ? game.OnClickLeft() : game.OnClickRight();
    }
};

TEST_F(CrushMineral, TheFittingButtonBreaksTheLowestMineralTheOtherCostsTime) {
    auto& game = Play((int64_t(9) << 32) + 7);
    // As on every device: the ring, the players' poses, then one for each that is broken.
    CourseRandom course(7);
    std::vector<int> kinds;
    for (int i = 0; i < game.setting->showBlockCount; ++i) kinds.push_back(course.Range(0, 2));
    course.Range(0, 6);
    for (int i = 0; i < 8; ++i) kinds.push_back(course.Range(0, 2));
    // A refill goes to the back of the ring, so breaking from the front meets the kinds in the
    // order they were drawn, whatever `showBlockCount` is.
    for (int i = 0; i < 8; ++i) {
        EXPECT_EQ(game.KindAt(0), kinds[size_t(i)]);
        Tap(game, game.KindAt(0));
        world.Step();
    }
    EXPECT_EQ(game.BreakCount(), 8);
    // Whatever was tapped after a miss is lost, too.
    int next = game.KindAt(0);
    // The kinds are 0 and 1, so `1 - next` is the wrong button.
    Tap(game, 1 - next);
    Tap(game, next);
    world.Step();
    // This one comes during the penalty and isn't even queued.
    Tap(game, next);
    world.Run(game.setting->penaltyTimeInSecond + 0.1);
    EXPECT_EQ(game.BreakCount(), 8);
    Tap(game, next);
    world.Step();
    EXPECT_EQ(game.BreakCount(), 9);

    // Time goes on while the application is away. The result is sent once.
    (void)server.Names();
    world.Away(60);
    world.Run(2);
    auto names = server.Names();
    EXPECT_EQ(std::ranges::count(names, "EndPartyGame"), 1);
    EXPECT_EQ(Sent().score(), 9);
    EXPECT_TRUE(Sent().isplay());
    EXPECT_FALSE(game.buttons->Active());
    EXPECT_TRUE(game.score->Active()) << "nobody saw how many it were";
    Finish({"me", "ann"});
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }));
    EXPECT_FALSE(game.score->Active());
}

TEST_F(CrushMineral, EarlyRanksEndItInEveryPhase) {
    // The later the result comes, the further the phases have got.
    for (double seconds : {0.1, 2.5, 4.0, 6.5, 10.0}) {
        isShown = false;
        PartyGamePlayerRegistry::Clear();
        auto& game = Enter<PartyGameCrushMineral>(qwpb::PGT_CrushMineral, {"me", "ann"});
        StartGame();
        world.Run(seconds);
        Leave("ann");
        Finish({"me"});
        EXPECT_TRUE(world.RunUntil([this] { return isShown; })) << seconds;
        EXPECT_EQ(screen.told.back(), "no result");
        EXPECT_FALSE(game.buttons->Active()) << seconds;
        round.reset();
        // With the round gone, the user's avatar has to be back in the scene.
        ASSERT_TRUE(PartyGamePlayerRegistry::Local()->container);
        EXPECT_TRUE(PartyGamePlayerRegistry::Local()->container->Object().InScene());
    }
}

}  // namespace
