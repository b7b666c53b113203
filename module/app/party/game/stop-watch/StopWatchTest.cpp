/*
 * Plays whole rounds of the stopwatch game against a simulated world and server, and checks what
 * is sent and what the split screen shows. Play() brings two players to the moment when the first
 * watch runs; the tests then push, wait, lose something or let the ranks come early.
 */
#include "module/app/party/game/stop-watch/PartyGameStopWatch.h"
#include "module/app/party/testing/GameStage.h"

using namespace QuveloParty;

namespace {

class StopWatches : public GameStage {
protected:
    PartyGameStopWatch& Play(int64_t seed = 0) {
        auto& game = Enter<PartyGameStopWatch>(qwpb::PGT_Stopwatch, {"me", "ann"}, seed);
        // The start is given only after the server has heard something from this device.
        EXPECT_TRUE(world.RunUntil([this] { return !server.Names().empty(); }));
        StartGame();
        EXPECT_TRUE(world.RunUntil(
            [&game] { return game.WatchOf(0) && game.WatchOf(0)->IsRunning(); }, 30));
        return game;
    }
};

TEST_F(StopWatches, TheCloserToTheTargetTheBetter) {
    EXPECT_EQ(PartyGameStopWatch::GetBonusScore(0), 100);
    // A tenth of a second off costs 5 of the 100 points, and 1.7 seconds leave nothing.
    EXPECT_EQ(PartyGameStopWatch::GetBonusScore(std::abs(6.5F - 6.6F)), 95);
    EXPECT_EQ(PartyGameStopWatch::GetBonusScore(1.7F), 0);

    auto& game = Play((int64_t(9) << 32) + 4);
    float target = game.TargetTime();
    // Targets lie on half seconds: twice 6.5 is 13, a whole number.
    EXPECT_TRUE(target >= 6 && target <= 8.5F && target * 2 == std::round(target * 2)) << target;
    game.OnPushStopWatch();
    EXPECT_TRUE(game.WatchOf(0)->IsRunning()) << "before the display is covered";
    // Told once more, it doesn't begin anew.
    round->Start(dispatcher->serverTime().Now());
    world.Run(target - 0.5);
    game.OnPushStopWatch();
    // The second push must change nothing, which the single EndPartyGame below confirms.
    game.OnPushStopWatch();
    EXPECT_NEAR(Sent().stopwatchinfo().timer(), target - 0.5, 0.11);
    // Half a second off the target leaves 10 - 0.5 = 9.5.
    EXPECT_NEAR(Sent().score(), 9.5, 0.11);
    EXPECT_TRUE(Sent().isplay());
    world.Run(8);
    auto names = server.Names();
    EXPECT_EQ(std::ranges::count(names, "EndPartyGame"), 1);

    qwpb::PlayerPartyGameInfo result;
    // Only the time is set, not isplay, so she counts as one who failed although her watch shows a
    // time.
    result.mutable_stopwatchinfo()->set_timer(7.3);
    round->ResultPlayer("ann", result);
    EXPECT_EQ(game.WatchOf(1)->lcdDisplayText->text, "07.3");
    Finish({"me", "ann"});
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }));
    EXPECT_TRUE(game.splitScreen->Frame(1).failPanel->Active());
    EXPECT_FALSE(game.splitScreen->Frame(0).failPanel->Active());
}

TEST_F(StopWatches, WhoDoesntStopHasFailedAlsoAfterAPause) {
    Play();
    world.Run(1);
    // The 30 seconds away count as well: with the one before, the watch is past 30 when the result
    // goes out.
    world.Away(30);
    world.Run(0.1);
    EXPECT_FALSE(Sent().isplay());
    EXPECT_EQ(Sent().score(), 0);
    EXPECT_GT(Sent().stopwatchinfo().timer(), 30);
}

TEST_F(StopWatches, WhoseWatchIsLostHasAResultToo) {
    auto& game = Play();
    // The time of about 4 seconds must therefore come from somewhere other than the watch object,
    // and the other player's watch must run on.
    engine::DestroyNow(game.WatchOf(0)->Object());
    world.Run(4);
    game.OnPushStopWatch();
    EXPECT_TRUE(Sent().isplay());
    EXPECT_NEAR(Sent().stopwatchinfo().timer(), 4, 0.2);
    EXPECT_TRUE(game.WatchOf(1)->IsRunning());
    Finish({"me", "ann"});
    EXPECT_FALSE(game.WatchOf(1)->IsRunning()) << "the ranks came before she stopped it";
}

TEST_F(StopWatches, WhoHasNoAvatarHereHasntLeft) {
    Come("me");
    // The player stays in the round without an avatar, so the frame must not show the exit sign.
    Come("slow").container->Unload();
    Announce(qwpb::PGT_Stopwatch);
    ASSERT_TRUE(world.RunUntil([this] { return !server.Names().empty(); }, 20));
    auto& game = dynamic_cast<PartyGameStopWatch&>(*round->game());
    StartGame();
    Finish({"slow", "me"});
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }, 15));
    EXPECT_FALSE(game.splitScreen->Frame(1).exit->Active());
}

TEST_F(StopWatches, EarlyRanksEndItInEveryPhase) {
    // The ranks arrive at a different point of the game in each pass.
    for (double seconds : {0.1, 4.0, 8.0, 12.5, 16.0}) {
        // The passes share one fixture, so what the last one left behind has to go first.
        isShown = false;
        PartyGamePlayerRegistry::Clear();
        auto& game = Enter<PartyGameStopWatch>(qwpb::PGT_Stopwatch, {"me", "ann"});
        StartGame();
        world.Run(seconds);
        Leave("ann");
        Finish({"me"});
        EXPECT_TRUE(world.RunUntil([this] { return isShown; }, 15)) << seconds;
        EXPECT_FALSE(game.splitScreen->Frame(0).failPanel->Active()) << "whoever is left wins";
        EXPECT_TRUE(game.splitScreen->Frame(1).exit->Active());
        round.reset();
        // The user's avatar must be back in the scene once the game is destroyed.
        EXPECT_TRUE(PartyGamePlayerRegistry::Local()->container->Object().InScene());
    }
}

}  // namespace
