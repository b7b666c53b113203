/*
 * Opens the quest popups in a running map and taps through them against a scripted server, then
 * checks the requests, the cells and the sliders. The fixture answers GetQuest and GetAchievement
 * with fixed lists, while claims and completions wait until a test ends them with Reply() or
 * Lose(). Reading server.Names() also empties it, so an expectation on it covers just the requests
 * since the last reading. What follows a tap or an answer often takes time, which is why
 * world.Run() stands between the steps.
 */
#include "engine/device/Screen.h"
#include "engine/testing/Pictures.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world/quest/QuestScreens.h"
#include "module/app/world/quest/WorldAchievementPopup.h"
#include "module/app/world/quest/WorldAchievementRewardPopup.h"
#include "module/app/world/quest/WorldEventQuestRewardPopup.h"
#include "module/app/world/quest/WorldQuestManager.h"
#include "module/app/world/quest/WorldQuestPopup.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;

/// The day has "quest_hello", done already, and the park's event with 35 coins. In the park "park_hello" is cleared.
class QuestScreensTest : public MapTest {
protected:
    // Content, texts and the catalogue come first, then the screen, and the server's answers are
    // set before Begin() so that the first requests already find them. The achievements are asked
    // for by SetAchievements(), after the user has come. The last reading of server.Names() throws
    // away the requests of this preparation.
    QuestScreensTest() {
        OpenContent(world);
        auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
        Localization::Initialize(SystemLanguage::English, {&english, 1});
        ShowCatalogue(
            world,
            R"({"contents": [{"id": "TOP_00", "thumbnail": "Item/shirt"}, {"id": "GLS_00", "thumbnail": "Item/glasses"}, {"id": "HAT_00", "thumbnail": "Item/hat"}]})");
        Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        server.Answer(QWorld::GetQuest, [](const auto&) {
            qwpb::ResGetQuest day;
            // An hour ahead, so that the day doesn't end while a test runs its few seconds.
            day.set_timeexpire(Misc::ServerTime() + 3600);
            day.set_questgroupid("daily");
            *day.add_quest() = Record("quest_hello", 3);
            qwpb::EventCoin& coins = *day.add_eventcoin();
            coins.set_eventid("event_park");
            // With 35 coins and step 10 taken already, step 30 is the one that can still be
            // claimed.
            coins.set_coin(35);
            coins.add_receivereward(10);
            return day;
        });
        // One quest is cleared and one isn't: park_hello has its count of 1, park_rest is at 0.
        // Neither is completed, so the first row accepts a tap and the second doesn't.
        server.Answer(QWorld::GetAchievement, [](const auto&) {
            qwpb::ResGetAchievement told;
            qwpb::AchievementGroup& group = *told.add_doing();
            group.set_group("park_start");
            *group.add_doing() = Record("park_hello", 1);
            *group.add_doing() = Record("park_rest", 0);
            return told;
        });
        Begin();
        Come("me");
        quests.SetAchievements({.category = "park", .hiddenQuests = {"park_secret"}});
        world.Run(0.2);
        server.Names();
    }
    // Leaves reward and completed unset, so a full count alone stands for a quest that is done but
    // not yet claimed. Tests set those two where the server confirms them.
    static qwcommonpb::Quest Record(const std::string& id, int count) {
        qwcommonpb::Quest record;
        record.set_questid(id);
        record.set_cnt(count);
        return record;
    }
    /// Both ways of holding the phone, against "pictures/Name.png" and "pictures/NameWide.png".
    void ExpectLook(const std::string& name) {
        for (bool isUpright : {true, false}) {
            QuveloScreen::SetOrientation(isUpright ? engine::Orientation::Portrait
                                                   : engine::Orientation::LandscapeLeft);
            // The step lies between the turn and the reading of the screen's size, so that the
            // popup is laid out for the new orientation and not for the former one.
            world.Step();
            QuveloScreen::SetSize({engine::Screen::Width(), engine::Screen::Height()});
            world.Run(0.5);
            world.Settle();
            world.Run(0.5);
            engine::ExpectPicture(world.Picture(), "module/app/world/quest/pictures/" + name +
                                                       (isUpright ? ".png" : "Wide.png"));
        }
    }
    // Null when no popup of this type is active, which the tests use to see that one has closed.
    template <typename T>
    static T* Open() {
        return WorldBasePopup::FindActive<T>();
    }
    // The popup must be open, as its list is read without a check. The place counts the active
    // cells; at() throws beyond them, and a cell of another type gives null.
    template <typename Popup, typename Cell>
    static Cell* Row(size_t place) {
        auto* list = Open<Popup>()->quests->Object().template Get<Quvelo::UI::CollectionView>();
        return dynamic_cast<Cell*>(list->ActiveCells().at(place));
    }

    // Members are initialised in the order of their declaration and before the constructor's body,
    // so the tables have to stand above the manager and the screens that need them.
    MasterData::WithTables tables{{"Quest", "QuestAction", "QuestGroup", "QuestReward",
                                   "QuestThumbnail", "AchievementGroup", "BackgroundEvent",
                                   "EventReward", "Item", "WorldLocalization"}};
    WorldQuestManager& quests = scene.Add<WorldQuestManager>();
    QuestScreens& screens = scene.Add<QuestScreens>();
};

// The second tap finds the first claim still on its way and sends nothing. After the loss the
// manager reads the day again; the list still has the reward as not taken, so a new tap may claim
// it. Only the answer with reward set makes the row DONE.
TEST_F(QuestScreensTest, ADoneQuestGivesItsRewardOnceHoweverOftenOneTaps) {
    screens.OnClickQuest();
    world.Run(0.5);
    auto* row = Row<WorldQuestPopup, WorldQuestCellView>(0);
    ASSERT_EQ(row->State(), WorldQuestCellView::STATE::GET);
    row->OnClickReward();
    row->OnClickReward();
    EXPECT_EQ(server.Names(), Lines{"GetReward"});
    // It wasn't heard: the lists say so.
    Lose();
    world.Run(0.1);
    EXPECT_EQ(server.Names(), Lines{"GetQuest"});
    // Looked up again, since the reloaded list may have given the cells to other quests.
    row = Row<WorldQuestPopup, WorldQuestCellView>(0);
    row->OnClickReward();
    EXPECT_EQ(server.Names(), Lines{"GetReward"});
    qwpb::ResGetReward told;
    *told.mutable_quest() = Record("quest_hello", 3);
    told.mutable_quest()->set_reward(true);
    Reply(told);
    world.Run(0.5);
    ASSERT_TRUE(Open<WorldAchievementRewardPopup>());
    Open<WorldAchievementRewardPopup>()->Close();
    world.Run(0.5);
    row = Row<WorldQuestPopup, WorldQuestCellView>(0);
    EXPECT_EQ(row->State(), WorldQuestCellView::STATE::DONE);
    // The same button closes the popup that it opened.
    screens.OnClickQuest();
    world.Run(0.5);
    EXPECT_FALSE(Open<WorldQuestPopup>());
    EXPECT_FALSE(quests.hasNew());
}

// The stops aren't evenly spread: the gaps are 75, 126, 51 and 75. The first and the last
// position, 51 and 378, are where the slider stands in the tests below after park_hello and
// park_photo.
TEST_F(QuestScreensTest, TheWayHasRoomForRewardsAndHidesWhatIsSecret) {
    std::vector<float> positions;
    for (const auto& stop : AchievementRewardsView::Stops(quests.Achieved(), 35)) {
        positions.push_back(stop.position);
    }
    EXPECT_EQ(positions, (std::vector<float>{51, 126, 252, 303, 378}));
}

// Two taps make one request, as the popup ignores a tap while it waits. The answer's completed
// flag brings up the reward, and after that is closed the slider stands at the first stop, 51. The
// quest has moved from row 0 to row 1, behind the one that is still open.
TEST_F(QuestScreensTest, WhatIsAchievedIsConfirmedAndMovesTheWayOn) {
    WorldAchievementPopup::Show();
    world.Run(0.5);
    ASSERT_TRUE(Open<WorldAchievementPopup>());
    auto* row = Row<WorldAchievementPopup, AchievementQuestCellView>(0);
    ASSERT_EQ(row->State(), AchievementQuestCellView::STATE::CLEAR);
    row->OnClickComplete();
    row->OnClickComplete();
    EXPECT_EQ(server.Names(), Lines{"SetQuestCompleted"});
    EXPECT_EQ(server.Last(QWorld::SetQuestCompleted).group(), "park_start");
    qwpb::ResSetQuestCompleted told;
    *told.mutable_quest() = Record("park_hello", 1);
    told.mutable_quest()->set_completed(true);
    Reply(told);
    world.Run(0.5);
    ASSERT_TRUE(Open<WorldAchievementRewardPopup>());
    Open<WorldAchievementRewardPopup>()->Close();
    world.Run(1);
    EXPECT_EQ(Open<WorldAchievementPopup>()->rewards->slider->value, 51);
    row = Row<WorldAchievementPopup, AchievementQuestCellView>(1);
    EXPECT_EQ(row->State(), AchievementQuestCellView::STATE::COMPLETE);
}

// park_photo, the last stop at 378, is completed before park_hello, whose stop is 51. Completing
// the earlier one must leave the slider at 378, so progress follows the farthest completed quest
// and not the latest.
TEST_F(QuestScreensTest, AnEarlierQuestDoesNotTakeTheWayBack) {
    server.Answer(QWorld::GetAchievement, [](const auto&) {
        qwpb::ResGetAchievement told;
        qwpb::AchievementGroup& start = *told.add_doing();
        start.set_group("park_start");
        *start.add_doing() = Record("park_hello", 1);
        qwpb::AchievementGroup& more = *told.add_doing();
        more.set_group("park_more");
        qwcommonpb::Quest& last = *more.add_completed();
        last = Record("park_photo", 1);
        last.set_completed(true);
        return told;
    });
    // The fixture has loaded the former answer already; without a new load the one above would not
    // be seen.
    quests.LoadAchievement();
    world.Run(0.2);
    WorldAchievementPopup::Show();
    world.Run(0.5);
    Row<WorldAchievementPopup, AchievementQuestCellView>(0)->OnClickComplete();
    qwpb::ResSetQuestCompleted told;
    *told.mutable_quest() = Record("park_hello", 1);
    told.mutable_quest()->set_completed(true);
    Reply(told);
    world.Run(0.5);
    ASSERT_TRUE(Open<WorldAchievementRewardPopup>());
    Open<WorldAchievementRewardPopup>()->Close();
    world.Run(1);
    EXPECT_EQ(Open<WorldAchievementPopup>()->rewards->slider->value, 378);
}

// The progress is at the last stop, which on a longer way would call for scrolling. Here
// everything fits, so the content must stay at 0 and not be pushed aside.
TEST_F(QuestScreensTest, AWayThatFitsInStaysInItsPlace) {
    server.Answer(QWorld::GetAchievement, [](const auto&) {
        qwpb::ResGetAchievement told;
        qwpb::AchievementGroup& group = *told.add_doing();
        group.set_group("park_more");
        qwcommonpb::Quest& last = *group.add_completed();
        last = Record("park_photo", 1);
        last.set_completed(true);
        return told;
    });
    quests.LoadAchievement();
    world.Run(0.2);
    WorldAchievementPopup::Show();
    world.Run(0.1);
    auto& way = *Open<WorldAchievementPopup>()->rewards;
    EXPECT_EQ(way.slider->value, 378);
    EXPECT_EQ(way.scroll->content->Position().x, 0);
}

TEST_F(QuestScreensTest, EventsGiveOnlyWhatIsReachedAndWasntTaken) {
    auto* popup = WorldBasePopup::Create<WorldEventQuestRewardPopup>();
    popup->Init("event_park");
    popup->Open();
    world.Run(0.5);
    EXPECT_EQ(popup->coinText->text, "35");
    auto cells = popup->parentCells->GetAllBelow<WorldEventQuestRewardCellView>();
    // Nobody knows the last one, "SHO_00".
    ASSERT_EQ(cells.size(), 3);
    // All three are tapped, but only step 30 leads to a request: 10 was taken already, and the
    // remaining one isn't reached with 35 coins.
    for (auto* cell : cells) cell->OnClick();
    EXPECT_EQ(server.Names(), Lines{"GetEventReward"});
    EXPECT_EQ(server.Last(QWorld::GetEventReward).step(), 30);
    qwpb::ResGetEventQuestReward told;
    // The change is 2 and the new total 5; the user's quantity must take the total.
    told.mutable_item()->mutable_changed()->set_item("GLS_00");
    told.mutable_item()->mutable_changed()->set_count(2);
    told.mutable_item()->set_count(5);
    Reply(told);
    world.Run(0.5);
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("GLS_00"), 5);
    EXPECT_TRUE(Open<WorldEventQuestRewardReceivePopup>());
    EXPECT_TRUE(quests.IsReceivedEventStep("event_park", 30));
    // By now 30 counts as taken as well, so a second round of taps asks for nothing.
    for (auto* cell : cells) cell->OnClick();
    EXPECT_EQ(server.Names(), Lines());
}

// Without a scripted answer the request stays open until Lose() ends it, so the manager has no
// coins to tell. The popup's opening makes it ask once more, and the text must follow the answer
// to 12 without the popup being opened anew.
TEST_F(QuestScreensTest, AnEventAsksAgainForCoinsThatNobodyHasTold) {
    server.Forget(QWorld::GetQuest);
    quests.LoadDaily();
    Lose();
    auto* popup = WorldBasePopup::Create<WorldEventQuestRewardPopup>();
    popup->Init("event_park");
    popup->Open();
    world.Run(0.5);
    qwpb::ResGetQuest day;
    day.set_timeexpire(Misc::ServerTime() + 3600);
    qwpb::EventCoin& coins = *day.add_eventcoin();
    coins.set_eventid("event_park");
    coins.set_coin(12);
    Reply(day);
    EXPECT_EQ(popup->coinText->text, "12");
}

// A hint stays for five seconds. After 1.5 seconds the first one is up; at 6.5 it has gone and the
// second has followed. The middles are rounded before they are compared, so fractions of a unit
// don't matter.
TEST_F(QuestScreensTest, HintsPointAtWhatTheyMeanOneAfterTheOther) {
    WorldAchievementPopup::Show();
    auto* popup = Open<WorldAchievementPopup>();
    auto aim = [](const engine::SceneObject& object) {
        return std::lround(engine::UiRect::Find(object)->Box().Center().x);
    };
    world.Run(1.5);
    EXPECT_EQ(aim(popup->tooltipReward->tip->Object()), aim(*popup->rewards->LastVisibleReward()));
    EXPECT_FALSE(popup->tooltipQuest->Object().Active());
    world.Run(5);
    EXPECT_FALSE(popup->tooltipReward->Object().Active());
    auto* row = popup->quests->Object().GetBelow<AchievementQuestCellView>();
    EXPECT_EQ(aim(popup->tooltipQuest->tip->Object()), aim(row->questCompleteButton->Object()));
}

// Seven seconds are past the first hint's five and still within those of the second, so the hint
// doesn't change while both orientations are pictured.
TEST_F(QuestScreensTest, TheyLookWellBothWays) {
    WorldAchievementPopup::Show();
    // The second of its hints.
    world.Run(7);
    ExpectLook("Achievements");
    Open<WorldAchievementPopup>()->Close();
    world.Run(0.5);
    WorldAchievementRewardPopup::Show("park_jump");
    ExpectLook("Reward");
}

}  // namespace
}  // namespace QuveloWorld
