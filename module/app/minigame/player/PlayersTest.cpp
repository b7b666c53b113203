/*
 * Plays short games against a test server: the tests raise its events as messages, and Asked()
 * returns what the players sent since it was last called. Tell sends a single move, and the stick
 * stands for the user's input. The tests cover the user's own running and waiting, the ways of the
 * others, bites, the end of the game and transfers. Many expected places follow from speed times
 * step, such as 4 metres a second giving 0.12 metres.
 */
#include "module/app/minigame/player/Players.h"

#include "engine/ui/UiRect.h"
#include "module/app/minigame/screen/UINotice.h"
#include "module/app/minigame/testing/ZombieTest.h"
#include "module/app/world/movement/QuveloWorldJoystick.h"

using engine::Vector3;
using namespace MiniGame;

namespace {

class PlayersTest : public ZombieTest {
protected:
    engine::SceneObject& me() const { return Player(0).Object(); }
    float Heading(int player) const { return Player(player).Object().Angles().y; }
    void Tell(int player, Vector3 place, int angle, int action) {
        server.onMoves.Raise({{player, place, angle, action}});
    }
    // Moves the object and then tells the same place, so that the player and the server agree on
    // where a run begins.
    void Put(Vector3 place) {
        me().SetPosition(place);
        Tell(0, place, 0, 0);
    }

    QuveloWorld::QuveloWorldJoystick& stick =
        world.Create("Stick").Add<QuveloWorld::QuveloWorldJoystick>(
            [this](auto& added) { added.base = world.Create("Ring").Add<engine::UiRect>(); });
};

}  // namespace

TEST_F(PlayersTest, TheUsersPlayerTellsItsWayAndWaitsForTheServer) {
    Begin({"me", "ann"});
    // Every second step tells: begin after one that did.
    stick.SetInput({0, 1});
    while (!server.HasAsked()) Steps(1);
    stick.SetInput({0, 0});
    Steps(2);
    Put({0, 0, 0});
    // Empties the list, so that the next look at it shows only the moves from here on.
    server.Asked();
    stick.SetInput({0, 1});
    Steps(6);
    // Six steps give three moves, as every second one tells. The second number is z in hundredths,
    // and the last rises while the player speeds up.
    EXPECT_EQ(server.Asked(), (Lines{"move 0 3 0 101", "move 0 9 0 104", "move 0 16 0 107"}));
    // No answer comes in these three seconds, so the player stops by itself although the stick is
    // still pushed.
    world.Run(3);
    EXPECT_NEAR(me().Position().z, 2.425, 0.001);
    EXPECT_EQ(server.Asked().back(), "move 0 242 0 0") << "it stands, and says so";
    // The server's answer releases it: any z above 2.43 is beyond the place where it waited.
    Tell(0, me().Position(), 0, 0);
    Steps(2);
    EXPECT_GT(me().Position().z, 2.43);
}

TEST_F(PlayersTest, WithoutATimeToSpeedUpTheUserRunsAtOnce) {
    // With a time to speed up, the first test sees 101, 104 and 107. Without it the action is 200
    // from the start.
    server.config.speedTime = 0;
    Begin({"me"});
    stick.SetInput({0, 1});
    Steps(4);
    EXPECT_EQ(Player(0).Moving().action, 200) << "nobody glides along";
}

TEST_F(PlayersTest, WhatWasntTakenIsToldAgain) {
    Begin({"me"});
    stick.SetInput({1, 0});
    Steps(10);
    stick.SetInput({0, 0});
    // The stop is sent while the server refuses moves. Its next message still says 120, so the
    // player has to tell once more that it stands.
    server.takesMoves = false;
    Steps(4);
    server.Asked();
    server.takesMoves = true;
    Tell(0, me().Position(), 90, 120);
    Steps(2);
    ASSERT_EQ(server.Asked().size(), 1) << "others would see it run for ever";
}

TEST_F(PlayersTest, TheUsersPlayerStaysOnTheMapAndOnTheFloor) {
    server.config.mapSize = {Vector3(-1, 0, -1), Vector3(1, 999999, 1)};
    Begin({"me"});
    stick.SetInput({1, 0});
    for (int i = 0; i < 40; ++i) {
        Steps(2);
        // Answers with the player's own place in each round; otherwise it would stop to wait and
        // might never reach the edge.
        Tell(0, me().Position(), 90, 200);
    }
    EXPECT_NEAR(me().Position().x, 1, 0.001);
    EXPECT_NEAR(me().Position().y, 0, 0.02);
}

TEST_F(PlayersTest, AThinWallHoldsTheUsersPlayerAtAnyFrameRate) {
    Begin({"me"});
    auto& wall = world.Create("Wall");
    wall.SetLayer(engine::Layer::Number("Environment"));
    wall.SetPosition({0, 0, 2});
    wall.Add<engine::Collider>([](auto& box) { box.size = {10, 4, 0.2F}; });
    stick.SetInput({0, 1});
    // At 10 frames a second a frame lasts 0.1 s. Above 2 metres a second its way is longer than
    // the wall's 0.2 metres, so a check of the end point alone could miss the wall.
    for (int rate : {10, 30}) {
        Put({0, 0, 0});
        for (int i = 0; i < 4 * rate; ++i) {
            world.Step(1.0 / rate);
            Tell(0, me().Position(), 0, 200);
        }
        // The near face lies at 2 - 0.2 / 2 = 1.9, and the player's middle stays 0.17 before it.
        EXPECT_NEAR(me().Position().z, 1.9 - 0.17, 0.02) << rate;
    }
    // Let go of, it stands.
    stick.SetInput({0, 0});
    Put({0, 0, -5});
    Steps(2);
    Vector3 place = me().Position();
    Steps(20);
    EXPECT_LT(glm::distance(me().Position(), place), 0.001);
}

TEST_F(PlayersTest, ABarrierHoldsTheUsersPlayerUntilItIsWornOff) {
    Begin({"me"});
    auto run = [this] {
        for (int i = 0; i < 60; ++i) {
            Steps(2);
            Tell(0, me().Position(), 0, 200);
        }
        return me().Position().z;
    };
    stick.SetInput({0, 1});
    server.onMapInfo.Raise({.obstacles = {{7, 5, 100, 0, {0, 0, 2}}}});
    EXPECT_LT(run(), 2);
    // The second run starts where the first one ended. This message is all that lies between them,
    // so getting past 3 shows that the barrier at z = 2 has gone.
    server.onMapInfo.Raise({.items = {{"a", 1, 2}}});
    EXPECT_GT(run(), 3);
}

TEST_F(PlayersTest, OthersGoTheWayThatTheyTell) {
    server.config.humanSpeedMax = 4;
    server.config.initPosition = {{5, 0, 0}, {0, 0, 0}};
    Begin({"me", "ann"});
    auto& ann = Player(1).Object();
    Tell(1, {0, 0, 0}, 45, 0);
    // 0.27 / 0.12 is 2.25, rounded to two pieces, which end at 0.12 and 0.24. The first keeps the
    // angle of 45; the last takes the heading of the way, 0, instead of the 90 that was told.
    Tell(1, {0, 0, 0.27F}, 90, 200);
    Steps(1);
    EXPECT_NEAR(ann.Position().z, 0.12, 1e-5);
    EXPECT_EQ(Heading(1), 45);
    Steps(1);
    EXPECT_NEAR(ann.Position().z, 0.24, 1e-5);
    EXPECT_EQ(Heading(1), 0) << "it looks where it goes";
    // Ten of these steps go on without news: 0.24 + 10 * 0.12 = 1.44. The other five don't move
    // it.
    Steps(15);
    EXPECT_NEAR(ann.Position().z, 1.44, 1e-4) << "ten steps without news";

    // From 1.44 to 9 is 7.56 metres, more than the 4 of one second, so the place is right before
    // any step is taken.
    Tell(1, {0, 0, 9}, 180, 0);
    EXPECT_EQ(ann.Position().z, 9) << "more than a second's way is a jump";
    server.onHeartBeat.Raise({{0, {}}, {1, {0, 0, 4}, 10, 0}});
    EXPECT_EQ(ann.Position().z, 4) << "who stands is put right";
    EXPECT_EQ(Heading(1), 10);
}

TEST_F(PlayersTest, WhoFallsLooksWhereHeDid) {
    server.config.initPosition = {{5, 0, 0}, {0, 1, 0}};
    Begin({"me", "ann"});
    Tell(1, {0, 1, 0}, 90, 0);
    // The way is a metre down and 0.01 along z. Its heading would be 0, but the level part is
    // shorter than a piece, so AddWay keeps the 90 that was told.
    Tell(1, {0, 0, 0.01F}, 90, 0);
    Steps(20);
    EXPECT_NEAR(Heading(1), 90, 0.01);
}

TEST_F(PlayersTest, WhoIsTooFarBehindDoesntGoAllTheOldWays) {
    Begin({"me", "ann"});
    auto& ann = Player(1).Object();
    // Half a metre at a time, and no step between: the device is slow.
    for (int i = 1; i <= 20; ++i) Tell(1, {2 + 0.5F * float(i), 0, 0}, 90, 200);
    // The messages end at x = 12. At 0.12 metres a step, 25 steps cover just 3 metres, so it gets
    // there only because OnReceive drops a queue of more than 25 pieces.
    Steps(25);
    EXPECT_NEAR(ann.Position().x, 12, 1.5);
}

TEST_F(PlayersTest, WhoStopsIsSeenStanding) {
    server.config.humanSpeedMax = 4;
    server.config.initPosition = {{5, 0, 0}, {0, 0, 0}};
    Begin({"me", "ann"});
    // In one frame, as after a moment without a line.
    Tell(1, {0, 0, 0.48F}, 0, 150);
    // The place is the same and the action differs, so this waits behind the four pieces of 0.12.
    // Played at once, it would make ann stand before she has gone anywhere.
    Tell(1, {0, 0, 0.48F}, 0, 0);
    Steps(20);
    EXPECT_EQ(Player(1).Moving().action, 0);
    EXPECT_NEAR(Player(1).Object().Position().z, 0.48, 0.01);

    Tell(1, {0, 0, 0.96F}, 0, 150);
    Steps(1);
    Tell(1, {0, 0, 0.96F}, 0, 0);
    // Three pieces and the stop are still queued. HandleHeartBeat clears them but puts the stop
    // back, and the next step plays it.
    server.onHeartBeat.Raise({{0, {}}, {1, {0, 0, 0.96F}, 0, 0}});
    Steps(1);
    EXPECT_EQ(Player(1).Moving().action, 0) << "a heartbeat drops the way, but not its end";
}

TEST_F(PlayersTest, ABiteCountsOnceAndSetsTheSpeedsAnew) {
    Begin({"me", "ann", "bob"});
    auto& ann = Player(1);
    int told = 0;
    players.onCount.Add(world.Create("Listener"), [&] { ++told; });
    ann.SpeedUp(2, 1);
    ann.SpeedUp(5, 2);
    // Health below zero, the start message and a health of 0 could each count as a bite. Together
    // they must give one zombie and one call.
    ann.UpdateHP(-5);
    server.onGameStart.Raise({GameStart::Start, 1, {}});
    server.onHitPoints.Raise({100, 0, 100});
    EXPECT_EQ(players.zombieCount(), 1);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(ann.state(), PlayerState::Zombie);
    EXPECT_EQ(ann.HP(), 0);
    world.Run(3);
    // At 4 metres a second a step is 0.12 m; what worked on the human doesn't count any more.
    Tell(1, ann.Object().Position() + Vector3(0, 0, 0.36F), 0, 200);
    float before = ann.Object().Position().z;
    Steps(1);
    EXPECT_NEAR(ann.Object().Position().z - before, 0.12, 1e-5);
}

TEST_F(PlayersTest, ABittenUserLiesForAMoment) {
    Begin({"me", "ann"});
    server.onHitPoints.Raise({0, 100});
    stick.SetInput({0, 1});
    // At 2.9 seconds the pushed stick has no effect yet; at 3.4 the player has moved.
    world.Run(2.9);
    EXPECT_EQ(me().Position().z, 0);
    world.Run(0.5);
    EXPECT_GT(me().Position().z, 0);
}

TEST_F(PlayersTest, NothingIsToldOrHeardOnceTheGameIsOver) {
    Begin({"me", "ann"});
    stick.SetInput({0, 1});
    Tell(1, Player(1).Object().Position() + Vector3(0, 0, 1), 0, 200);
    Steps(10);
    // The source on the player's own object is the one for steps, as a zombie's voice has a child
    // object.
    auto isHeard = [this](int player) {
        return !Player(player).Object().Get<engine::SoundSource>()->muted;
    };
    EXPECT_TRUE(isHeard(0) && isHeard(1));
    server.onResult.Raise({{}, {}});
    EXPECT_FALSE(isHeard(0) || isHeard(1)) << "nobody runs while one reads the result";
    server.Asked();
    float before = me().Position().z;
    world.Run(6);
    EXPECT_EQ(server.Asked(), Lines());
    EXPECT_EQ(me().Position().z, before);
    // Told after the end, this bite raises the count but may not put a notice over the result.
    server.onHitPoints.Raise({100, 0});
    EXPECT_EQ(players.zombieCount(), 1);
    EXPECT_FALSE(engine::Scenes::First<UINotice>());
}

TEST_F(PlayersTest, ATransferShowsNobodyWhoIsCloaked) {
    Begin({"me", "ann"});
    auto& ann = Player(1);
    ann.Cloaking(true);
    ann.TransferToPlace({3, 0, 3});
    world.Run(1);
    EXPECT_EQ(ann.Object().Position(), Vector3(3, 0, 3));
    // By now the transfer is over, and its end must not have shown a cloaked body.
    world.Run(1);
    EXPECT_FALSE(ann.Object().Get<PlayerLook>()->IsBodyShown());
    ann.Cloaking(false);
    EXPECT_TRUE(ann.Object().Get<PlayerLook>()->IsBodyShown());
}

TEST_F(PlayersTest, WhatWasToldBeforeATransferDoesntUndoIt) {
    Begin({"me"});
    const Vector3 door(9, 0, 9);
    Player(0).TransferToPlace(door);
    // After 0.8 seconds a told place is still ignored. The same place is accepted at 1.9.
    world.Run(0.8);
    Tell(0, {0, 0, 0.5F}, 0, 150);
    EXPECT_LT(glm::distance(me().Position(), door), 0.1);
    // Later the server means it.
    world.Run(1.1);
    Tell(0, {0, 0, 0.5F}, 0, 0);
    EXPECT_EQ(me().Position(), Vector3(0, 0, 0.5F));
}

TEST_F(PlayersTest, OfTwoWithTheUsersCodeTheFirstIsTheUser) {
    // The user isn't first in the list here, so he has to be found by his code and not by index 0.
    Begin({"ann", "me", "me"});
    EXPECT_EQ(players.GetMainPlayer(), &Player(1));
    EXPECT_FALSE(Player(2).isLocalPlayer);
    EXPECT_EQ(Player(0).displayName, "ann");
    EXPECT_EQ(Player(0).userCode, "id of ann");
    EXPECT_EQ(players.Get(3), nullptr);
}
