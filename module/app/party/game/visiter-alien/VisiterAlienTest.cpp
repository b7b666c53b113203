/*
 * Plays the counting game on a staged party of two with fixed seeds. Load stops once the server
 * has been called, with the course drawn, and Play goes on to the first bus. The tests compare the
 * course with its setting, follow taps through to the sent result and the cards, and let the ranks
 * come in at different moments.
 */
#include "module/app/party/game/visiter-alien/VisiterAlien.h"
#include "module/app/party/testing/GameStage.h"

using namespace QuveloParty;

namespace {

class Aliens : public GameStage {
protected:
    VisiterAlien& Load(int64_t seed) {
        auto& game = Enter<VisiterAlien>(qwpb::PGT_AlienCounting, {"me", "ann"}, seed);
        EXPECT_TRUE(world.RunUntil([this] { return !server.Names().empty(); }));
        return game;
    }
    VisiterAlien& Play(int64_t seed) {
        auto& game = Load(seed);
        StartGame();
        // BeginBus is what shows this group, so the first bus is on its way when this returns.
        EXPECT_TRUE(world.RunUntil([&game] { return game.grpPhase->Active(); }, 30));
        return game;
    }
};

TEST_F(Aliens, TheSeedFillsTheBuses) {
    auto& game = Load(11);
    int aliens = game.HasFollower() ? 1 : 0;
    ASSERT_EQ(game.Phases().size(), game.setting->phases.size());
    for (size_t i = 0; i < game.Phases().size(); ++i) {
        auto count = [&](VisiterAlien::eSeat who) {
            return int(std::ranges::count(game.Phases()[i], who));
        };
        const auto& range = game.setting->phases[i];
        int here = count(VisiterAlien::eSeat::Alien);
        int others = count(VisiterAlien::eSeat::Dog) + count(VisiterAlien::eSeat::Penguin);
        EXPECT_TRUE(here >= range.minCount && here <= range.maxCount) << here;
        EXPECT_TRUE(others >= range.fakeMinCount && others <= range.fakeMaxCount) << others;
        EXPECT_EQ(game.phaseToggles.size(), game.Phases().size());
        aliens += here;
    }
    EXPECT_EQ(game.GoalCount(), aliens);
    auto course = game.Phases();
    round.reset();
    PartyGamePlayerRegistry::Clear();
    // Only the lower half of the seed counts: 5 * 2^32 + 11 must give the same course as 11.
    EXPECT_EQ(Load((int64_t(5) << 32) + 11).Phases(), course);
}

TEST_F(Aliens, TapsCountFromTheFirstBusToTheEndOfTheCountdown) {
    auto& game = Play(3);
    for (int i = 0; i < 4; ++i) game.OnClickCountUp();
    // Buses go on while the application is away, one after the other.
    for (size_t i = 0; i < game.Phases().size(); ++i) {
        // Time enough for a bus to pass. The one step after it ends just that bus, because the
        // stopwatch starts again for the next.
        world.Away(20);
        world.Step();
    }
    // The last bus is gone and the countdown runs, so this fifth tap still counts.
    game.OnClickCountUp();
    EXPECT_EQ(game.countText->text, "5");
    // Half a second beyond the countdown the count has been sent, and the next tap must change
    // nothing.
    world.Run(game.setting->countDown + 0.5);
    game.OnClickCountUp();
    EXPECT_EQ(game.countText->text, "5");
    int off = std::abs(5 - game.GoalCount());
    EXPECT_EQ(Sent().aliencountinginfo().count(), 5 - game.GoalCount());
    EXPECT_EQ(Sent().score(), 100 - off);
    EXPECT_EQ(Sent().bonusscore(), 100 - off * (game.GoalCount() / 10));

    qwpb::PlayerPartyGameInfo result;
    // Ann sends a difference of 2, so her card has to show the goal plus 2.
    result.mutable_aliencountinginfo()->set_count(2);
    round->ResultPlayer("ann", result);
    Finish({"ann", "me"});
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }));
    EXPECT_EQ(game.uiResult->Card(1).countText->text, std::to_string(game.GoalCount() + 2));
    EXPECT_EQ(game.uiResult->txtCount->text, std::to_string(game.GoalCount()));
    Leave("ann");
    EXPECT_TRUE(game.uiResult->Card(1).exit->Active()) << "also while the cards are seen";
}

TEST_F(Aliens, EarlyRanksEndItInEveryPhase) {
    // Spread out so that the ranks cut in at different stages of the play.
    for (double seconds : {0.1, 4.0, 9.0, 13.0, 20.0}) {
        isShown = false;
        PartyGamePlayerRegistry::Clear();
        Load(3);
        StartGame();
        world.Run(seconds);
        Leave("ann");
        Finish({"me"});
        EXPECT_TRUE(world.RunUntil([this] { return isShown; }, 15)) << seconds;
        round.reset();
        // The round hides and moves the player's figure, which must still be in the scene when the
        // round is gone.
        EXPECT_TRUE(PartyGamePlayerRegistry::Local()->container->Object().InScene());
    }
}

}  // namespace
