/*
 * Plays the quest screen against a scripted service and a simulated clock. A test sets replies
 * with `Answer` or `Refuse`, opens the screen with `OpenPlay`, lets time pass with `world.Run`,
 * and then checks cells, popups, toasts and the number of requests sent. `OpenPlay` also fills
 * `quests`, which `Cell` and `Codes` read, so it has to come before them. A later `Answer` for the
 * same request replaces the earlier one, which is how a test changes the service's mind halfway.
 */
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/home/cards/CardsController.h"
#include "module/app/home/games/PlayController.h"
#include "module/app/home/games/QuestCompleteToast.h"
#include "module/app/home/games/QuestController.h"
#include "module/app/home/games/RewardController.h"
#include "module/app/home/testing/HomeTest.h"
#include "module/app/popup/MessageBox.h"

namespace {

using Quvelo::Services::QuestStateType;

// The quests are listed as R, A, C, S, which is not the order expected on screen. The values sit
// at the edges: 50 and 51 coins lie on both sides of the cell's limit for many, A has 5 of 3
// conditions met, HAT_2 has no picture, and S still has 90 seconds to wait.
constexpr const char* day = R"({"questCount": 4, "rewardedQuest": 1, "nextQuestTime": 30000,
    "middleReward": {"rewardType": "COIN", "rewardCount": 60, "questPhase": "ACTIVATED"},
    "finalReward": {"rewardType": "VOKK", "rewardCount": 2, "questPhase": "ACTIVATED"},
    "questViews": [
        {"questCode": "R", "title": "Say hello", "questPhase": "REWARDED", "rewardType": "COIN", "rewardCount": 50},
        {"questCode": "A", "title": "Follow somebody whose room you like, and tell them what you like about it",
         "questPhase": "ACTIVATED", "rewardType": "COIN", "rewardCount": 51, "conditionCount": 3,
         "currentConditionCount": 5, "link": "quvelo://friends"},
        {"questCode": "C", "title": "사진을 찍어 보세요", "questPhase": "COMPLETED", "rewardType": "ITEM",
         "rewardItems": [{"code": "HAT_1", "thumbnail": "https://pictures/clothes/HAT_01.png"}, {"code": "HAT_2"}]},
        {"questCode": "S", "title": "Wait a little", "questPhase": "STARTING", "questType": "WAITTIME",
         "rewardType": "VOKK", "rewardCount": 1, "waitTimeRemainedTime": 90}]})";

class QuestTest : public HomeTest {
protected:
    QuestTest() {
        Answer("DailyBonusRefreshRequest", R"({"bonus": 2})");
        world.http.Answer("https://api/v2", "{}");
    }
    // The mode is set before `Open`, so the screen starts on the quests. The half second lets the
    // list be answered before a test looks at the cells.
    PlayController& OpenPlay() {
        auto& play = *TemplateFactory::Instantiate<PlayController>();
        play.SetDailyQuestMode(true);
        play.Open();
        world.Run(0.5);
        quests = play.questView->Get<QuestController>();
        return play;
    }
    // The cast is to a reference, so a cell of another kind throws instead of giving null.
    QuestViewCell& Cell(size_t i) {
        return dynamic_cast<QuestViewCell&>(*quests->collectionView->ActiveCells().at(i));
    }
    // The codes in the order of the active cells, which lets a test compare the sorting as one
    // short string.
    std::string Codes() {
        std::string codes;
        for (size_t i = 0; i < quests->collectionView->ActiveCells().size(); ++i)
            codes += Cell(i).Data()->questCode;
        return codes;
    }

    engine::Ref<QuestController> quests;
};

TEST_F(QuestTest, WhatCanBeTakenComesFirst) {
    Answer("QuestListRequest_v2", day);
    OpenPlay();
    EXPECT_EQ(Sent("QuestListRequest_v2"), 1U);
    EXPECT_EQ(Sent("AccountUser_v5"), 1U);
    // Completed comes first, then the running wait, then the open quest, and the rewarded one
    // last.
    EXPECT_EQ(Codes(), "CSAR");
    // Cell 2 is quest A: its 5 met conditions are cut to the 3 that are needed.
    EXPECT_TRUE(Cell(2).titleText->text.ends_with("(3/3)"));
    EXPECT_TRUE(User().hasQuestReward);
    ExpectLook("games", "Quests");
    // Once its time is up it can be taken.
    world.Run(90);
    // Cell 1 is S. Together with the half second in `OpenPlay`, 90.5 seconds have passed, just
    // over its wait of 90.
    EXPECT_TRUE(Cell(1).completeButton->Active());
}

TEST_F(QuestTest, WithoutQuestsNothingIsPromisedAndTheyCanBeAskedForAgain) {
    Refuse("QuestListRequest_v2", "");
    OpenPlay();
    EXPECT_TRUE(Toast::IsAnyToastShowing());
    EXPECT_FALSE(quests->head->Active());
    EXPECT_TRUE(quests->why->again->Active());
    // From here the service answers, so the same button that followed the refusal now brings the
    // list.
    Answer("QuestListRequest_v2", day);
    Click(*quests->why->again);
    world.Run(0.5);
    EXPECT_TRUE(quests->head->Active());
    EXPECT_FALSE(quests->why->Active());
    // What is there stays there.
    Refuse("QuestListRequest_v2", "");
    // A refused reload must not replace a list that is already shown with the error view.
    quests->Initialize();
    world.Run(0.5);
    EXPECT_FALSE(quests->why->Active());
}

TEST_F(QuestTest, ARewardIsTakenOnceHoweverSlowTheServiceIs) {
    Answer("QuestListRequest_v2", day);
    Answer("QuestRewardReceiveRequest_v2", "{}");
    auto& play = OpenPlay();
    // Held answers keep the first request under way while the second click comes, which is the
    // case that could send it twice.
    world.http.Hold();
    Cell(0).OnCompleteClick();
    world.Run(1);
    Cell(0).OnCompleteClick();
    EXPECT_EQ(Sent("QuestRewardReceiveRequest_v2"), 1U);
    // The newest request has the last index, so this lets the answer to the reward request
    // through.
    world.http.Release(world.http.Requests().size() - 1);
    world.Run(1);
    EXPECT_TRUE(Cell(0).rewardedButton->Active());
    // The day starts with one rewarded quest, so this one makes two, and with two of four the
    // middle reward is ready.
    EXPECT_EQ(quests->currentProgressText->text, "2");
    EXPECT_TRUE(quests->middleRewardButton->redDot->Active());
    // Skipping after the first item must not cost the second: items are kept before the first
    // popup opens.
    Top<RewardController>()->Skip();
    world.Run(1);
    EXPECT_TRUE(QuveloAccountUser::HasItem("HAT_1") && QuveloAccountUser::HasItem("HAT_2"));
    EXPECT_EQ(Popup::ActivePopup(), &play);
}

TEST_F(QuestTest, WhatTheServiceHasGivenIsKeptWhenTheUserLeavesMeanwhile) {
    Answer("QuestListRequest_v2", day);
    Answer("QuestRewardReceiveRequest_v2", "{}");
    auto& play = OpenPlay();
    world.http.Hold();
    Cell(0).OnCompleteClick();
    // The screen closes while the answer is still held, so the reward arrives with nobody there to
    // see it. The items must be kept all the same, and no popup may open.
    play.Close();
    world.Run(1);
    world.http.Release(world.http.Requests().size() - 1);
    world.Run(1);
    EXPECT_TRUE(QuveloAccountUser::HasItem("HAT_2"));
    EXPECT_EQ(Popup::PopupCount(), 0);
}

TEST_F(QuestTest, ARefusedRewardCanBeAskedForAgain) {
    Answer("QuestListRequest_v2", day);
    // The refusal's code picks the text of the toast. Nothing else may change: the button stays,
    // the progress stays at 1 and no item is kept.
    Refuse("QuestRewardReceiveRequest_v2", "35101");
    OpenPlay();
    Cell(0).OnCompleteClick();
    world.Run(0.5);
    auto* toast = engine::Scenes::First<Toast>();
    EXPECT_EQ(toast->messageText->text, "You already have this reward.");
    EXPECT_TRUE(Cell(0).completeButton->Active());
    EXPECT_EQ(quests->currentProgressText->text, "1");
    EXPECT_FALSE(QuveloAccountUser::HasItem("HAT_1"));
}

TEST_F(QuestTest, WithoutNewQuestsTheServiceIsAskedEverMoreRarely) {
    Answer("QuestListRequest_v2", R"({"nextQuestTime": 30, "questViews": [{"questCode": "A"}]})");
    OpenPlay();
    EXPECT_LT(engine::Date::UtcNow(), QuestController::QuestRefreshTime());
    // The first answer announced new quests in 30 seconds; from now on each request fails.
    world.http.Answer("https://api/QuestListRequest_v2", engine::HttpResponse{.status = 500});
    world.Run(32);
    EXPECT_EQ(Sent("QuestListRequest_v2"), 2U);
    world.Run(8 * 60);
    // At a steady 30 seconds, these 480 seconds would bring 16 more requests. Five are expected,
    // so the pauses must grow, and the failures stay silent because the user asked for nothing.
    EXPECT_EQ(Sent("QuestListRequest_v2"), 7U);
    EXPECT_FALSE(Toast::IsAnyToastShowing());
    world.Restart();
    // After a restart the refresh time lies in the past again, so the long pause doesn't outlive
    // the session.
    EXPECT_GT(engine::Date::UtcNow(), QuestController::QuestRefreshTime());
}

TEST_F(QuestTest, AServiceThatWasAskedAMomentTooEarlyIsAskedAgain) {
    Answer("QuestListRequest_v2", R"({"nextQuestTime": 30, "questViews": [{"questCode": "A"}]})");
    OpenPlay();
    // The service still gives the old quest and no time left, as if its clock were a little
    // behind.
    Answer("QuestListRequest_v2", R"({"nextQuestTime": 0, "questViews": [{"questCode": "A"}]})");
    world.Run(32);
    EXPECT_EQ(Codes(), "A");
    Answer("QuestListRequest_v2", R"({"nextQuestTime": 900, "questViews": [{"questCode": "B"}]})");
    // The answer with 0 must lead to another request within these 12 seconds, not to the end of
    // asking.
    world.Run(12);
    EXPECT_EQ(Codes(), "B");
}

TEST_F(QuestTest, TheShellOpensTheScreenAndHearsOfIt) {
    Answer("QuestListRequest_v2", day);
    world.shell.Answer("canAttendance", true);
    // With false the screen opens on the lucky chance view, and the toggle below switches to the
    // quests.
    NativeProxyPlay::Open(false);
    world.Run(1);
    auto* play = Top<PlayController>();
    EXPECT_FALSE(play->questView->Active());
    EXPECT_TRUE(play->luckyChanceView->Active() && play->luckyChanceBadge->Active());
    EXPECT_TRUE(play->attendanceBadge->Active());
    play->dailyToggle->SetOn(true);
    world.Run(0.5);
    EXPECT_TRUE(play->questView->Active());
    EXPECT_FALSE(play->luckyChanceView->Active());
    // Switching views must not ask for the bonus a second time.
    EXPECT_EQ(Sent("DailyBonusRefreshRequest"), 1U);
    // Reads off what the shell has been told so far, so that the comparisons below see later calls
    // alone.
    world.shell.Calls();
    MessageBox::ShowMessageBox("", "Above", "OK")->Open();
    world.Run(0.5);
    // The first Back belongs to the message box on top, so the shell hears nothing; the second one
    // reaches the screen.
    world.Back();
    world.Run(0.5);
    EXPECT_EQ(world.shell.Calls(), std::vector<std::string>());
    world.Back();
    world.Run(0.5);
    EXPECT_EQ(world.shell.Calls(), (std::vector<std::string>{"play.NativeProxyPlay.onClosing()",
                                                             "play.NativeProxyPlay.onBackKeyDown()",
                                                             "play.NativeProxyPlay.onClosed()"}));
}

TEST_F(QuestTest, TheWheelIsOfferedAsSoonAsTheServiceTellsOfIt) {
    Answer("QuestListRequest_v2", day);
    // Replaces the fixture's bonus of 2: with 0 the wheel's card is filtered out, though it is in
    // the list.
    Answer("DailyBonusRefreshRequest", R"({"bonus": 0})");
    Card::SetCards("PLAY", Card::ParseCards(R"([{"type": "dailyBonus", "title": "The wheel"}])"));
    NativeProxyPlay::Open(false);
    world.Run(1);
    auto* play = Top<PlayController>();
    auto& cards = *play->luckyChanceView->GetBelow<CardsController>();
    EXPECT_EQ(cards.Cards().size(), 0U);
    Answer("DailyBonusRefreshRequest", R"({"bonus": 2})");
    // The card appears on a reload, without opening the screen anew.
    cards.LoadAgain();
    world.Run(1);
    EXPECT_EQ(cards.Cards().size(), 1U);
}

TEST_F(QuestTest, ADoneQuestIsToldAndLeadsToItsReward) {
    auto* toast =
        QuestCompleteToast::Show(Toast::Type::Success, "Quest complete!",
                                 {.title = "Say hello", .rewardCount = 60, .rewardType = "COIN"});
    world.Run(0.6);
    ExpectLook("games", "QuestCompleteToast");
    world.shell.Calls();
    // The link names the toast as the place it came from, and following it also closes the toast.
    toast->OpenQuests();
    EXPECT_EQ(
        world.shell.Calls().back(),
        "service.NativeProxyService.onOpenWithUrl(\"quvelo://home/play/quest?place=toast\",true)");
    world.Run(1);
    EXPECT_FALSE(Toast::IsAnyToastShowing());
}

}  // namespace
