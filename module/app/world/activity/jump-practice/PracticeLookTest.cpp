/*
 * Compares the practice popups with stored looks: the record and star popups of a run, and the
 * choice of courses.
 */
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeLevelPopup.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeRewardPopup.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {
namespace {

using Popup = Game::JumpGamePracticeRewardPopup;

class PracticeLookTest : public ScreenTest {};

TEST_F(PracticeLookTest, ARunIsShownWithItsTrophyAndItsStars) {
    auto* record = Popup::CreateRecord(qwpb::JPWorldRecord, 34.56, 31.2);
    record->Open();
    ExpectLook("module/app/world/activity/jump-practice", "WorldRecord");
    record->Close();
    // Gives the closed record popup time to go, so that it doesn't appear in the look of the star
    // popup.
    world.Run(1);
    qwpb::CashItem cash;
    cash.set_cashid("coin");
    cash.set_changedcash(20);
    Popup::CreateStar(cash, {qwpb::JPClearStarBronze}, qwpb::JPClearStarSilver)->Open();
    ExpectLook("module/app/world/activity/jump-practice", "SilverStar");
}

TEST_F(PracticeLookTest, CoursesAreChosenByTheirColour) {
    MasterData::WithTables tables({"TowerOfTraining", "WorldLocalization"});
    // Its pictures come with the worlds' content.
    world.Expect("[LoadIcon] Load Texture failed");
    Game::JumpGamePracticeLevelPopup::Show("blue_2");
    ExpectLook("module/app/world/activity/jump-practice", "Courses");
}

}  // namespace
}  // namespace QuveloWorld
