/*
 * Plays the room without a server or network: the tests set the players, advance the time by hand
 * and look at the outcome. No player has an ear here, so whatever the room tells goes nowhere.
 * Most games are started by saying GameStart directly, which skips the wait for devices and the
 * coins. Things come in the order of their models, and the tests count on that.
 */
#include <gtest/gtest.h>

#include "module/app/minigame/net/GameRecords.h"
#include "servers/zombie/ZombieRoom.h"

using namespace MiniGame;

namespace {

/// Two on a device each, of whom the second one is the zombie, and one place for things.
class ZombieItemsTest : public testing::Test {
protected:
    // Player 1, who is ann, becomes the zombie. "me" stays human and can take things.
    ZombieItemsTest() { room.Say(GameStart{GameStart::Start, 1, {}}); }

    /// Goes to where the next thing lies, takes it up and uses it.
    int TakeAndUse() {
        // Longer than the pause of five seconds between things, so the next one is due. The only
        // place must be free for it, hence a thing has to be taken before another can come.
        room.Advance(6);
        room.Walk(Me(), {10, 0, 0});
        room.Advance(0.1);
        if (Me().role.items.empty()) return 0;
        ItemInfo held = Me().role.items[0];
        EXPECT_TRUE(room.UseItem(Me(), held.uuid));
        // The first use has taken it out of the player's hands.
        EXPECT_FALSE(room.UseItem(Me(), held.uuid));
        return held.modelId;
    }
    ZombieRoom::Player& Me() { return *room.Find("me"); }
    const std::vector<BuffInfo>& Effects(const char* user) { return room.Find(user)->role.buffs; }

    // The long game keeps its end out of the tests, which take well under a minute of it.
    ZombieRoom room{{.length = 1000, .itemPlaces = {{3, {10, 0, 0}}}},
                    {{.user = "me", .hasDevice = true}, {.user = "ann", .hasDevice = true}}};
};

TEST_F(ZombieItemsTest, ThingsHelpWhoeverUsesThem) {
    EXPECT_EQ(TakeAndUse(), 1);
    ASSERT_EQ(Effects("me").size(), 1);
    EXPECT_EQ(Effects("me")[0].buffId, 1);
    // Just over the five seconds that an effect lasts.
    room.Advance(5.1);
    EXPECT_TRUE(Effects("me").empty());
    for (int model : {2, 3}) EXPECT_EQ(TakeAndUse(), model);
    // With the fourth one nobody bites.
    EXPECT_EQ(TakeAndUse(), 4);
    room.Walk(*room.Find("ann"), {10, 0, 0.5F});
    double before = Me().hp;
    // One second, well within the five of the effect.
    room.Advance(1);
    EXPECT_EQ(Me().hp, before);
}

// Neither has a device, since only such players are moved by the room itself. The other door lies
// exactly where ann comes out, so without the rest of five seconds the second step would send her
// back.
TEST(ZombieRoom, WhoeverStepsIntoADoorComesOutOfTheNext) {
    ZombieRoom room({.doors = {{21, {9, 0, 0}}, {22, {-9, 0, 0}}}},
                    {{.user = "ann"}, {.user = "bob"}});
    room.Say(GameStart{GameStart::Start, 1, {}});
    ZombieRoom::Player& ann = *room.Find("ann");
    room.Walk(ann, {9, 0, 0});
    room.Advance(0.1);
    EXPECT_EQ(ann.move.pos.x, -9);
    room.Advance(1);
    EXPECT_EQ(ann.move.pos.x, -9) << "not back at once";
}

TEST(ZombieRoom, NobodyWaitsLongForADeviceThatNeverAsks) {
    // Ann has asked but hears nothing yet, so the game can't begin and the waiting goes on.
    ZombieRoom room({.patience = 20}, {{.user = "ann", .hasDevice = true, .hasAsked = true},
                                       {.user = "bob", .hasDevice = true}});
    room.Advance(19);
    EXPECT_FALSE(room.Find("bob")->hasLeft);
    // Makes exactly 20, which is enough: patience ends when it is reached, not only when it is
    // passed.
    room.Advance(1);
    EXPECT_TRUE(room.Find("bob")->hasLeft);
    EXPECT_FALSE(room.Find("ann")->hasLeft);
}

TEST_F(ZombieItemsTest, BarriersWearOffWhereZombiesAre) {
    // The fifth thing is the barrier, and the four before it have to be used up first.
    for (int model : {1, 2, 3, 4, 5}) EXPECT_EQ(TakeAndUse(), model);
    ASSERT_EQ(room.Map().oinfo_size(), 1);
    // The zombie is far away, so time alone takes nothing.
    room.Advance(1);
    EXPECT_EQ(room.Map().oinfo(0).obstaclehp(), 100);
    ZombieRoom::Player& ann = *room.Find("ann");
    const auto barrier = FromVec3(room.Map().oinfo(0).pos());
    room.Walk(ann, barrier);
    room.Advance(1);
    EXPECT_EQ(room.Map().oinfo(0).obstaclehp(), 50);
    // Another 55 points, more than the 50 that are left, so the barrier disappears.
    room.Advance(1.1);
    EXPECT_EQ(room.Map().oinfo_size(), 0);
}

}  // namespace
