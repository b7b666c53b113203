/*
 * Two visitors enter the tower map one after the other and must hear of the same round; a step and
 * a purchase are then refused while the climb hasn't started.
 */
#include "servers/room/RoomVisitors.h"

namespace {

TEST(JumpTower, WhoEntersHearsOfTheRoundAndNobodyIsRewardedBeforeIt) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    qwcommonpb::RoomOption tower;
    tower.set_mapcode("map/Game_Jump");
    tower.set_maxusercount(5);
    ann.Enter(Requests::EnterRandom({}, tower));
    EXPECT_EQ(ann.Heard(6).back(), "TowerOfHell ");
    double start = ann.Last().towerofhell().starttime();
    bob.Enter(Requests::EnterRandom({}, tower));
    bob.Heard(6);
    EXPECT_EQ(bob.Last().towerofhell().starttime(), start);

    qwpb::ReqClearTowerOfHell step;
    step.set_clearstep(1);
    EXPECT_FALSE(ann.Call(QWorld::ClearTowerOfHell, step));
    qwpb::ReqBuyTowerOfHellItem umbrella;
    umbrella.set_productid("tower_umbrella");
    // Nothing has been cleared, so ann has 0 coins, and the umbrella costs 100.
    EXPECT_FALSE(ann.Call(QWorld::BuyTowerOfHellItem, umbrella));
    EXPECT_EQ(ann.Call(QWorld::GetTowerOfHellInfo, {})->coin(), 0);
}

}  // namespace
