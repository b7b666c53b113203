/*
 * Plays visitors against a room server inside a test world and compares the events each one hears
 * with a fixed list. The first test is one long story of entering, chatting, moving and leaving,
 * so its steps depend on their order. The second gives a visitor a made-up token and expects a
 * refusal.
 */
#include "module/app/world-protocol/RoomServer.h"

#include <gtest/gtest.h>

#include "module/app/world-protocol/RoomVisitors.h"

namespace {

using Events = std::vector<std::string>;

}  // namespace

TEST(RoomServer, MembersHearEachOther) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    qwcommonpb::RoomOption option;
    option.set_maxusercount(2);
    ann.Enter(Requests::EnterRandom({.avatar = "A"}, option));
    EXPECT_EQ(ann.Heard(5), (Events{"Entered ann", "RoomInfo ", "Players ", "Mine ", "Enter ann"}));
    bob.Enter(Requests::EnterRandom({}, option));
    EXPECT_EQ(bob.Heard(5).size(), 5u);
    EXPECT_EQ(ann.Heard(1), Events{"Enter bob"});

    EXPECT_TRUE(ann.Call(QCommon::Chat, *Requests::Chat("hi")));
    // A chat comes back to its sender as well as to the other visitor.
    EXPECT_EQ(ann.Heard(1), Events{"Chat ann"});
    EXPECT_EQ(bob.Heard(1), Events{"Chat ann"});
    EXPECT_EQ(bob.Last().chat(), "hi");

    auto moves = bob.client.Open(QCommon::Move, {}, bob.headers);
    moves.Write(Requests::Move({.angle = 90}));
    moves.Write(Requests::Act("IDLE"));
    EXPECT_EQ(ann.Heard(2), (Events{"Move bob", "Action bob"}));
    ann.stream.Write(Requests::Ping());
    EXPECT_EQ(ann.Heard(1), Events{"HeartBeat "});

    EXPECT_TRUE(bob.Call(QCommon::Exit, {}));
    EXPECT_EQ(bob.Heard(1), Events{"Self_Exit bob"});
    EXPECT_EQ(ann.Heard(1), Events{"Exit bob"});
    EXPECT_TRUE(Until(world, [&] { return bob.left; }));
    // Removal by the server reaches ann as the same `Self_Exit` that bob got for leaving himself,
    // here with the reason beside it.
    server.Remove("ann", qwcommonpb::BR_Kick);
    EXPECT_EQ(ann.Heard(1), Events{"Self_Exit ann"});
    EXPECT_EQ(ann.Last().banishreason(), qwcommonpb::BR_Kick);
}

TEST(RoomServer, TurnsStrangersAway) {
    engine::TestWorld world;
    RoomServer server;
    Visitor eve(world, server, "eve");
    eve.headers = {{"token", "guessed"}};
    EXPECT_EQ(eve.Call(QCommon::Chat, {}).Error().code, engine::RpcStatus::Unauthenticated);
    eve.Enter(Requests::Ping());
    EXPECT_TRUE(Until(world, [&] { return eve.left; }));
}
