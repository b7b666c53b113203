/*
 * Plays the fortune cards and the bonus popup with prepared answers of the service. The time the
 * tests let pass follows the waits in the screen: they look in while cards turn, after the last
 * one has turned and after the reward has opened. Two of them leave early, to make sure that an
 * item then arrives exactly once and without a popup left behind.
 */
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/home/games/BonusTimeController.h"
#include "module/app/home/games/FortuneController.h"
#include "module/app/home/testing/HomeTest.h"

namespace {

class FortuneTest : public HomeTest {
protected:
    FortuneController& OpenCards() {
        auto& fortune = Open<FortuneController>();
        EXPECT_TRUE(world.RunUntil([&] { return fortune.cards->Active(); }));
        // The cards come 0.3 seconds after loading, and this lets them settle before a test
        // touches one.
        world.Run(0.6);
        return fortune;
    }
    static void Choose(const FortuneCards& cards, size_t i) {
        // Raised directly on the button, without a touch at a place on the screen.
        cards.cards[i]->button->clicked.Raise();
    }
    static std::string Counts(const FortuneCards& cards) {
        std::string counts;
        for (const auto& card : cards.cards) counts += card->countText->text + " ";
        return counts;
    }
};

TEST_F(FortuneTest, TheServiceDecidesWhatTheFirstChosenCardGives) {
    Answer("ReceiveFortuneRewardRequest",
           R"({"fortuneReward": {"rewardType": "COIN", "count": 1500}, "falsedReward": [
               {"rewardType": "VOKK", "count": 2}, {"rewardType": "COIN", "count": 49}, {"rewardType": "COIN", "count": 50}]})");
    auto& fortune = OpenCards();
    fortune.bubbleText->text = "Good luck!";
    ExpectLook("games", "Fortune");
    User().coin = 2500;
    Choose(*fortune.cards, 2);
    // Comes too late and must change nothing: one request is sent, and the third card holds the
    // prize.
    Choose(*fortune.cards, 3);
    // The others start after 0.7 seconds and the last has turned at 1.5, while the row waits until
    // 1.86. The picture is therefore taken with all cards turned and no popup yet.
    world.Run(1.7);
    // The three false rewards fill the remaining places from the left, and the fifth card stays
    // empty, hence the second space at the end.
    EXPECT_EQ(Counts(*fortune.cards), "2 49 1,500 50  ");
    EXPECT_EQ(Sent("ReceiveFortuneRewardRequest"), 1U);
    engine::ExpectPicture(world.Picture(), "module/app/home/games/pictures/FortuneTurned.png");
    world.Run(1);
    EXPECT_EQ(Top<RewardController>()->messageText->text, "You got 1,500 coins!");
    Popup::ActivePopup()->Close();
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
}

TEST_F(FortuneTest, ARefusedCardClosesTheScreen) {
    Refuse("ReceiveFortuneRewardRequest", "1");
    auto& fortune = OpenCards();
    Choose(*fortune.cards, 0);
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
    EXPECT_TRUE(Toast::IsAnyToastShowing());
}

TEST_F(FortuneTest, WhoLeavesWhileTheCardsTurnHasTheItemOnce) {
    Answer("ReceiveFortuneRewardRequest",
           R"({"fortuneReward": {"rewardType": "ITEM", "itemCode": "HAT_1"}})");
    auto& fortune = OpenCards();
    Choose(*fortune.cards, 0);
    // Still within the 0.7 seconds of the chosen card, before the others begin.
    world.Run(0.5);
    fortune.Close();
    world.Run(3);
    EXPECT_EQ(Popup::PopupCount(), 0);
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("HAT_1"), 1);
}

TEST_F(FortuneTest, ABonusIsHiddenInTheBalancesUntilItIsSeen) {
    QuveloBonusTimeModel offer;
    offer.type = "Box";
    offer.title = "Bonus time!";
    offer.description = "Open it\\nand see";
    offer.bonusTimeReward = {.rewardType = "ITEM", .itemCode = "HAT_1"};
    auto* bonus = BonusTimeController::Offer(offer, {200, 10});
    world.Run(0.5);
    ExpectLook("games", "BonusBox");
    bonus->BoxOpenClick();
    // The second click must not open the box again: one reward popup lies over the bonus, and the
    // item is there once.
    bonus->BoxOpenClick();
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 2);
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("HAT_1"), 1);
    Popup::CloseAll();
    world.Run(1);

    offer.type = "Card";
    bonus = BonusTimeController::Offer(offer, {200, 10});
    world.Run(0.5);
    // Leaving without turning a card still gives the item, now the second one, and tells so in a
    // toast.
    bonus->Leave();
    world.Run(1);
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("HAT_1"), 2);
    EXPECT_TRUE(Toast::IsAnyToastShowing());
    offer.type = "?";
    // A type that isn't known opens no popup.
    EXPECT_FALSE(BonusTimeController::Offer(offer, {}));
}

}  // namespace
