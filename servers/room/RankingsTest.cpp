/*
 * Lets two users in different rooms finish the same timed game, and checks the order, the ranks
 * and which results count where.
 */
#include "servers/room/RoomVisitors.h"

namespace {

TEST(Rankings, TheBestTimeOfEachCountsInTheRoomAndInTheWorld) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    for (auto [visitor, room] : {std::pair(&ann, "cave"), {&bob, "lagoon"}}) {
        visitor->Enter(Requests::Enter({}, room, qwcommonpb::RoomPlayType_Enum_Player));
        visitor->Heard(2);
    }
    auto clear = [](Visitor& visitor, double seconds) {
        qwpb::ReqClearMermaidUnderwaterCave request;
        request.set_cleartimeinseconds(seconds);
        EXPECT_TRUE(visitor.Call(QWorld::ClearMermaidUnderwaterCave, request));
    };
    clear(ann, 60);
    // Slower than her 60, so it changes nothing; the 0 after it is refused as a result.
    clear(ann, 70);
    clear(ann, 0);
    clear(bob, 50);
    auto best = ann.Call(QWorld::GetMermaidUnderwaterCaveWorldRanking, {});
    std::string told;
    for (const auto& rank : best->worldrank()) {
        told += rank.id() + " " + std::to_string(int(rank.score())) + " ";
    }
    // The shorter time comes first, and ann appears once despite her three reports.
    EXPECT_EQ(told, "bob 50 ann 60 ");
    EXPECT_EQ(best->myrank(), 2);
    // Bob's result is from the lagoon, so the cave lists ann alone.
    EXPECT_EQ(ann.Call(QWorld::GetMermaidUnderwaterCaveRoomRanking, {})->roomrank_size(), 1);
    EXPECT_EQ(ann.Call(QWorld::GetSkiJumpWorldRanking, {})->myrank(), -1);
}

}  // namespace
