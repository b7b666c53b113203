/*
 * Plays practice runs and weekly quests against a fake server. Tests push events with Choose or
 * Push, walk over the lines with Cross, and decide the fate of a call with Reply, Lose or Refuse.
 * server.Names() gives the calls made since it was last read and forgets them, so a bare call to
 * it just clears the list before the step under test. Expected values such as goals and amounts
 * rest on the tables loaded by the fixture.
 */
#include "module/app/entry/LoadingScreen.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeAreas.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeQuestButton.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeQuestPopup.h"
#include "module/app/world/activity/jump-practice/JumpPractice.h"
#include "module/app/world/activity/jump-practice/JumpPracticeQuests.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"
#include "module/app/world/testing/Complaints.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;
using STATE = JumpPractice::STATE;

class JumpPracticeTest : public MapTest {
protected:
    // Courses and lines have to stand before Begin, and the components, being members, are added
    // before this body runs. The last call drops what was asked on entering.
    JumpPracticeTest() {
        for (const char* course : {"blue_1", "blue_2"}) world.Create(course);
        Line("Start", {8, 0, 0}, Game::JumpGamePracticeRecordArea::TYPE::START);
        Line("End", {0, 0, 8}, Game::JumpGamePracticeRecordArea::TYPE::END);
        Begin();
        Come("me");
        server.Names();
    }
    void Line(const std::string& name, engine::Vector3 at,
              Game::JumpGamePracticeRecordArea::TYPE type) {
        auto& line = world.Create(name);
        line.SetPosition(at);
        // The lines lie 8 away from the origin and reach only 1 to each side, so whoever stands at
        // the origin touches neither.
        line.Add<engine::Collider>([](engine::Collider& shape) { shape.size = {2, 4, 2}; });
        line.Add<Game::JumpGamePracticeRecordArea>(
            [&](Game::JumpGamePracticeRecordArea& area) { area.kind = type; });
    }
    void Choose(const std::string& course) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_JumpPracticeMap);
        event.set_sender("me");
        event.mutable_jumppractice()->set_maplevel(course);
        Push(event);
        // The first course also makes the quests load; reading the names here keeps that call out
        // of the tests' expectations.
        server.Names();
    }
    /// Over a line, and off it again.
    void Cross(engine::Vector3 line) {
        Walk("me", line);
        Walk("me", {0, 0, 0});
    }
    static qwpb::ResEndJumpPractice Outcome(int64_t milliseconds) {
        qwpb::ResEndJumpPractice told;
        told.mutable_userinfo()->set_mapid("blue_1");
        told.mutable_userinfo()->set_clearhighscore(milliseconds);
        auto& star = *told.add_clearinfo();
        star.set_clearstate(qwpb::JPClearStarBronze);
        star.mutable_cash()->set_cashid("jump_coin");
        // 70 is the balance after the payment and 10 what was added. The tests expect 70 coins, so
        // the balance is taken over as told and not added up.
        star.mutable_cash()->set_cash(70);
        star.mutable_cash()->set_changedcash(10);
        return told;
    }

    // Declared before the components, so the tables are loaded by the time those are added.
    MasterData::WithTables tables{{"TowerOfTraining", "TowerOfTrainingQuest",
                                   "TowerOfTrainingQuestGroup", "TowerOfTrainingQuestGroupReward"}};
    JumpGame& game = scene.Add<JumpGame>();
    JumpPractice& practice = scene.Add<JumpPractice>();
    JumpPracticeQuests& quests = scene.Add<JumpPracticeQuests>();
    Complaints& complaints = scene.Add<Complaints>();
    // The same places as in the constructor; Cross finds the lines by them.
    const engine::Vector3 start{8, 0, 0};
    const engine::Vector3 finish{0, 0, 8};
};

TEST_F(JumpPracticeTest, TheRoomsCourseIsTheOnlyOneThere) {
    Choose("blue_2");
    EXPECT_FALSE(engine::Scenes::Find("blue_1"));
    Choose("blue_1");
    EXPECT_TRUE(engine::Scenes::Find("blue_1"));
    EXPECT_FALSE(engine::Scenes::Find("blue_2"));
}

TEST_F(JumpPracticeTest, ALineIsToldTwiceWhenThatIsLostAndCanThenBeCrossedAgain) {
    Choose("blue_1");
    Cross(finish);
    // The end line asks nothing while no run has started.
    EXPECT_EQ(server.Names(), Lines());
    Cross(start);
    Lose();
    // The first loss is answered by a second call without another crossing; only the second loss
    // gives up and returns to READY.
    EXPECT_EQ(server.Names(), (Lines{"StartJumpPractice", "StartJumpPractice"}));
    Lose();
    EXPECT_EQ(practice.State(), STATE::READY);
    Cross(start);
    Reply(qwpb::ResStartJumpPractice());
    EXPECT_EQ(practice.State(), STATE::STARTED);
    // Crossing the start again during a run sends nothing, as the names below show.
    Cross(start);
    Cross(finish);
    EXPECT_EQ(server.Names(), (Lines{"StartJumpPractice", "EndJumpMapPractice"}));
    Lose();
    Lose();
    // A lost end keeps the run going, so that the end line can be crossed once more.
    EXPECT_EQ(practice.State(), STATE::STARTED);
    Cross(finish);
    Lose();
    // Here the repeated call gets through, which ends the run and brings the coins and the record.
    Reply(Outcome(9000));
    EXPECT_EQ(practice.State(), STATE::READY);
    EXPECT_EQ(JumpGameUser::Coins(), 70);
    EXPECT_EQ(practice.RecordOf("blue_1")->clearhighscore(), 9000);
    // Who is caught cheating begins anew.
    Cross(start);
    Reply(qwpb::ResStartJumpPractice());
    Cross(finish);
    // Unlike a loss, a refusal ends the run at once and is reported under the call's label.
    Refuse("10342");
    EXPECT_EQ(practice.State(), STATE::READY);
    EXPECT_EQ(complaints.heard.back(), "EndJumpGamePractice");
}

TEST_F(JumpPracticeTest, ACallThatWasLostInOneRunDoesNotBeginTheNextOneAnew) {
    Choose("blue_1");
    Cross(start);
    // Keeps hold of the first run's call so that it can fail after the next run has begun.
    auto lost = server.calls.back().promise;
    Choose("blue_2");
    Cross(start);
    Reply(qwpb::ResStartJumpPractice());
    ASSERT_EQ(practice.State(), STATE::STARTED);
    server.Names();
    lost.Give(engine::RpcReply{{engine::RpcStatus::DeadlineExceeded, "", {}}, {}});
    world.Step();
    // A repeat of the old start would show up here and begin the second run anew.
    EXPECT_EQ(server.Names(), Lines());
}

TEST_F(JumpPracticeTest, AnEndThatComesLateOrIsLostLeavesTheNextRunAlone) {
    // The loss comes first, so the coins checked after the loop can only stem from the late answer
    // of the second round.
    for (bool isLost : {true, false}) {
        Choose("blue_1");
        Cross(start);
        Reply(qwpb::ResStartJumpPractice());
        Cross(finish);
        auto end = server.calls.back().promise;
        Choose("blue_2");
        Cross(start);
        Reply(qwpb::ResStartJumpPractice());
        server.Names();
        end.Give(isLost ? engine::RpcReply{{engine::RpcStatus::DeadlineExceeded, "", {}}, {}}
                        : engine::RpcReply{{}, Wire::Encode(Outcome(9000))});
        world.Step();
        EXPECT_EQ(practice.State(), STATE::STARTED);
        // After a loss nobody knows what the old run brought, so the user's record is asked for;
        // an answer needs no further call.
        EXPECT_EQ(server.Names(), isLost ? Lines{"GetJumpPracticeUserInfo"} : Lines());
    }
    EXPECT_EQ(JumpGameUser::Coins(), 70) << "what it brought counts";
}

TEST_F(JumpPracticeTest, ACourseThatIsToldAgainAfterAnOutageStopsNobody) {
    Choose("blue_1");
    Cross(start);
    Reply(qwpb::ResStartJumpPractice());
    // The same course again must not reset the run, whereas another one does.
    Choose("blue_1");
    EXPECT_EQ(practice.State(), STATE::STARTED);
    Choose("blue_2");
    EXPECT_EQ(practice.State(), STATE::READY);
}

TEST_F(JumpPracticeTest, OnlyThisWeeksQuestsCount) {
    Choose("blue_1");
    EXPECT_FALSE(quests.HasNew());
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_NewJumpPracticeQuest);
    event.set_sender("me");
    auto& info = *event.mutable_noticenewjumpquest()->mutable_questinfo();
    info.set_groupid("week_1");
    // Given in reverse, so that train_1 in front proves the table's order.
    for (const char* quest : {"train_2", "train_1"}) info.add_questlist()->set_questid(quest);
    // Of these only train_2 is one of the week's quests, so it alone remains rewarded.
    for (const char* quest : {"old_1", "old_2", "train_2"}) info.add_completequestlist(quest);
    Push(event);
    EXPECT_EQ(quests.Listed().front()->quest_id, "train_1");
    // train_2 has been paid and train_1 has no progress yet, so nothing waits.
    EXPECT_FALSE(quests.HasNew());
    for (int count : {2, 3}) {
        event.set_eventtype(qwpb::ET_ChangeJumpPracticeQuestStatus);
        auto& quest = *event.mutable_changejumpqueststatus()->mutable_quest();
        quest.set_questid("train_1");
        quest.set_cnt(count);
        Push(event);
        // The goal of train_1 is three clears: two aren't enough, the third makes its reward wait.
        EXPECT_EQ(quests.HasNew(), count == 3);
    }
    quests.TakeReward("train_1", {});
    // Both quests are rewarded now, which leaves the reward for the whole group to collect.
    EXPECT_TRUE(quests.HasNew());
    quests.TakeTotalReward("week_1", {});
    EXPECT_FALSE(quests.HasNew());
}

TEST_F(JumpPracticeTest, WhatWasReachedAsTheLineBrokeCounts) {
    Choose("blue_1");
    // Loads again because choosing a course has loaded once; without that, the re-entry would ask
    // nothing.
    scene.Get<WorldController>()->Tell(&WorldFeature::OnRoomReentered);
    EXPECT_EQ(server.Names(), Lines{"GetJumpTrainingQuest"});
    qwpb::ResGetJumpTrainingQuest told;
    told.mutable_quest()->set_groupid("week_1");
    auto& quest = *told.mutable_quest()->add_questlist();
    quest.set_questid("train_1");
    quest.set_cnt(3);
    Reply(told);
    EXPECT_TRUE(quests.HasNew());
}

TEST_F(JumpPracticeTest, TheWeeksHintWaitsUntilTheWorldIsSeen) {
    auto& hint = world.Create("Hint");
    hint.SetActive(false);
    world.Create("Button").Add<Game::JumpGamePracticeQuestButton>([&](auto& button) {
        button.redDot = world.Create("New");
        button.tooltip = hint;
    });
    auto& cover = world.Create("Cover");
    cover.Add<WorldLoadingController>();
    // Answered at once, so that the hint is held back by the cover alone and not by a pending
    // call.
    server.Answer(QWorld::GetJumpTrainingQuest,
                  [](const auto&) { return qwpb::ResGetJumpTrainingQuest(); });
    Choose("blue_1");
    world.Run(1);
    EXPECT_FALSE(hint.Active());
    cover.SetActive(false);
    // Long enough for the wait to end, but shorter than the three seconds after which the hint is
    // hidden again.
    world.Run(0.2);
    EXPECT_TRUE(hint.Active());
}

TEST_F(JumpPracticeTest, AClaimWhoseAnswerIsLostPaysOnceAllTheSame) {
    qwpb::ResGetJumpTrainingQuest known;
    known.mutable_quest()->set_groupid("week_1");
    known.mutable_quest()->add_questlist()->set_questid("train_1");
    known.mutable_quest()->mutable_questlist(0)->set_cnt(3);
    // Captures known by reference, so the change made further down is what the reload after the
    // loss gets to see.
    server.Answer(QWorld::GetJumpTrainingQuest, [&](const auto&) { return known; });
    Choose("blue_1");
    Balance::Set(Balance::Coin, 100);
    quests.Collect("train_1");
    // Sent while the first claim is still open, and therefore swallowed.
    quests.Collect("train_1");
    EXPECT_EQ(server.Names(), Lines{"GetJumpTrainingQuestReward"});
    // The server has paid.
    known.mutable_quest()->add_completequestlist("train_1");
    Lose();
    world.Run(0.1);
    EXPECT_TRUE(quests.IsRewarded("train_1"));
    // 100 and the 30 that the table gives for train_1, since the lost answer couldn't tell the
    // amount.
    EXPECT_EQ(Balance::Of(Balance::Coin), 130);
}

TEST(JumpPracticeQuests, TellHowLongTheWeekStillLasts) {
    engine::TestWorld world;
    double now = Misc::ServerTime();
    // 183,601 seconds are 2 days, 3 hours and 1 second; 18,241 are 5 hours, 4 minutes and 1
    // second. Less than a minute, or a time already past, still counts in minutes, and an endless
    // one in days.
    for (auto [seconds, key] : {std::pair(double(INFINITY), "Day"),
                                {183'601.0, "Day"},
                                {18'241.0, "Hour"},
                                {45.5, "Minute"},
                                {-1.0, "Minute"}}) {
        EXPECT_TRUE(Game::JumpGamePracticeQuestPopup::RemainTime(now + seconds).contains(key));
    }
}

}  // namespace
}  // namespace QuveloWorld
