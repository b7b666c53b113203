/*
 * Runs Company against a room server and checks, through what visitors hear, when the friends
 * come, answer and leave. The first test follows one pair from arrival to departure; the second
 * has users in two rooms and expects a pair of their own for each.
 */
#include "servers/room/Company.h"

#include "servers/room/RoomVisitors.h"

namespace {

// Strikes the heard events from its own copy of the set, so they may come in any order and among
// others.
bool Hears(engine::TestWorld& world, Visitor& visitor, std::set<std::string> events) {
    return Until(world, [&] {
        for (const std::string& each : visitor.Heard(0)) events.erase(each);
        return events.empty();
    });
}

TEST(Company, FriendsComeToWhoIsThereAnswerAndLeaveWithThem) {
    engine::TestWorld world;
    RoomServer server;
    Company company(server.Address());
    auto enter = [](Visitor& visitor) {
        visitor.Enter(
            Requests::Enter({.name = "Zoe"}, "park", qwcommonpb::RoomPlayType_Enum_Player));
    };
    Visitor zoe(world, server, "zoe");
    enter(zoe);
    company.Join("zoe", "park");
    EXPECT_TRUE(Hears(world, zoe, {"Enter mia", "Enter leo"}));
    std::ignore = zoe.Call(QCommon::Chat, *Requests::Chat("Hello"));
    EXPECT_TRUE(Hears(world, zoe, {"Chat leo"}));

    // They don't stay for who only watches.
    Visitor eve(world, server, "eve");
    eve.Enter(Requests::Enter({}, "park", qwcommonpb::RoomPlayType_Enum_Spectator));
    eve.Heard(2);
    std::ignore = zoe.Call(QCommon::Exit, {});
    EXPECT_TRUE(Hears(world, eve, {"Exit mia", "Exit leo"}));
    // Join isn't called for this visitor, so an empty list shows that both friends have left the
    // park.
    Visitor late(world, server, "late");
    enter(late);
    late.Heard(2);
    EXPECT_EQ(late.before.players_size(), 0);
}

TEST(Company, NobodyLeavesAUserForAnotherOne) {
    engine::TestWorld world;
    RoomServer server;
    Company company(server.Address());
    Visitor zoe(world, server, "zoe");
    Visitor ben(world, server, "ben");
    zoe.Enter(Requests::Enter({.name = "Zoe"}, "park", qwcommonpb::RoomPlayType_Enum_Player));
    company.Join("zoe", "park");
    EXPECT_TRUE(Hears(world, zoe, {"Enter leo"}));
    ben.Enter(Requests::Enter({.name = "Ben"}, "garden", qwcommonpb::RoomPlayType_Enum_Player));
    company.Join("ben", "garden");
    // Mia and Leo are taken by the park, which leaves the second pair for the garden.
    EXPECT_TRUE(Hears(world, ben, {"Enter max"}));
    // Checked only after Max has come, when the friends for the garden have been chosen.
    EXPECT_EQ(std::ranges::count(zoe.Heard(0), "Exit leo"), 0);
}

}  // namespace
