/*
 * Tests that adverts and rewards are paid once, whether answers get lost, popups are left early or
 * the application ends. The fixture plays the service: its answers are made from a few fields at
 * each request, and what is given changes those fields, so a later list tells the truth about an
 * earlier payment. One long test runs each kind of payment through the same check, and the others
 * follow single ways of leaving, coming back and being refused. The base's count of adverts shows
 * whether anybody had to watch one twice.
 */
#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/QUVELO.Common/settings/Preference.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/home/games/AdvertisementBonusCard.h"
#include "module/app/home/games/FortuneController.h"
#include "module/app/home/games/LuckySpinRewardController.h"
#include "module/app/home/games/PlayController.h"
#include "module/app/home/games/QuestController.h"
#include "module/app/home/games/ScratchCard.h"
#include "module/app/home/games/ScratchCardController.h"
#include "module/app/home/testing/HomeTest.h"
#include "module/app/orders/testing/Till.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/studio/shop/ContentLockPopupController.h"

namespace {

/// What the service gives once, however its answers get lost.
class PrizeTest : public HomeTest {
protected:
    PrizeTest() {
        ShowAdverts();
        Answer("ActionRequest_v3", "{}");
        Answer("AdsTokenIssueRequest", R"({"adsToken": "t1"})");
        Answer("ScratchRequest_v2", "{}");
        // Built anew at each request, so a test changes the service's mind by setting a field.
        till.Tell("ScratchListRequest_v3", [this] {
            return R"({"isSuccess": true, "scratches": [{"code": "g1", "advertisementLimit": 3, "nextPlayDateTime": )" +
                   std::to_string(pause) + "}]}";
        });
        till.Tell("DailyBonusRefreshRequest", [this] {
            return R"({"isSuccess": true, "bonus": )" + std::to_string(bonus) + "}";
        });
        // The group decides about the last reward: with T1 it is ready to be taken, with another
        // group it is only activated. The phase does the same for the single quest.
        till.Tell("QuestListRequest_v2", [this] {
            return R"({"isSuccess": true, "questCount": 1, "questViews": [{"questCode": "A)" +
                   group + R"(", "questGroup": ")" + group + R"(", "title": "Say hello",
                "rewardType": "COIN", "rewardCount": 50, "questPhase": ")" +
                   phase + R"("}], "finalReward": {"rewardType": "COIN", "rewardCount": 90,
                "questPhase": ")" +
                   (group == "T1" ? "COMPLETED" : "ACTIVATED") + "\"}}";
        });
    }
    QuestController& OpenQuests() {
        auto& play = *TemplateFactory::Instantiate<PlayController>();
        // The tab has to be chosen before the screen opens, as both views start hidden.
        play.SetDailyQuestMode(true);
        play.Open();
        world.Run(0.5);
        return *play.questView->Get<QuestController>();
    }
    QuestViewCell& OpenQuest() {
        return dynamic_cast<QuestViewCell&>(*OpenQuests().collectionView->ActiveCells().at(0));
    }
    /// Once they lie there, however busy the machine is.
    void TurnCard() {
        world.Run(1);
        auto& cards = *Top<FortuneController>()->cards;
        // Clicking sooner would miss them, so this waits for the cards rather than for a time.
        EXPECT_TRUE(world.RunUntil([&] { return cards.Active(); }));
        world.Run(0.1);
        cards.cards[0]->button->clicked.Raise();
    }
    /// "" when nothing is told.
    static std::string Won() {
        // Also "" when another kind of popup lies on top, so a question or a list isn't taken for
        // a win.
        auto* told = dynamic_cast<RewardController*>(Popup::ActivePopup());
        return told ? told->messageText->text : "";
    }

    Till till{world, "https://api/"};
    // The service's state. The bonus is in coins and the pause a time in milliseconds, with 0 for
    // none.
    int bonus = 0;
    int64_t pause = 0;
    std::string phase = "ACTIVATED";
    std::string group = "A";
};

constexpr const char* given = R"({"isSuccess":true})";

TEST_F(PrizeTest, IsGivenAndToldOnceHoweverAnswersGetLost) {
    // Each take first puts the state back that its own payment changes, so it can be run again
    // after an earlier one. The adverts are how many may be shown in one run, whatever gets lost.
    struct Case {
        const char* name;
        int adverts;
        std::function<void()> take;
        std::function<bool()> hasCome;
    };
    // Shared, since the routine that sets it may end later than the step that started it.
    auto isUnlocked = std::make_shared<bool>();
    const Case cases[] = {
        {"five adverts", 1,
         [&] {
             till.Give("AdsTokenRewardRequest_v2", [] { return given; }, "38003");
             using Bonus = AdvertisementBonusCard;
             // With four counted already, this case's single advert makes the fifth.
             Preference<int32_t>::Of<Bonus>("WatchCount").Set(4);
             Preference<engine::Date>::Of<Bonus>("LastWatchedTime").Set(engine::Date::Now());
             world.Away(3600);
             Card::SetCards("PLAY", Card::ParseCards(R"([{"type": "advertisementBonus"}])"));
             dynamic_cast<Bonus&>(*ShowCards("PLAY").ActiveCells().at(0)).OnPrimaryButtonClick();
         },
         [] { return !Won().empty(); }},
        {"a card to turn", 1,
         [&] {
             till.Give(
                 "ReceiveFortuneRewardRequest",
                 [this] {
                     till.coins += 40;
                     return R"({"isSuccess":true, "fortuneReward": {"rewardType": "COIN", "count": 40}})";
                 },
                 "35101");
             // Show waits until its popup is closed, so it runs in a routine of its own while the
             // test presses the buttons.
             engine::Dispatcher::Start([]() -> engine::Routine {
                 std::ignore = co_await RewardController::Show(
                     {{.type = Quvelo::Services::RewardType::COIN, .count = 5}}, {}, "", true);
             }());
             world.Run(0.5);
             Top<RewardController>()->OpenADs();
             TurnCard();
         },
         [] { return Won().contains("40"); }},
        {"twice as much at the wheel", 1,
         [&] {
             // The service and the user must agree on what waits, because a changed amount is the
             // sign that it was given.
             bonus = User().dailyBonus = 150;
             till.Give("DailyBonusReceiveRequest", [this] {
                 // The exchange empties the bonus: the first call adds 300 coins, and a repeated
                 // one adds twice 0. Paying again would go unseen here, but the user's coins must
                 // end up equal to the till's.
                 till.coins += 2 * std::exchange(bonus, 0);
                 return R"({"isSuccess":true, "coin": )" + std::to_string(till.coins) + "}";
             });
             auto* reward = LuckySpinRewardController::Open(150);
             world.Run(0.5);
             reward->Double();
             // The advert has to end first, as receiving is ignored while the popup is busy with
             // it.
             world.Run(0.5);
             reward->DailyBonusReceive();
         },
         [&] { return Popup::PopupCount() == 0 && User().coin == till.coins; }},
        {"a quest that is skipped", 1,
         [&] {
             // An earlier run has left the quest completed.
             phase = "ACTIVATED";
             till.Give("AdvertisingQuestSkipRequest_v2", [this] {
                 phase = "COMPLETED";
                 return given;
             });
             OpenQuest().OnADSkip();
         },
         [&] { return phase == "COMPLETED" && User().hasQuestReward; }},
        {"a quest's reward", 0,
         [&] {
             phase = "COMPLETED";
             till.Give(
                 "QuestRewardReceiveRequest_v2",
                 [this] {
                     phase = "REWARDED";
                     till.coins += 50;
                     return given;
                 },
                 "35101");
             OpenQuest().OnCompleteClick();
         },
         [] { return Won().contains("50"); }},
        {"the first steps' last reward, which others follow", 0,
         [&] {
             group = "T1";
             till.Give(
                 "QuestFinalRewardReceiveRequest_v2",
                 [this] {
                     // The list that follows has other quests and a last reward that isn't ready,
                     // so the one that was paid can't be found in it any more.
                     group = "A";
                     till.coins += 90;
                     return given;
                 },
                 "35100");
             OpenQuests().OnFinalRewardClick();
         },
         [] { return Won().contains("90"); }},
        {"a scratch card's pause", 1,
         [&] {
             // An hour from now. The card and the service's list name the same time, and giving
             // sets the list's to 0, which is how the end of the pause shows.
             pause = engine::Time::UtcMs() + 3'600'000;
             till.Give("RefreshScratchPeriodRequest_v2", [this] {
                 pause = 0;
                 return given;
             });
             Card::SetCards("PLAY", Card::ParseCards(engine::Format(
                                        R"([{{"type": "scratch", "referenceType": "scratch",
                 "references": [{{"code": "g1", "nextPlayDateTime": {0}, "advertisementLimit": 3}}]}}])",
                                        pause)));
             CardsController& list = ShowCards("PLAY");
             world.Run(0.5);
             list.ActiveCells().at(0)->Object().GetBelow<ScratchCardItem>()->StartScratch();
             world.Run(0.5);
             // The card asks first; the advert starts with the consent.
             Top<MessageBox>()->OnOk();
         },
         [] { return dynamic_cast<ScratchCardController*>(Popup::ActivePopup()); }},
        {"a locked thing", 1,
         [&] {
             till.unlocked.clear();
             till.Give("AdvertisingUnlockItemRequest", [this] {
                 till.unlocked = {"HAT_1"};
                 return given;
             });
             *isUnlocked = false;
             // The flag is handed over as a parameter, which the routine keeps for itself; a
             // capture would be gone with the temporary lambda at the first wait.
             engine::Dispatcher::Start([](auto unlocked) -> engine::Routine {
                 *unlocked = co_await UnlockByAdvert("HAT_1");
             }(isUnlocked));
         },
         [&] { return *isUnlocked; }}};
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        till.ExpectOnePayment([&] {
            // Counts and the quest mark start afresh with each run, or an earlier one would vouch
            // for this one.
            adverts = 0;
            User().hasQuestReward = false;
            each.take();
            // Asked before the popups are closed, since some conditions read the text of the one
            // on top.
            const bool hasCome = till.Until(each.hasCome);
            EXPECT_EQ(adverts, each.adverts);
            Popup::CloseAll();
            world.Run(1);
            return hasCome;
        });
    }
}

TEST_F(PrizeTest, WhoLeavesTheWheelsDoubledBonusFindsItDoubled) {
    Answer("DailyBonusReceiveRequest", R"({"coin": 1300})");
    User().dailyBonus = 150;
    auto open = [this] {
        auto* reward = LuckySpinRewardController::Open(150);
        world.Run(0.5);
        return reward;
    };
    // The advert is watched to its end, but the popup is left without taking the coins.
    open()->Double();
    world.Run(0.5);
    Top<LuckySpinRewardController>()->Leave();
    world.Run(1);
    auto* reward = open();
    // Opened with 150 again, the popup finds the earned advert and doubles it at once; there is no
    // second one to offer.
    EXPECT_EQ(reward->messageText->text, "300 coins!");
    EXPECT_FALSE(reward->adButton->Active());
    reward->DailyBonusReceive();
    world.Run(1);
    EXPECT_TRUE(world.http.Requests().back().body.contains(R"({"isAdvertising":true})"));
    EXPECT_EQ(User().coin, 1300);
    // Taking the bonus has used the advert up, so a new popup offers one again.
    EXPECT_TRUE(open()->adButton->Active());
    EXPECT_EQ(adverts, 1);
}

TEST_F(PrizeTest, WhatTheWheelBringsIsntDoubledWhileItIsOnItsWay) {
    Answer("DailyBonusReceiveRequest", R"({"coin": 1150})");
    User().dailyBonus = 150;
    // The answer stays away while the first popup is left and a second one opened.
    world.http.Hold();
    LuckySpinRewardController::Open(150)->DailyBonusReceive();
    world.Run(0.5);
    world.Back();
    world.Run(1);
    auto* again = LuckySpinRewardController::Open(150);
    world.Run(0.5);
    // That call was sent without an advert, so one watched now would double nothing.
    EXPECT_FALSE(again->adButton->Active());
    // Must join the call that is under way, not send another; the count at the end checks it.
    again->DailyBonusReceive();
    world.Run(0.5);
    world.http.Release(world.http.Requests().size() - 1);
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
    EXPECT_EQ(User().coin, 1150);
    EXPECT_EQ(Sent("DailyBonusReceiveRequest"), 1U);
}

TEST_F(PrizeTest, WhoLeavesBeforeTheAnswerIsToldWhatItBrings) {
    Answer("DailyBonusReceiveRequest", R"({"coin": 1300})");
    Answer("QuestRewardReceiveRequest_v2", "{}");
    Answer("QuestFinalRewardReceiveRequest_v2", "{}");
    // Makes the quest's reward and, with T1, the last one ready at the same time.
    phase = "COMPLETED";
    group = "T1";
    QuestController& quests = OpenQuests();
    User().dailyBonus = 150;
    auto* bonus = LuckySpinRewardController::Open(150);
    world.Run(0.5);
    // Held only after the popups are open, so the three requests that follow are the three
    // rewards, in the order in which they are asked for.
    world.http.Hold();
    const size_t first = world.http.Requests().size();
    dynamic_cast<QuestViewCell&>(*quests.collectionView->ActiveCells().at(0)).OnCompleteClick();
    quests.OnFinalRewardClick();
    bonus->DailyBonusReceive();
    // Leaves popup after popup until none is left to tell the result.
    while (Popup::PopupCount() > 0) {
        world.Back();
        world.Run(1);
    }
    const char* told[] = {"You got 50 coins!", "You got 90 coins!", "150 coins!"};
    for (size_t i = 0; i < std::size(told); ++i) {
        // Answers arrive one by one, and each must bring its own message: 50, then 90, then 150
        // coins.
        world.http.Release(first + i);
        world.Run(0.5);
        // Others still tell that nobody has answered.
        EXPECT_TRUE(std::ranges::any_of(engine::Scenes::All<Toast>(), [&](const Toast* toast) {
            return toast->messageText->text == told[i];
        })) << told[i];
    }
}

TEST_F(PrizeTest, WhoLeavesTheCardsFindsThemBesideTheQuests) {
    Answer("ReceiveFortuneRewardRequest",
           R"({"fortuneReward": {"rewardType": "COIN", "count": 40}})");
    QuestController& quests = OpenQuests();
    // No advert has been watched yet, so there is no turn to come back to.
    EXPECT_FALSE(quests.cards->Active());
    engine::Dispatcher::Start([]() -> engine::Routine {
        std::ignore = co_await RewardController::Show(
            {{.type = Quvelo::Services::RewardType::COIN, .count = 5}}, {}, "", true);
    }());
    world.Run(0.5);
    Top<RewardController>()->OpenADs();
    world.Run(2);
    // Left after the advert but before a card was turned: the turn stays earned.
    Top<FortuneController>()->Leave();
    world.Run(1);
    EXPECT_TRUE(quests.cards->Active());
    engine::ExpectFitsEveryPhone(world, "QuestsWithCards", [this](bool isUpright) {
        Turn(isUpright);
        world.Run(0.1);
    });
    // Goes to the cards without another advert, which the count of 1 at the end confirms.
    Click(*quests.cards);
    TurnCard();
    world.Run(5);
    Top<RewardController>()->Skip();
    world.Run(1);
    // The turn is used up, and the way to the cards goes with it.
    EXPECT_FALSE(quests.cards->Active());
    EXPECT_EQ(adverts, 1);
}

TEST_F(PrizeTest, WhatAnAdvertWasWatchedForOutlivesTheApplicationThatEndsWithIt) {
    engine::Dispatcher::Start(
        []() -> engine::Routine { std::ignore = co_await FortuneController::Turn().Earn(); }());
    world.Run(0.1);
    // Drops what was only held in memory; the advert must have been noted as soon as it ended.
    world.Restart();
    // The user has to be known again before anything earned can be looked up.
    QuveloAccountUser::Apply(R"({"user": {"userId": "u1"}})");
    EXPECT_TRUE(FortuneController::Turn().IsEarned());
}

TEST_F(PrizeTest, AnAdvertCountsForWhoLeftWhileItLoaded) {
    std::vector<std::shared_ptr<engine::ShellHandler>> shown;
    // Keeps the handlers and answers nothing, so each advert stays on its way until the test calls
    // its handler.
    world.shell.Answer("onShow", [&shown](std::span<const engine::ShellValue> values) {
        shown.push_back(values[1].To<std::shared_ptr<engine::ShellHandler>>());
        return engine::ShellValue();
    });
    QuestController& quests = OpenQuests();
    engine::Dispatcher::Start([]() -> engine::Routine {
        std::ignore = co_await RewardController::Show(
            {{.type = Quvelo::Services::RewardType::COIN, .count = 5}}, {}, "", true);
    }());
    world.Run(0.5);
    Top<RewardController>()->OpenADs();
    world.Run(0.5);
    // Leaves the cards while their advert is loading; the wheel's popup is left the same way
    // below.
    world.Back();
    world.Run(0.5);
    User().dailyBonus = 150;
    LuckySpinRewardController::Open(150)->Double();
    world.Run(0.5);
    world.Back();
    world.Run(0.5);
    ASSERT_EQ(shown.size(), 2U);
    // The first handler belongs to the cards: their turn is earned, and the wheel must stay as it
    // is.
    shown[0]->FromShell("onShowCallback", {2});
    world.Run(0.5);
    EXPECT_TRUE(quests.cards->Active());
    // Opens a new popup with each call, and its hidden button shows that the bonus is doubled.
    auto isDoubled = [] { return !LuckySpinRewardController::Open(150)->adButton->Active(); };
    EXPECT_FALSE(isDoubled());
    // The popup just opened by isDoubled, not the one whose advert is still on its way.
    auto* reward = Top<LuckySpinRewardController>();
    shown[1]->FromShell("onShowCallback", {2});
    world.Run(0.5);
    // The advert was started by a popup that is gone, yet the open one hears of it and goes from
    // 150 to 300.
    EXPECT_EQ(reward->messageText->text, "300 coins!");
    EXPECT_TRUE(isDoubled());
    // It has come after the cards were left, too.
    FortuneController::Turn().End();
    // The quests follow the turn's end as they followed its start.
    EXPECT_FALSE(quests.cards->Active());
}

TEST_F(PrizeTest, AnAdvertIsntUsedUpByWhatBringsNothing) {
    const Prize turn = FortuneController::Turn();
    // The request never left the device, so the service can't have given anything for it.
    const engine::HttpResponse offline{.failure = engine::HttpResponse::Failure::Connection,
                                       .hasLeft = false,
                                       .error = "no network"};
    const engine::HttpResponse refused{.status = 200,
                                       .body = R"({"isSuccess":false,"errorCode":"1"})"};
    const engine::HttpResponse gone{.status = 200,
                                    .body = R"({"isSuccess":false,"errorCode":"35101"})"};
    struct Case {
        const char* name;
        std::vector<engine::HttpResponse> answers;
        bool isEarned;
    };
    // A refusal alone after a call that failed leaves the advert earned; two refusals in a row end
    // it, and so does the answer that the reward went to another device, at once.
    const Case cases[] = {{"without a connection", {offline}, true},
                          {"refused after that", {offline, refused}, true},
                          {"refused after a lost call", {{.status = 504}, refused}, true},
                          {"refused twice", {refused, refused}, false},
                          {"given to another device", {gone}, false}};
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        // Clears what the case before has left earned.
        turn.End();
        engine::Dispatcher::Start(
            []() -> engine::Routine { std::ignore = co_await FortuneController::Turn().Earn(); }());
        world.Run(0.1);
        size_t next = 0;
        // Each request takes the next answer; one request more than the case lists would throw.
        world.http.Answer("https://api/ReceiveFortuneRewardRequest",
                          [&](const auto&) { return each.answers.at(next++); });
        // Only a request moves next on, so each round opens the cards anew and turns one for the
        // next answer.
        while (next < each.answers.size()) {
            Open<FortuneController>();
            TurnCard();
            // The cards close by themselves after each of these answers, with a message.
            EXPECT_TRUE(world.RunUntil([] { return Popup::PopupCount() == 0; }));
            EXPECT_TRUE(Toast::IsAnyToastShowing());
        }
        EXPECT_EQ(turn.IsEarned(), each.isEarned);
    }
}

TEST_F(PrizeTest, WhatAnAdvertHasOpenedIsOpenThoughNobodyLooksAnyMore) {
    Answer("AdvertisingUnlockItemRequest", "{}");
    auto& shop = world.Create("Shop");
    // The shop owns the waiting routine, so destroying it leaves nobody to take the result.
    shop.Add<engine::UiRect>().Start(
        []() -> engine::Routine { std::ignore = co_await UnlockByAdvert("HAT_1"); }());
    world.http.Hold();
    world.Run(0.5);
    // Gone before the answer is let through.
    DestroyNow(shop);
    world.http.Release(world.http.Requests().size() - 1);
    world.Run(0.5);
    // The inventory itself must know of the unlocking, not just the routine that asked for it.
    EXPECT_TRUE(QuveloInventory::Now().isUnlocked("HAT_1"));
}

}  // namespace
