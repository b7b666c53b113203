#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/QUVELO.Common/settings/Preference.h"
#include "module/app/home/games/AdvertisementBonusCard.h"
#include "module/app/home/games/FortuneController.h"
#include "module/app/home/games/LuckySpinRewardController.h"
#include "module/app/home/games/PlayController.h"
#include "module/app/home/games/QuestController.h"
#include "module/app/home/games/ScratchCard.h"
#include "module/app/home/games/ScratchCardController.h"
#include "module/app/home/testing/HomeTest.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/studio/shop/ContentLockPopupController.h"

namespace {

/// The call for what an advert was watched for gets lost the first time.
class PrizeTest : public HomeTest {
protected:
    PrizeTest() {
        ShowAdverts();
        Answer("ActionRequest_v3", "{}");
        // The balances are what they were.
        Answer("AccountUser_v5", R"({"user": {"coin": 1000, "vokk": 10}})");
    }
    void LoseOnce(const std::string& request, const std::string& answer) {
        world.http.Answer("https://api/" + request, [this, answer](const engine::HttpRequest&) {
            if (std::exchange(isLost, true))
                return engine::HttpResponse{.status = 200, .body = answer};
            return engine::HttpResponse{.failure = engine::HttpResponse::Failure::Connection,
                                        .error = "cut off"};
        });
    }
    QuestController& OpenQuests() {
        Answer("DailyBonusRefreshRequest", R"({"bonus": 2})");
        Answer("QuestListRequest_v2", R"({"questCount": 1, "questViews": [
            {"questCode": "A", "title": "Say hello", "questPhase": "ACTIVATED", "rewardType": "COIN"}]})");
        auto& play = *TemplateFactory::Instantiate<PlayController>();
        play.SetDailyQuestMode(true);
        play.Open();
        world.Run(0.5);
        return *play.questView->Get<QuestController>();
    }

    bool isLost = false;
};

TEST_F(PrizeTest, OneAdvertIsEnoughWhenTheFirstCallIsLost) {
    std::function<bool()> hasCome;
    struct Case {
        const char* name;
        std::function<void()> watch;
    };
    const Case cases[] = {
        {"five adverts",
         [&] {
             LoseOnce("AdsTokenRewardRequest_v2", R"({"isSuccess": false, "errorCode": "38003"})");
             Answer("AdsTokenIssueRequest", R"({"adsToken": "t1"})");
             using Bonus = AdvertisementBonusCard;
             Preference<int32_t>::Of<Bonus>("WatchCount").Set(4);
             Preference<engine::Date>::Of<Bonus>("LastWatchedTime").Set(engine::Date::Now());
             world.Away(3600);
             Card::SetCards("PLAY", Card::ParseCards(R"([{"type": "advertisementBonus"}])"));
             engine::Ref card(dynamic_cast<Bonus*>(ShowCards("PLAY").ActiveCells().at(0)));
             card->OnPrimaryButtonClick();
             hasCome = [card] {
                 return card->progressText->text == "5/5" &&
                        dynamic_cast<RewardController*>(Popup::ActivePopup());
             };
         }},
        {"a card to turn",
         [&] {
             LoseOnce("ReceiveFortuneRewardRequest", R"({"isSuccess": true,
                 "fortuneReward": {"rewardType": "COIN", "count": 40}})");
             engine::Dispatcher::Start([]() -> engine::Routine {
                 std::ignore = co_await RewardController::Show(
                     {{.type = Quvelo::Services::RewardType::COIN, .count = 5}}, {}, "", true);
             }());
             world.Run(0.5);
             Top<RewardController>()->OpenADs();
             world.Run(2);
             Top<FortuneController>()->cards->cards[0]->button->clicked.Raise();
             hasCome = [] {
                 auto* told = dynamic_cast<RewardController*>(Popup::ActivePopup());
                 return told && told->messageText->text.contains("40");
             };
         }},
        {"twice as much at the wheel",
         [&] {
             LoseOnce("DailyBonusReceiveRequest", R"({"isSuccess": true, "coin": 1300})");
             Answer("DailyBonusRefreshRequest", R"({"bonus": 150})");
             User().dailyBonus = 150;
             auto* reward = LuckySpinRewardController::Open(150);
             world.Run(0.5);
             reward->Double();
             world.Run(0.5);
             reward->DailyBonusReceive();
             hasCome = [this] { return User().coin == 1300; };
         }},
        {"a quest that is skipped",
         [&] {
             LoseOnce("AdvertisingQuestSkipRequest_v2", R"({"isSuccess": true})");
             QuestController& quests = OpenQuests();
             dynamic_cast<QuestViewCell&>(*quests.collectionView->ActiveCells().at(0)).OnADSkip();
             hasCome = [this] { return User().hasQuestReward; };
         }},
        {"a scratch card's pause",
         [&] {
             LoseOnce("RefreshScratchPeriodRequest_v2", R"({"isSuccess": true})");
             Answer("ScratchRequest_v2", "{}");
             Answer("ScratchListRequest_v3", R"({"scratches": []})");
             Card::SetCards("PLAY", Card::ParseCards(engine::Format(
                                        R"([{{"type": "scratch", "referenceType": "scratch",
                 "references": [{{"code": "g1", "nextPlayDateTime": {0}, "advertisementLimit": 3}}]}}])",
                                        engine::Time::UtcMs() + 3'600'000)));
             CardsController& list = ShowCards("PLAY");
             world.Run(0.5);
             list.ActiveCells().at(0)->Object().GetBelow<ScratchCardItem>()->StartScratch();
             world.Run(0.5);
             Top<MessageBox>()->OnOk();
             hasCome = [] { return dynamic_cast<ScratchCardController*>(Popup::ActivePopup()); };
         }},
        {"a locked thing", [&] {
             LoseOnce("AdvertisingUnlockItemRequest", R"({"isSuccess": true})");
             auto isUnlocked = std::make_shared<bool>();
             engine::Dispatcher::Start([](auto unlocked) -> engine::Routine {
                 *unlocked = co_await UnlockByAdvert("HAT_1");
             }(isUnlocked));
             hasCome = [isUnlocked] { return *isUnlocked; };
         }}};
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        adverts = 0;
        isLost = false;
        each.watch();
        EXPECT_TRUE(world.RunUntil(hasCome, 10));
        EXPECT_TRUE(isLost);
        EXPECT_EQ(adverts, 1);
        Popup::CloseAll();
        world.Run(1);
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
    open()->Double();
    world.Run(0.5);
    Top<LuckySpinRewardController>()->Leave();
    world.Run(1);
    auto* reward = open();
    EXPECT_EQ(reward->messageText->text, "300 coins!");
    EXPECT_FALSE(reward->adButton->Active());
    reward->DailyBonusReceive();
    world.Run(1);
    EXPECT_TRUE(world.http.Requests().back().body.contains(R"({"isAdvertising":true})"));
    EXPECT_EQ(User().coin, 1300);
    EXPECT_TRUE(open()->adButton->Active());
    EXPECT_EQ(adverts, 1);
}

TEST_F(PrizeTest, WhoLeavesTheCardsFindsThemBesideTheQuests) {
    Answer("ReceiveFortuneRewardRequest",
           R"({"fortuneReward": {"rewardType": "COIN", "count": 40}})");
    QuestController& quests = OpenQuests();
    EXPECT_FALSE(quests.cards->Active());
    engine::Dispatcher::Start([]() -> engine::Routine {
        std::ignore = co_await RewardController::Show(
            {{.type = Quvelo::Services::RewardType::COIN, .count = 5}}, {}, "", true);
    }());
    world.Run(0.5);
    Top<RewardController>()->OpenADs();
    world.Run(2);
    Top<FortuneController>()->Leave();
    world.Run(1);
    EXPECT_TRUE(quests.cards->Active());
    engine::ExpectFitsEveryPhone(world, "QuestsWithCards", [this](bool isUpright) {
        Turn(isUpright);
        world.Run(0.1);
    });
    Click(*quests.cards);
    world.Run(2);
    Top<FortuneController>()->cards->cards[0]->button->clicked.Raise();
    world.Run(5);
    Top<RewardController>()->Skip();
    world.Run(1);
    EXPECT_FALSE(quests.cards->Active());
    EXPECT_EQ(adverts, 1);
}

TEST_F(PrizeTest, WhatAnAdvertWasWatchedForOutlivesTheApplicationThatEndsWithIt) {
    engine::Dispatcher::Start(
        []() -> engine::Routine { std::ignore = co_await FortuneController::Turn().Earn(); }());
    world.Run(0.1);
    world.Restart();
    QuveloAccountUser::Apply(R"({"user": {"userId": "u1"}})");
    EXPECT_TRUE(FortuneController::Turn().IsEarned());
}

TEST_F(PrizeTest, WhatAnAdvertHasOpenedIsOpenThoughNobodyLooksAnyMore) {
    Answer("AdvertisingUnlockItemRequest", "{}");
    auto& shop = world.Create("Shop");
    shop.Add<engine::UiRect>().Start(
        []() -> engine::Routine { std::ignore = co_await UnlockByAdvert("HAT_1"); }());
    world.http.Hold();
    world.Run(0.5);
    DestroyNow(shop);
    world.http.Release(world.http.Requests().size() - 1);
    world.Run(0.5);
    EXPECT_TRUE(QuveloInventory::Now().isUnlocked("HAT_1"));
}

/// A gift in that moment changes the balance, too.
TEST_F(PrizeTest, TheWheelsBonusHasComeWhenItWaitsNoMore) {
    for (const bool hasCome : {false, true}) {
        SCOPED_TRACE(hasCome);
        isLost = false;
        User().coin = 1000;
        User().dailyBonus = 150;
        const size_t before = Sent("DailyBonusReceiveRequest");
        LoseOnce("DailyBonusReceiveRequest", R"({"isSuccess": true, "coin": 1250})");
        Answer("DailyBonusRefreshRequest", hasCome ? R"({"bonus": 0})" : R"({"bonus": 150})");
        Answer("AccountUser_v5", R"({"user": {"coin": 1100, "vokk": 10}})");
        LuckySpinRewardController::Open(150)->DailyBonusReceive();
        EXPECT_TRUE(world.RunUntil([&] { return Popup::PopupCount() == 0; }, 10));
        EXPECT_EQ(Sent("DailyBonusReceiveRequest") - before, hasCome ? 1U : 2U);
        EXPECT_EQ(User().coin, hasCome ? 1100 : 1250);
        EXPECT_EQ(User().dailyBonus, 0);
    }
}

}  // namespace
