#include "servers/room/Company.h"

#include "servers/room/RoomVisitors.h"

namespace {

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
    std::vector<std::string> heard;
    auto hears = [&](const std::string& event) {
        return Until(world, [&] {
            for (std::string& each : zoe.Heard(0)) heard.push_back(std::move(each));
            return std::ranges::count(heard, event) > 0;
        });
    };
    EXPECT_TRUE(hears("Enter leo"));
    std::ignore = zoe.Call(QCommon::Chat, *Requests::Chat("Hello"));
    EXPECT_TRUE(hears("Chat leo"));

    std::ignore = zoe.Call(QCommon::Exit, {});
    for (int i = 0; i < 500; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        world.Step();
    }
    Visitor late(world, server, "late");
    enter(late);
    late.Heard(2);
    EXPECT_EQ(late.before.players_size(), 0);
}

TEST(Company, NobodyLeavesAUserForAnotherOne) {
    engine::TestWorld world;
    RoomServer server;
    Company company(server.Address());
    auto hears = [&](Visitor& visitor, const std::string& event) {
        std::vector<std::string> heard;
        return Until(world, [&] {
            for (std::string& each : visitor.Heard(0)) heard.push_back(std::move(each));
            return std::ranges::count(heard, event) > 0;
        });
    };
    Visitor zoe(world, server, "zoe");
    Visitor ben(world, server, "ben");
    zoe.Enter(Requests::Enter({.name = "Zoe"}, "park", qwcommonpb::RoomPlayType_Enum_Player));
    company.Join("zoe", "park");
    EXPECT_TRUE(hears(zoe, "Enter leo"));
    ben.Enter(Requests::Enter({.name = "Ben"}, "garden", qwcommonpb::RoomPlayType_Enum_Player));
    company.Join("ben", "garden");
    EXPECT_TRUE(hears(ben, "Enter max"));
    EXPECT_EQ(std::ranges::count(zoe.Heard(0), "Exit leo"), 0);
}

}  // namespace
