/*
 * Plays the UFO picture game on a staged party and checks what is sent, scored and shown. Play
 * brings a seeded round to the moment when the shutter can be pressed; the tests then step the
 * world, hand in results or ranks themselves and wait for isShown. A test that plays a second time
 * first drops the round and clears the player registry.
 */
#include <algorithm>
#include <limits>

#include "engine/device/Screen.h"
#include "module/app/party/game/ufo/PartyGameUFO.h"
#include "module/app/party/testing/GameStage.h"

using namespace QuveloParty;

namespace {

class Ufo : public GameStage {
protected:
    PartyGameUFO& Play(int64_t seed) {
        auto& game = Enter<PartyGameUFO>(qwpb::PGT_UFOPicture, {"me", "ann"}, seed);
        EXPECT_TRUE(world.RunUntil([this] { return !server.Names().empty(); }));
        StartGame();
        EXPECT_TRUE(world.RunUntil([&game] { return game.shutter->Active(); }, 20));
        return game;
    }
};

TEST_F(Ufo, OneShotCountsBestInTheMiddle) {
    auto& game = Play(7);
    // Halfway through its flight the object stands right in the middle, which earns the full
    // bonus; at the start it is out of view and earns none.
    EXPECT_EQ(game.GetDistance(0.5F), 0);
    EXPECT_EQ(game.GetBonus(0.5F), 100);
    EXPECT_FALSE(game.IsSeen(0));
    EXPECT_EQ(game.GetBonus(0), 0);
    ASSERT_TRUE(world.RunUntil([&game] { return game.Flown() >= 0.5F; }));
    // The second tap must change nothing: further down, EndPartyGame is expected once.
    game.OnClickShutter();
    game.OnClickShutter();
    // RunUntil stops at the first step at or after 0.5, so the shot may be a little late.
    EXPECT_NEAR(Sent().ufoinfo().location(), 0.5, 0.02);
    EXPECT_NEAR(Sent().score(), 0, 2);
    EXPECT_TRUE(Sent().isplay());
    world.Run(3);
    auto names = server.Names();
    EXPECT_EQ(std::ranges::count(names, "EndPartyGame"), 1);
    Finish({"me", "ann"});
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }));
    // On the picture they are where they were on the screen: the crosshair left of the middle.
    const PartyGameUFOPlayerResultUI& card = *game.results[0];
    EXPECT_LT(card.dotCrosshair->Position().x, -30);
    EXPECT_LT(card.dotLine->Width(), 20);
}

TEST_F(Ufo, AShotCountsWhereThePictureShowsTheObject) {
    // One upright screen and one lying on its side, as the shape decides how much of the flight
    // can be seen.
    for (engine::Vector2 size : {engine::Vector2(750, 1334), engine::Vector2(2668, 1500)}) {
        engine::Screen::SetSize(int(size.x), int(size.y));
        world.Step();
        // The camera has the screen's shape once that is drawn.
        EXPECT_FALSE(world.Picture().pixels.empty());
        auto& game = Play(7);
        // Walks from the middle to one side in steps of 0.001 until the object is out of view. The
        // bound of 1 ends the walk even if it never is.
        auto reach = [&game](float side) {
            float off = 0;
            while (off < 1 && game.IsSeen(0.5F + side * off)) off += 0.001F;
            return off;
        };
        // The crosshair stands left of the middle, so there is less to see on that side.
        auto [less, more] = std::minmax({reach(-1), reach(1)});
        EXPECT_LT(less, 0.17F) << size.x;
        EXPECT_GT(more, 0.2F) << size.x;
        EXPECT_LT(more, 0.27F) << size.x;
        round.reset();
        PartyGamePlayerRegistry::Clear();
        (void)server.Names();
    }
}

TEST_F(Ufo, AShotAtNoNumberIsAMiss) {
    hasLooks = true;
    auto& game = Play(7);
    qwpb::PlayerPartyGameInfo result;
    // Every ordered comparison with NaN is false, so a check for "too far off" alone would take
    // this for a hit.
    result.mutable_ufoinfo()->set_location(std::numeric_limits<double>::quiet_NaN());
    round->ResultPlayer("ann", result);
    Finish({"me", "ann"});
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }));
    EXPECT_TRUE(game.results[1]->fail->Active());
}

TEST_F(Ufo, WhoHasNoRankHasNoRibbonForOne) {
    auto& game = Play(8);
    qwpb::DEPartyGameResult result;
    // The item names the player but sets no rank.
    result.add_items()->set_accountid("me");
    round->Result(result, [this] { isShown = true; });
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }));
    EXPECT_FALSE(game.results[0]->rank->Active());
}

TEST_F(Ufo, AStartThatComesWhileItLoadsWaitsForTheSky) {
    Come("me");
    Announce(qwpb::PGT_UFOPicture);
    StartGame();
    ASSERT_TRUE(world.RunUntil([this] { return std::ranges::count(screen.told, "uncovered"); }));
    auto& game = dynamic_cast<PartyGameUFO&>(*round->game());
    EXPECT_EQ(game.gameCamera->Object().LocalPosition(), game.defaultCameraSetting.localPosistion);
    EXPECT_FALSE(game.crossHair->Active());
}

TEST_F(Ufo, WhoDoesntShootHasMissedAndATapAfterTheRanksDoesNothing) {
    auto& game = Play(8);
    world.Run(4);
    EXPECT_EQ(Sent().score(), -999);
    EXPECT_EQ(Sent().ufoinfo().location(), -999);
    EXPECT_FALSE(Sent().isplay());
    Finish({"ann", "me"});
    game.OnClickShutter();
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }));

    isShown = false;
    round.reset();
    PartyGamePlayerRegistry::Clear();
    auto& other = Play(9);
    (void)server.Names();
    // Here the ranks come before any shot. Reading the names empties them, so the check at the end
    // sees just what the late tap would have sent.
    Leave("ann");
    Finish({"me"});
    other.OnClickShutter();
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }));
    EXPECT_TRUE(server.Names().empty());
}

}  // namespace
