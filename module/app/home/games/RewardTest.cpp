/*
 * Runs three rewards through `RewardController::Show`, closing the first popup and skipping at the
 * second.
 */
#include "module/app/home/games/RewardController.h"
#include "module/app/home/testing/HomeTest.h"

namespace {

using Quvelo::Services::RewardType;

// `end` is a reference and is written when the routine finishes, so the caller's string has to
// live until then.
engine::Routine Show(std::vector<RewardController::Reward> rewards, std::string& end) {
    end = co_await RewardController::Show(std::move(rewards), {200, 10}) ? "seen" : "skipped";
}

class RewardTest : public HomeTest {};

TEST_F(RewardTest, SeveralRewardsComeOneAfterTheOtherUntilTheUserSkipsThem) {
    std::string end;
    std::vector<RewardController::Reward> rewards{
        {.type = RewardType::COIN, .count = 800},
        {.type = RewardType::ITEM,
         .item = "HAT_1",
         .thumbnail = "https://pictures/clothes/HAT_01.png"},
        {.type = RewardType::ITEM, .item = "HAT_2"}};
    engine::Dispatcher::Start(Show(rewards, end));
    // Closed or killed meanwhile, they are his all the same.
    EXPECT_TRUE(QuveloAccountUser::HasItem("HAT_1") && QuveloAccountUser::HasItem("HAT_2"));
    world.Run(0.6);
    auto* first = Top<RewardController>();
    EXPECT_EQ(first->messageText->text, "You got 800 coins!");
    // The coins count up from 200. After 0.6 seconds they must still be on their way, and 1.5
    // seconds later they stand at 1,000.
    EXPECT_NE(first->creditBox->coinText->text, "1,000");
    world.Run(1.5);
    EXPECT_EQ(first->creditBox->coinText->text, "1,000");
    // A plain close leads to the next reward; `Skip` further down ends the row before HAT_2 gets
    // its popup.
    first->Close();
    world.Run(2.5);
    ExpectLook("games", "Reward");
    Top<RewardController>()->Skip();
    world.Run(1);
    EXPECT_EQ(end, "skipped");
    EXPECT_EQ(Popup::PopupCount(), 0);
}

}  // namespace
