/*
 * Opens the popups and the playing screen of the shooting game with fixed numbers and compares
 * them with stored pictures. Where the picture alone would not say enough, texts, sliders and
 * counts are checked as well. The fixture loads the tables that the popups read and uses its own
 * content, so nothing depends on a server. Time passes only through world.Run, which lets each
 * picture be taken at the same moment.
 */
#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/world/activity/shooting/WorldShootingCollectionPopup.h"
#include "module/app/world/activity/shooting/WorldShootingContollerUI.h"
#include "module/app/world/activity/shooting/WorldShootingResultPopup.h"
#include "module/app/world/activity/shooting/WorldShootingRewardPopup.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/OwnContent.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {
namespace {

class ShootingLookTest : public ScreenTest {
protected:
    // The tables are already in place here, since members are built before the constructor's body
    // runs.
    ShootingLookTest() { UseOwnContent(world); }

    static constexpr const char* folder = "module/app/world/activity/shooting";
    MasterData::WithTables tables{
        {"Item", "ShootingItemEffect", "ShootingScoreReward", "WorldLocalization"}};
};

TEST_F(ShootingLookTest, PointsGoOnToTheNextRewardAndShowTheOnesTheyReach) {
    // The total goes from 1250 to 1700. The reward reached on the way is shown first, and the
    // result is looked at only after it has been closed.
    auto* popup = WorldShootingResultPopup::Create({1250, 1700, true});
    popup->Open();
    world.Run(1.5);
    EXPECT_TRUE(popup->reward->Active());
    ExpectLook(folder, "Reward");
    popup->OnClickCloseRewardPopup();
    world.Run(1.5);
    EXPECT_EQ(popup->text_total_score->text, "1,700");
    EXPECT_FLOAT_EQ(popup->slider->filled, 0.8F);
    ExpectLook(folder, "Result");
}

TEST_F(ShootingLookTest, AllRewardsStandOnOneStrip) {
    WorldShootingRewardPopup::Show(1250);
    world.Run(0.5);
    auto* popup = WorldBasePopup::FindActive<WorldShootingRewardPopup>();
    ASSERT_TRUE(popup);
    EXPECT_FLOAT_EQ(popup->slider->filled, 0.5F);
    ExpectLook(folder, "Rewards");
    // A second tap while the first one was being answered.
    WorldShootingRewardPopup::Show(1250);
    // One Close has to be enough: if the second Show had put another popup on top, one would still
    // be active half a second later.
    popup->Close();
    world.Run(0.5);
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldShootingRewardPopup>());
}

TEST_F(ShootingLookTest, CostumesTellWhatTheyBring) {
    // One short title, one long and one in Korean, so the picture shows how each of them fits its
    // cell.
    ShowCatalogue(world, R"({"contents":[
        {"id":"HAT_00","title":"Hat","thumbnail":"Item/hat","path":"x","keywords":["pindlewick_clothes"]},
        {"id":"HAT_01","title":"A cap with a long name","thumbnail":"Item/hat","path":"x","keywords":["pindlewick_clothes"]},
        {"id":"HAT_02","title":"모자","thumbnail":"Item/hat","path":"x","keywords":["pindlewick_clothes"]}]})");
    // Only HAT_00 is owned, and both functions agree on that. Its 0 is a value all the same; the
    // other two give an empty optional.
    QuveloInventory::Now() = {[](std::string_view asked) {
                                  return asked == "HAT_00" ? std::optional<int64_t>(0)
                                                           : std::nullopt;
                              },
                              [] { return std::vector<std::string>{"HAT_00"}; }};
    WorldShootingCollectionPopup::Show();
    world.Run(0.5);
    ExpectLook(folder, "Costumes");
}

TEST_F(ShootingLookTest, CostumesThatCouldntBeHadCanBeAskedForAgain) {
    LoseCatalogue(world);
    WorldShootingCollectionPopup::Show();
    // Long enough for the popup to give up on the catalogue; the count then stays blank instead of
    // showing a number.
    world.Run(31);
    auto* popup = WorldBasePopup::FindActive<WorldShootingCollectionPopup>();
    EXPECT_EQ(popup->text_count->text, "");
    ShowCatalogue(world, R"({"contents":[{"id":"HAT_00","keywords":["pindlewick_clothes"]}]})");
    // Only now does the catalogue answer, so the one costume in the list shows that the button
    // really asks again.
    popup->collectionView->empty->Get<WhyEmpty>()->OnClickAgain();
    world.Run(0.5);
    EXPECT_EQ(popup->collectionView->Count(), 1);
}

TEST_F(ShootingLookTest, TheScreenOfWhoShoots) {
    // No controller runs here, so the test itself sets everything a game would show, after Reset
    // has put the screen into its starting state.
    auto* ui = WorldBasePopup::Create<WorldShootingContollerUI>(WorldBasePopup::LAYER::CONTENTS);
    ui->Open();
    ui->Reset();
    ui->ShowNumbers(1250, 7);
    ui->ShowMostShots(11);
    ui->ShowAim(true);
    ui->SetTimer(0.6F);
    ui->ShowHelpTop(true);
    ui->point->Object().SetActive(true);
    ui->ShowHit({0.3F, -0.2F});
    ui->ShowJudgement("Shooting/UIFX_PW_CHAIN", "3");
    ui->ShowPoints(300);
    world.Settle();
    // The hit, the judgement and the points are caught 0.3 seconds in; another time here would
    // need a new picture.
    world.Run(0.3);
    engine::ExpectPicture(world.Picture(), std::string(folder) + "/pictures/Screen.png");
}

}  // namespace
}  // namespace QuveloWorld
