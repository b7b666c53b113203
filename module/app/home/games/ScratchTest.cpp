/*
 * Plays scratch games through the real popups against prepared service answers, with time moved on
 * by hand. Helpers build a game, open it and tap its cards; the tests then look at the requests
 * sent, the popups and toasts shown, and what the user owns. They cover both kinds of game, the
 * paid further pick, refused, late and lost answers, and the list the games are started from.
 */
#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/home/games/CurrencyRewardController.h"
#include "module/app/home/games/RewardController.h"
#include "module/app/home/games/ScratchCard.h"
#include "module/app/home/games/ScratchCardController.h"
#include "module/app/home/testing/HomeTest.h"
#include "module/app/orders/testing/Till.h"
#include "module/app/popup/MessageBox.h"

namespace {

/// A game with that type, prize and results.
std::string Game(const char* type, const char* prize, const char* results, bool isWinner) {
    // Doubled braces come out as single ones, while {0} to {3} take the arguments. Tests rely on
    // the fixed numbers: one more pick costs 1500 coins and the bonus is 30.
    return engine::Format(
        R"({{"scratch": {{"code": "g1", "type": "{0}", "isWinner": {3}, "onceMoreCoin": 1500, "safeAreaColor": "#FF8A7A",
        "mainGame": {{{1}, "resultCase": [{2}], "loserImages": ["https://pictures/icons/paw.png"],
            "winnerImages": ["https://pictures/clothes/HAT_01.png"]}},
        "bonusGame": {{"rewardCase": [{{"type": "bonus", "rewardType": "COIN", "rewardCount": 30}}]}}}}}})",
        type, prize, results, isWinner ? "true" : "false");
}

constexpr const char* coins = R"("rewardType": "COIN", "rewardCount": 700)";
// Single braces will do here, because the text is put in as an argument and isn't read as a format
// itself.
constexpr const char* items =
    R"("rewardType": "ITEM", "rewardItems": [{"code": "HAT_1", "thumbnail": "https://pictures/clothes/HAT_01.png"}])";

class ScratchTest : public HomeTest {
protected:
    ScratchCardController& Play(const std::string& game) {
        // The answer has to be there before Open, since the popup asks for its game as it starts.
        // The half second afterwards lets it load and show its panel.
        Answer("ScratchRequest_v2", game);
        auto& popup = *TemplateFactory::Instantiate<ScratchCardController>();
        popup.scratchCardId = "g1";
        popup.Open();
        world.Run(0.5);
        return popup;
    }
    void Pick(ScratchCardController& popup, size_t i, double seconds = 0.6) {
        popup.buttons[i]->button->clicked.Raise();
        world.Run(seconds);
    }
};

TEST_F(ScratchTest, ThePlayIsCommittedOnceAndPaysWhatTheServiceConfirms) {
    Answer("ScratchOffRequest_v2", "{}");
    // Three results mean that the third card turned ends the round, whichever cards are tapped.
    auto& popup = Play(Game("Horizontal4X3", coins, R"("loser", "bonus", "winner")", true));
    EXPECT_EQ(popup.navigationBar->color, engine::Color::Parse("#FF8A7A"));
    ExpectLook("games", "Scratch");
    // By a quick finger.
    for (size_t i : {0, 0, 5, 7}) Pick(popup, i, 0.1);
    world.Run(0.6);
    ExpectLook("games", "ScratchPicked");
    world.Run(1);
    // Turning several cards still sends one play, as it is committed after the last result has
    // been taken.
    EXPECT_EQ(Sent("ScratchOffRequest_v2"), 1U);
    // The prize of 700 and the bonus of 30 are both coins, so they are told as one sum.
    EXPECT_EQ(Top<RewardController>()->messageText->text, "You got 730 coins!");
    Popup::ActivePopup()->Close();
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
}

TEST_F(ScratchTest, ARefusedPlayGivesNothing) {
    // PlayCard knows this code as a sign of an earlier play, yet as the answer to this play it has
    // to count as a refusal.
    Refuse("ScratchOffRequest_v2", "31108");
    auto& popup = Play(Game("Zigzag4X3", items, R"("winner")", true));
    // With a single result, opening all turns one card and stops.
    popup.AutoScratchOpen();
    world.Run(2);
    // The service has to learn from the request itself that all cards were opened at once.
    EXPECT_TRUE(std::ranges::any_of(world.http.Requests(), [](const auto& sent) {
        return sent.body.contains(R"("isAutoOpen":true)");
    }));
    EXPECT_EQ(Popup::PopupCount(), 0);
    EXPECT_TRUE(Toast::IsAnyToastShowing());
    EXPECT_FALSE(QuveloAccountUser::HasItem("HAT_1"));
}

TEST_F(ScratchTest, WhoseGameCantBeHadIsToldSo) {
    // The answer succeeds but holds no game, which Load must treat like a failed one.
    Play("{}");
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
    EXPECT_TRUE(Toast::IsAnyToastShowing());
}

TEST_F(ScratchTest, WhoLeavesAfterThePlayHasThePrizeOnce) {
    Answer("ScratchOffRequest_v2", "{}");
    // The two rounds take different paths: with an answer OnLeave tells the prize, without one
    // RunCommit does it after the popup has gone.
    for (bool isAnswered : {true, false}) {
        auto& popup = Play(Game("Horizontal4X3", items, R"("winner")", true));
        // Of the advert for it.
        int told = 0;
        popup.onPlayed = [&told] { ++told; };
        if (!isAnswered) world.http.Hold();
        Pick(popup, 3, 1.3);
        Click(*popup.Object().Child("Safe/Close"));
        world.Run(1);
        EXPECT_EQ(Popup::PopupCount(), 0) << "it would be told twice";
        // Lets the held play through after the popup has closed, so just the routine that outlives
        // it can tell the prize.
        if (!isAnswered) world.http.Release(world.http.Requests().size() - 1);
        world.Run(0.5);
        EXPECT_EQ(engine::Scenes::First<Toast>()->messageText->text, "You won something!");
        world.Run(4);
        // The item from the first round is still owned in the second, so one hat for each round
        // gives 1 and then 2.
        EXPECT_EQ(QuveloAccountUser::GetItemQuantity("HAT_1"), isAnswered ? 1 : 2);
        // The callback has to run once in both rounds, even when the popup no longer exists.
        EXPECT_EQ(told, 1);
    }
}

TEST_F(ScratchTest, OneMorePickIsPaidForBeforeItIsSeen) {
    Answer("ScratchOffRequest_v2", "{}");
    // The first round is lost, so the prize can come just from this result, which turns isWinner
    // round.
    Answer("ScratchOnceMoreRequest_v2", R"({"scratch": {"type": "winner"}})");
    Answer("ScratchOnceMoreOffRequest_v2", "{}");
    Answer("AccountUser_v5", "{}");
    auto& popup = Play(Game("Horizontal4X3", coins, R"("loser", "bonus")", false));
    Pick(popup, 0);
    // The second result is the last one and a bonus, which leads to the popup with the offer.
    Pick(popup, 1);
    world.Run(2);
    auto* offer = Top<CurrencyRewardController>();
    EXPECT_EQ(offer->messageText->text, "You got 30 coins!");
    EXPECT_EQ(offer->onceMoreCoinText->text, "1,500");
    ExpectLook("games", "ScratchBonus");
    offer->OnOneMoreButtonClick();
    world.Run(1);
    // Nobody tells what there is before: nothing is paid, and the card stays closed.
    world.http.Answer("https://api/AccountUser_v5", engine::HttpResponse{.status = 504});
    // The payment can't start without the balances, so play_ falls back to None and the result
    // stays in the list for a later tap.
    Pick(popup, 2, 1);
    EXPECT_FALSE(popup.buttons[2]->IsOpened());
    EXPECT_EQ(Sent("ScratchOnceMoreOffRequest_v2"), 0U);
    Answer("AccountUser_v5", "{}");
    // Card 1 was opened in the first round and does nothing. Card 2 pays and takes the single new
    // result, which leaves none for card 3.
    for (size_t i : {1, 2, 3}) Pick(popup, i);
    world.Run(2);
    EXPECT_EQ(Sent("ScratchOnceMoreOffRequest_v2"), 1U);
    // The further pick goes by its own request and must not send the first play again.
    EXPECT_EQ(Sent("ScratchOffRequest_v2"), 1U);
    // Not 730: the bonus of 30 was told before the further pick, so the prize stands alone.
    EXPECT_EQ(Top<RewardController>()->messageText->text, "You got 700 coins!");
}

TEST_F(ScratchTest, OneMorePickIsOfferedAgainWhenNobodyHasAnswered) {
    Answer("ScratchOffRequest_v2", "{}");
    world.http.Answer("https://api/ScratchOnceMoreRequest_v2", engine::HttpResponse{.status = 504});
    auto& popup = Play(Game("Horizontal4X3", coins, R"("loser")", false));
    Pick(popup, 0);
    world.Run(2);
    Top<CurrencyRewardController>()->OnOneMoreButtonClick();
    world.Run(1);
    // A missing answer shows a toast but must keep the offer open, which the second click below
    // depends on.
    EXPECT_TRUE(Toast::IsAnyToastShowing());
    Answer("ScratchOnceMoreRequest_v2", R"({"scratch": {"type": "winner"}})");
    Top<CurrencyRewardController>()->OnOneMoreButtonClick();
    world.Run(1);
    // The new round has begun: a card not opened before can be tapped again after EndPicks had
    // locked them all.
    EXPECT_TRUE(popup.buttons[1]->button->interactable);
}

TEST_F(ScratchTest, WhoHasWonNothingIsToldSo) {
    Answer("ScratchOffRequest_v2", "{}");
    std::string game = Game("Horizontal4X3", coins, R"("loser")", false);
    // A bonus of 0 adds nothing to the sum. The popup still comes, because it also carries the
    // offer of one more pick.
    auto& popup = Play(engine::Text::Replace(game, R"("rewardCount": 30)", R"("rewardCount": 0)"));
    Pick(popup, 0);
    world.Run(2);
    EXPECT_EQ(Top<CurrencyRewardController>()->messageText->text, "Not this time");
}

TEST_F(ScratchTest, FieldsAreRubbedOff) {
    Answer("ScratchOffRequest_v2", "{}");
    auto& popup = Play(Game("Normal", coins, R"("loser")", false));
    ExpectLook("games", "ScratchFields");
    popup.mainCard->OnScratchStart.Raise();
    popup.mainCard->OnScratchComplete.Raise();
    // Longer than the half second after which a main field without a prize counts as done.
    world.Run(1);
    // The main field alone doesn't end the game; the popup waits for the bonus field.
    EXPECT_EQ(Popup::ActivePopup(), &popup);
    popup.bonusCard->OnScratchComplete.Raise();
    world.Run(1);
    EXPECT_EQ(Top<CurrencyRewardController>()->messageText->text, "You got 30 coins!");
    // One more pick belongs to games with cards, so two fields must not offer it.
    EXPECT_FALSE(Top<CurrencyRewardController>()->oneMoreButton->Active());
    Popup::ActivePopup()->Close();
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
}

TEST_F(ScratchTest, ASlowAnswerFindsBothFieldsOpenAndEachIsTold) {
    Answer("ScratchOffRequest_v2", "{}");
    auto release = [this] {
        world.http.Release(world.http.Requests().size() - 1);
        world.Run(1);
    };
    // Without a prize just the bonus is told. With one, two popups want to open on the same answer
    // and have to take turns.
    for (bool isWinner : {false, true}) {
        auto& popup = Play(Game("Normal", coins, "", isWinner));
        // From the first game on every answer waits.
        if (isWinner) release();
        world.http.Hold();
        // One start is enough to commit the play, although both fields are finished afterwards.
        popup.bonusCard->OnScratchStart.Raise();
        popup.bonusCard->OnScratchComplete.Raise();
        popup.mainCard->OnScratchComplete.Raise();
        world.Run(1);
        // Both fields are open but the play has no answer yet, so nothing may be told.
        EXPECT_EQ(Popup::ActivePopup(), &popup);
        release();
        // The bonus field finished first, so its popup comes first; closing it lets the prize
        // follow.
        Top<CurrencyRewardController>()->Close();
        world.Run(1);
        if (isWinner) Top<RewardController>()->Close();
        world.Run(1);
        EXPECT_EQ(Popup::PopupCount(), 0);
    }
}

TEST_F(ScratchTest, ACoverHidesItsFieldWhileItsPictureIsOnItsWay) {
    world.http.Hold();
    // The picture is passed in the place of the prize, since both belong inside mainGame.
    auto& popup =
        Play(Game("Normal", R"("scratchImage": "https://pictures/clothes/HAT_02.png")", "", true));
    // Lets the game itself through; the request for the cover's picture comes later and stays
    // held.
    world.http.Release(world.http.Requests().size() - 1);
    world.Run(0.5);
    ASSERT_TRUE(popup.plainPanel->Active());
    EXPECT_EQ(popup.mainCover->texture->Pixels().back(), 255);
}

TEST_F(ScratchTest, AGameOfAListTellsWhatItCostsAndWhenItCanBePlayed) {
    // 3,723,500 ms are 1 hour, 2 minutes and 3.5 seconds. The code is "G2" here and "g2" in the
    // list, so the two have to be matched regardless of case.
    Answer("ScratchListRequest_v3",
           engine::Format(R"({{"scratches": [{{"code": "G2", "nextPlayDateTime": {0},
        "advertisementLimit": 3, "advertisementTry": 3}}]}})",
                          engine::Time::UtcMs() + 3'723'500));
    Card::SetCards("PLAY", Card::ParseCards(R"([
        {"type": "scratch", "referenceType": "scratch", "references": [{"code": "g1", "title": "Coins for everybody",
            "description": "{0} winners today", "winnerLimit": 1500, "price": 1001, "isPlayable": true, "badgeType": "event",
            "mainGame": {"rewardType": "COIN", "rewardCount": 5000}}]},
        {"type": "scratch", "referenceType": "scratch", "references": [{"code": "g2", "title": "A hat", "hasAdvertisement": true,
            "mainGame": {"rewardType": "ITEM"}}]}])"));
    CardsController& list = ShowCards("PLAY");
    world.Run(1.1);
    // Two cards with one game each must share a request and not send one apiece.
    EXPECT_EQ(Sent("ScratchListRequest_v3"), 1U);
    auto item = [&](size_t i) {
        return list.ActiveCells().at(i)->Object().GetBelow<ScratchCardItem>();
    };
    // The placeholder in the description is filled with the winner limit, written with a
    // separator.
    EXPECT_EQ(item(0)->descriptionText->text, "1,500 winners today");
    // The last digit is left open, because a second or so has passed since the time was set.
    EXPECT_TRUE(item(1)->timeText->text.starts_with("01:02:0"));
    ExpectLook("games", "ScratchList");
    world.Run(0.1);
    item(0)->StartScratch();
    world.Run(0.1);
    EXPECT_TRUE(Toast::IsAnyToastShowing());
    item(1)->StartScratch();
    world.Run(0.5);
    // The second game asks a question first; after it is answered, no popup may be left.
    Top<MessageBox>()->OnOk();
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
}

TEST_F(ScratchTest, ACardHasRoomForAllItsGames) {
    Answer("ScratchListRequest_v3", R"({"scratches": []})");
    Card::SetCards("PLAY", Card::ParseCards(R"([{"type": "scratch", "referenceType": "scratch",
        "references": [{"code": "g1", "title": "One"}, {"code": "g2", "title": "Two"}]}])"));
    CardsController& list = ShowCards("PLAY");
    auto& card = dynamic_cast<ScratchCard&>(*list.ActiveCells().at(0));
    std::string titles;
    // Children that aren't active are skipped, so the text lists just the games on show, in their
    // order.
    for (const auto& item : card.contentsPanel->Children()) {
        if (item->Active()) titles += item->Get<ScratchCardItem>()->titleText->text;
    }
    EXPECT_EQ(titles, "OneTwo");
    // The cell has to be as high as both games together, or the second would be cut off.
    EXPECT_FLOAT_EQ(list.GetCellViewSize(list, 0), 600);
}

TEST_F(ScratchTest, WhatIsPaidIsPaidOnceAndShownHoweverAnswersGetLost) {
    Till till(world, "https://api/");
    // Waits until the attempt has come to an end, either by a change in the number of popups or by
    // the toast about a payment that can't be found. It returns true when the prize was shown, and
    // checks the balance in that case.
    auto hasWon = [&](int left) {
        const bool isTold = till.Until([] {
            return Popup::PopupCount() != 1 ||
                   std::ranges::any_of(engine::Scenes::All<Toast>(), [](const Toast* toast) {
                       return toast->messageText->text.starts_with("We can't find your payment");
                   });
        });
        EXPECT_TRUE(isTold);
        const bool isWon = dynamic_cast<RewardController*>(Popup::ActivePopup());
        if (isWon) EXPECT_EQ(Top<RewardController>()->messageText->text, "You got 700 coins!");
        if (isWon) EXPECT_EQ(till.coins, left);
        // One more that isn't paid for can be tapped again.
        if (isWon) Popup::CloseAll();
        // Leaves time for toasts to go, so that the next attempt doesn't take an old one for its
        // own.
        world.Run(5);
        return isTold && isWon;
    };
    till.ExpectOnePayment([&] {
        const int before = till.coins;
        till.Give(
            "ScratchOffRequest_v2",
            [&] {
                // The play takes 300 coins and brings 700, so the balance must end 400 higher. A
                // prize paid twice would show here.
                till.coins += 700 - 300;
                return R"({"isSuccess":true})";
            },
            "31109");
        // One result is enough, so a single tap both ends the round and commits the play.
        auto& popup = Play(Game("Horizontal4X3", coins, R"("winner")", true));
        Pick(popup, 3);
        return hasWon(before + 400);
    });
    Answer("ScratchOffRequest_v2", "{}");
    Answer("ScratchOnceMoreRequest_v2", R"({"scratch": {"type": "winner"}})");
    auto payOnceMore = [&](int price) {
        till.Serve("ScratchOnceMoreOffRequest_v2", [&till, price](const auto&) {
            // The balance moves by the prize less the price, the same sum that PayOnceMore expects
            // to see.
            till.coins += 700 - price;
            return R"({"isSuccess":true})";
        });
        const int before = till.coins;
        auto* popup = dynamic_cast<ScratchCardController*>(Popup::ActivePopup());
        // After an attempt that paid nothing the popup is still open with its card closed, so the
        // next one taps again and doesn't buy a new game.
        if (!popup) {
            // Replaces the price of 1500 in the game's text, so popup and service agree on what
            // the further pick costs.
            popup = &Play(engine::Text::Replace(Game("Horizontal4X3", coins, R"("loser")", false),
                                                "1500", std::to_string(price)));
            Pick(*popup, 0);
            world.Run(2);
            Top<CurrencyRewardController>()->OnOneMoreButtonClick();
            world.Run(1);
        }
        Pick(*popup, 1);
        return hasWon(before + 700 - price);
    };
    till.ExpectOnePayment([&] { return payOnceMore(300); });
    // It wins as much as it costs.
    till.paid = 0;
    // With a price and a prize of 700 the balance doesn't move at all, so it can't show by itself
    // whether the payment went through.
    till.LoseLine(0);
    EXPECT_TRUE(payOnceMore(700));
    // The prize must be shown and the payment made exactly once, even with an unchanged balance.
    EXPECT_EQ(till.paid, 1);
}

}  // namespace
