/*
 * Puts a credit box on the test screen, changes the user behind it and reads its labels after
 * simulated time has passed. The box takes over a changed balance on a later step of the world, so
 * a step or a run has to come between a change and its check. Besides plain following, the tests
 * cover counting up, balances that are held back, the end of the first day and the way to the
 * shop.
 */
#include "module/app/home/games/CreditBox.h"

#include "engine/assets/Resources.h"
#include "engine/scene/Template.h"
#include "module/app/home/testing/HomeTest.h"

namespace {

class CreditBoxTest : public HomeTest {
protected:
    std::string Shown() const { return box.coinText->text + " " + box.vokkText->text; }

    CreditBox& box =
        *engine::Instantiate(*engine::Resources::Load<engine::Template>("home/parts/CreditBox"),
                             &screen)
             .Get<CreditBox>();
};

TEST_F(CreditBoxTest, ItFollowsTheBalancesAndCountsUpToExactlyThem) {
    world.Step();
    EXPECT_EQ(Shown(), "1,000 10");
    User().coin = 1234567;
    world.Step();
    EXPECT_EQ(Shown(), "1,234,567 10");
    // Single precision doesn't know this number.
    User().coin = 16777217;
    box.UpdateCredit(true, 1);
    // Half of the one second is over, so the labels stand between the old number and the new one.
    world.Run(0.5);
    EXPECT_NE(Shown(), "1,234,567 10");
    EXPECT_NE(Shown(), "16,777,217 10");
    world.Run(0.6);
    EXPECT_EQ(Shown(), "16,777,217 10");
    box.UpdateCredit(true, 1);
    // The balance changes while a count is under way. The box must show 5 within a tenth of a
    // second, and the older count must not write over it during the rest of its second.
    User().coin = 5;
    world.Run(0.1);
    EXPECT_EQ(Shown(), "5 10");
    world.Run(1);
    EXPECT_EQ(Shown(), "5 10");
}

TEST_F(CreditBoxTest, WhatIsHeldBackIsShownUntilItIsLetGo) {
    {
        CreditsHold hold({500, 1});
        world.Step();
        EXPECT_EQ(Shown(), "500 1");
        // Stays hidden under the hold and comes out once the block has ended, next to the
        // untouched 1,000 coins.
        User().vokk = 20;
        world.Step();
        EXPECT_EQ(Shown(), "500 1");
    }
    world.Step();
    EXPECT_EQ(Shown(), "1,000 20");
}

TEST_F(CreditBoxTest, TheFirstDaysPackageEndsWithTheFirstDay) {
    User().isFreshUser = User().is1stDayPackAvailable = true;
    User().createdAsIso = "2024-01-01T00:00:00Z";
    world.Run(1);
    EXPECT_TRUE(User().is1stDayPackAvailable);
    world.Away(24 * 60 * 60);
    world.Run(1.1);
    EXPECT_FALSE(User().is1stDayPackAvailable || User().isFreshUser);
}

TEST_F(CreditBoxTest, ATouchLeadsToTheShopWhereSomethingMayWait) {
    auto original = engine::Resources::Load<engine::Template>("home/parts/ShopCreditBox");
    engine::SceneObject& shop = engine::Instantiate(*original, &screen);
    world.Step();
    EXPECT_FALSE(shop.Child("Badge")->Active());
    User().hasRandomBoxes = true;
    world.Step();
    EXPECT_TRUE(shop.Child("Badge")->Active());
    for (const char* balance : {"Coin", "Vokk"}) {
        world.shell.Calls();
        Click(*shop.Child(balance));
        EXPECT_EQ(
            world.shell.Calls().back(),
            "service.NativeProxyService.onOpenWithUrl(\"quvelo://home/credit?place=home\",true)");
    }
}

}  // namespace
