/*
 * Plays through fishing, a shooting range and the use of an item, and checks that all of them
 * count in one and the same purse.
 */
#include "servers/room/RoomVisitors.h"

namespace {

TEST(Purse, HoldsWhatIsBoughtUsedAndWonTogether) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    ann.Enter(Requests::Enter({}, "park", qwcommonpb::RoomPlayType_Enum_Player));
    ann.Heard(2);

    server.Give("ann", "QW_ITEM_WORMBAIT", 5);
    qwpb::ReqReadyFishing pond;
    pond.set_fishingspot("/Pond");
    EXPECT_TRUE(ann.Call(QWorld::ReadyFishing, pond));
    qwpb::ReqSetFishing cast;
    cast.set_bait("QW_ITEM_WORMBAIT");
    EXPECT_TRUE(ann.Call(QWorld::SetFishing, cast));
    EXPECT_TRUE(ann.Call(QWorld::StartFishingGame, {}));
    // The start of the game comes as an event and not with the answer, so it has to be waited for.
    EXPECT_TRUE(Until(world, [&] { return ann.Last().has_startminigame(); }));
    // 20 at first and 5 given make 25; one is used as bait.
    EXPECT_EQ(ann.Last().startminigame().item().count(), 24);
    EXPECT_TRUE(ann.Call(QWorld::EndFishing, {}));

    qwpb::ReqSetShootingRange booth;
    booth.set_objectid("/Booth");
    EXPECT_TRUE(ann.Call(QWorld::SetShootingRange, booth));
    qwpb::ReqShooting shot;
    shot.set_shotscore(500);
    EXPECT_TRUE(ann.Call(QWorld::Shooting, shot));
    qwpb::ReqUseItem bubbles;
    bubbles.set_item("item_bubbles");
    // 10 at first and 11 after one is used: the shot has won 2.
    EXPECT_EQ(ann.Call(QWorld::UseItem, bubbles)->item().count(), 11);
    EXPECT_EQ(server.Owned("ann")["item_bubbles"], 11);
    EXPECT_FALSE(server.Owned("ann").contains("vehicle_scooter"));
}

}  // namespace
