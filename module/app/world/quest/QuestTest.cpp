/*
 * Checks which events count for a quest, and how the lists of quests stay in step with the server.
 * The first tests hand events to QuestChecks::Evaluate with quests built by hand. Most others let
 * a WorldQuestManager run in a map: events go out as SetQuest, and the records change with the
 * answer, or with the lists that are read again when an answer is lost. In the fixture, day and
 * achieved play what the server knows, and a change to them is seen with the next load. Reading
 * server.Names() empties it, so a check covers the requests since the former one.
 */
#include "engine/graphics/Camera.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/master-data/Quests.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world/avatar/QuveloLoadingContainer.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/quest/QuestChecks.h"
#include "module/app/world/quest/WorldQuestManager.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;

// The count of 9 is far above the record's 0, so the quest isn't cleared and stays open to
// reports. The counted strings go into the record's parameters, where Different and Steps look for
// what was reported before.
QuestPtr Quest(WorldQuest::Kind kind, std::vector<QuestRules::Action> actions,
               const Lines& counted = {}) {
    auto quest = std::make_shared<WorldQuest>();
    quest->kind = kind;
    auto rules = std::make_shared<QuestRules>();
    rules->count = 9;
    rules->actions = std::move(actions);
    quest->rules = rules;
    quest->record.mutable_parameter()->Add(counted.begin(), counted.end());
    return quest;
}

// An empty list means that nothing is reported; a list with one empty string is a report without a
// parameter, as for a chat.
TEST(QuestChecks, CompareWhatHappenedWithWhatIsAskedFor) {
    engine::TestWorld world;
    struct Case {
        QuestRules::Action action;
        QuestEvent event;
        Lines reports;
    };
    // Words are compared without regard to case, and the report keeps the event's own spelling:
    // ANN is asked for, ann is reported. A score counts from the wanted value on, so 99 fails
    // against 100 and 100 passes, while a wanted value that is no number isn't met at all. An
    // object's condition needs both the name and the state, with the bar between them.
    const Case cases[] = {
        {{.type = "chat"}, {"chat", ""}, {""}},
        {{.type = "chat"}, {"follow", "ann"}, {}},
        {{.type = "follow"}, {"follow", "ann"}, {"ann"}},
        {{.type = "follow"}, {"follow", ""}, {}},
        {{"follow", "", "", "ANN"}, {"follow", "ann"}, {"ann"}},
        {{"getselectedfish", "", "", "carp"}, {"getselectedfish", "pike"}, {}},
        {{"skijumpgetscore", "", "", "100"}, {"skijumpgetscore", "99"}, {}},
        {{"skijumpgetscore", "", "", "100"}, {"skijumpgetscore", "100"}, {"100"}},
        {{"skijumpgetscore", "", "", "many"}, {"skijumpgetscore", "100"}, {}},
        {{"checkobjectcondition", "Lamp", "", "on"},
         {"checkobjectcondition", "lamp|ON"},
         {"lamp|ON"}},
        {{"checkobjectcondition", "Lamp", "", "on"}, {"checkobjectcondition", "lamp"}, {}},
        {{.type = "unheardof"}, {"unheardof", ""}, {}},
    };
    for (const Case& one : cases) {
        auto quest = Quest(WorldQuest::Kind::Each, {one.action});
        EXPECT_EQ(QuestChecks::Evaluate(*quest, one.event), one.reports)
            << one.action.type << " " << one.event.param;
    }
}

TEST(QuestChecks, ActionsCountEachTogetherOnceOrStepByStep) {
    engine::TestWorld world;
    using enum WorldQuest::Kind;
    QuestRules::Action anybody{.type = "follow"};
    QuestRules::Action ann{"follow", "1", "", "ann"};
    QuestRules::Action bob{"follow", "2", "", "bob"};
    QuestEvent event{"follow", "ann"};
    // Each action that fits gives a report of its own: anybody and ann do, bob doesn't, so there
    // are two.
    EXPECT_EQ(QuestChecks::Evaluate(*Quest(Each, {anybody, ann, bob}), event),
              (Lines{"ann", "ann"}));
    // All needs its actions met by the same event and then reports once, with an empty string. One
    // follow can't meet both ann and bob, so the next line expects nothing.
    EXPECT_EQ(QuestChecks::Evaluate(*Quest(All, {anybody, ann}), event), Lines{""});
    EXPECT_EQ(QuestChecks::Evaluate(*Quest(All, {ann, bob}), event), Lines{});
    // Different drops a parameter that the record already holds, so following ann counts only the
    // first time.
    EXPECT_EQ(QuestChecks::Evaluate(*Quest(Different, {anybody}, {"bob"}), event), Lines{"ann"});
    EXPECT_EQ(QuestChecks::Evaluate(*Quest(Different, {anybody}, {"ann"}), event), Lines{});
    // The steps needn't be taken in their order: ann is second in the list and counts although bob
    // is still missing. Once it is in the record, the same step doesn't count again.
    EXPECT_EQ(QuestChecks::Evaluate(*Quest(Steps, {bob, ann}), event), Lines{"ann"});
    EXPECT_EQ(QuestChecks::Evaluate(*Quest(Steps, {bob, ann}, {"ann"}), event), Lines{});
}

// Both parts have to be worn at once, so the top alone isn't enough. The avatar's context is there
// only some time after the user has come, so the test waits for it, ten seconds at most, before it
// sets any clothes.
TEST_F(MapTest, ClothesCountThatTheAvatarHasPutOnSince) {
    UseContainer<QuveloLoadingContainer>();
    Begin();
    Come("me");
    auto* avatar = WorldPlayerRegistry::Local<AvatarContainer>();
    ASSERT_TRUE(world.RunUntil([&] { return avatar->context() != nullptr; }, 10));
    QuestRules::Action wanted{"checkwearparts_and", "", "", "TOP_03,SHO_01"};
    // Builds a new quest for every question, so that no earlier check can influence the answer.
    auto isMet = [&] {
        auto quest = Quest(WorldQuest::Kind::Each, {wanted});
        return !QuestChecks::Evaluate(*quest, {wanted.type, ""}).empty();
    };
    avatar->context()->Metadata.Set(QuveloPropertyFlag::ClothesTop, "@TOP_03");
    EXPECT_FALSE(isMet());
    avatar->context()->Metadata.Set(QuveloPropertyFlag::ClothesShoes, "@SHO_01");
    EXPECT_TRUE(isMet());
}

/// The day has "quest_hello" (three chats), then "quest_jump"; the map's category has "quest_carp".
class QuestTest : public MapTest {
protected:
    // The answers read the members when they are asked for, not now. That is why day and achieved
    // may be filled further down, and why tests can change them later. The listener is added
    // before Begin(), so told holds the first load, too. No category is set here: tests that need
    // achievements call SetAchievements() themselves.
    QuestTest() {
        server.Answer(QWorld::GetQuest, [this](const auto&) {
            // Counted from the moment of the answer, so a new load gives the day another 100
            // seconds.
            day.set_timeexpire(Misc::ServerTime() + 100);
            return day;
        });
        server.Answer(QWorld::GetAchievement, [this](const auto&) { return achieved; });
        day.set_questgroupid("daily");
        for (const char* id : {"quest_hello", "quest_jump"}) day.add_quest()->set_questid(id);
        auto& group = *achieved.add_doing();
        group.set_group("fisher");
        group.add_doing()->set_questid("quest_carp");
        quests.OnRefresh.Add(scene, [this](const std::string& reason, const std::string& detail) {
            told.push_back(reason + " " + detail);
        });
        Begin();
        Come("me");
        world.Run(0.1);
        server.Names();
    }
    static qwcommonpb::Quest Record(const std::string& id, int count, bool reward = false) {
        qwcommonpb::Quest record;
        record.set_questid(id);
        record.set_cnt(count);
        record.set_reward(reward);
        return record;
    }
    // Answers the report that is waiting; the step lets the manager take the answer in.
    void AnswerProgress(const std::string& id, int count) {
        qwpb::ResSetQuest response;
        *response.mutable_quest() = Record(id, count);
        Reply(response);
        world.Step();
    }
    static Lines Ids(const QuestList& list) {
        Lines ids;
        for (const QuestPtr& quest : list) ids.push_back(quest->Id());
        return ids;
    }

    // Stands above the manager, as members are set up in this order and the quests' rules come
    // from the tables.
    MasterData::WithTables tables{{"Quest", "QuestAction", "QuestGroup", "QuestReward",
                                   "AchievementGroup", "BackgroundEvent", "Item"}};
    qwpb::ResGetQuest day;
    qwpb::ResGetAchievement achieved;
    WorldQuestManager& quests = scene.Add<WorldQuestManager>();
    Lines told;
};

// quest_jump stays hidden behind quest_hello, so the jump is not reported and a single SetQuest
// goes out. The record stays at 0 until the answer says 3, which clears the quest and makes
// hasNew() true again.
TEST_F(QuestTest, WhatTheUserDoesIsReportedAndOnlyTheServersAnswerCounts) {
    EXPECT_EQ(Ids(quests.Daily().GetViewDailyQuest()), Lines{"quest_hello"});
    EXPECT_TRUE(quests.hasNew());
    quests.ClearNewQuestFlag();
    EXPECT_FALSE(quests.hasNew());
    CheckQuests("chat");
    CheckQuests("jump");
    world.Step();
    EXPECT_EQ(server.Names(), Lines{"SetQuest"});
    EXPECT_EQ(server.Last(QWorld::SetQuest).category(), "daily");
    EXPECT_EQ(quests.Daily().All()[0]->record.cnt(), 0);
    AnswerProgress("quest_hello", 3);
    EXPECT_TRUE(quests.Daily().All()[0]->IsClear());
    EXPECT_TRUE(quests.hasNew());
    EXPECT_EQ(quests.GetQuestIDs("clear"), Lines{"quest_hello"});
    // What is cleared asks for nothing more.
    CheckQuests("chat");
    world.Step();
    EXPECT_EQ(server.Names(), Lines());
    // A load has no detail, so its line ends with the space.
    EXPECT_EQ(told, (Lines{"dailyload ", "clear quest_hello"}));
}

// The promise in late belongs to a progress report that is still open when the reward is claimed.
// Its answer comes last and has no reward set. Taken as it is, it would offer the reward a second
// time, so reward must stay true and no further notice may follow.
TEST_F(QuestTest, ARewardUnlocksTheNextQuestAndNoLateAnswerTakesItBack) {
    CheckQuests("chat");
    world.Step();
    auto late = server.calls.back().promise;
    qwpb::ResGetReward response;
    *response.mutable_quest() = Record("quest_hello", 3, true);
    response.mutable_cash()->set_cashid("coin");
    response.mutable_cash()->set_cash(70);
    response.mutable_cash()->set_changedcash(50);
    bool isTaken = false;
    quests.RequestReward(quests.Daily().All()[0], [&](const auto&) { isTaken = true; });
    Reply(response);
    world.Step();
    EXPECT_TRUE(isTaken);
    // The total of 70 is what counts, not the change of 50.
    EXPECT_EQ(QuveloUserInfo::Instance().coin, 70);
    // A quest whose reward was taken goes behind the one that is still to do.
    EXPECT_EQ(Ids(quests.Daily().GetViewDailyQuest()), (Lines{"quest_jump", "quest_hello"}));
    qwpb::ResSetQuest progress;
    *progress.mutable_quest() = Record("quest_hello", 3);
    late.Give(engine::RpcReply{{}, Wire::Encode(progress)});
    world.Run(0.1);
    EXPECT_TRUE(quests.Daily().All()[0]->record.reward());
    EXPECT_EQ(told.back(), "reward quest_hello");
}

// After a loss it is open whether the server had counted the report, so the manager loads the day
// and compares. A count that has grown means that it had; an unchanged one means that the report
// must be sent again.
TEST_F(QuestTest, ALostAnswerIsReadFromTheServersLists) {
    // The server has counted it: nothing is told twice.
    CheckQuests("chat");
    world.Step();
    day.mutable_quest(0)->set_cnt(1);
    Lose();
    world.Run(0.1);
    EXPECT_EQ(quests.Daily().All()[0]->record.cnt(), 1);
    EXPECT_EQ(server.Names(), (Lines{"SetQuest", "GetQuest"}));
    // The notice is called clear although the quest has 1 of its 3 chats, so a listener can't take
    // it as proof that a quest is done.
    EXPECT_EQ(told.back(), "clear quest_hello");
    // It hasn't.
    CheckQuests("chat");
    world.Step();
    Lose();
    world.Run(0.1);
    EXPECT_EQ(server.Names(), (Lines{"SetQuest", "GetQuest", "SetQuest"}));

    // A lost claim is settled by the list, too. Without reward set there, the claim has failed;
    // with it, the claim was taken. The coins then go from 20 to 70 although no answer has told a
    // new total.
    QuveloUserInfo::Instance().coin = 20;
    int taken = 0;
    int failed = 0;
    auto claim = [&] {
        quests.RequestReward(
            quests.Daily().All()[0], [&](const auto&) { ++taken; },
            [&](const auto&...) { ++failed; });
        Lose();
        world.Run(0.1);
    };
    claim();
    EXPECT_EQ(std::pair(taken, failed), std::pair(0, 1));
    *day.mutable_quest(0) = Record("quest_hello", 3, true);
    claim();
    EXPECT_EQ(std::pair(taken, failed), std::pair(1, 1));
    EXPECT_EQ(QuveloUserInfo::Instance().coin, 70);
}

// The day ends 100 seconds after its answer. After 90 the changed list must still be unseen; 15
// more go past the end, and the manager loads the new day by itself.
TEST_F(QuestTest, ANewDayIsAskedForWhenTheOldOneHasEnded) {
    EXPECT_NEAR(quests.RemainSec(), 99, 2);
    day.mutable_quest(0)->set_cnt(1);
    world.Run(90);
    EXPECT_EQ(quests.Daily().All()[0]->record.cnt(), 0);
    world.Run(15);
    EXPECT_EQ(quests.Daily().All()[0]->record.cnt(), 1);
}

// A lost load leaves its list marked as not loaded, even the daily one that was there before. The
// test doesn't ask again: the manager has to repeat both requests by itself within twelve seconds.
TEST_F(QuestTest, ListsThatCouldntBeHadComeLater) {
    server.Forget(QWorld::GetQuest);
    server.Forget(QWorld::GetAchievement);
    quests.SetAchievements({.category = "world", .icon = "medal"});
    Lose();
    quests.LoadDaily();
    Lose();
    world.Run(0.1);
    server.Answer(QWorld::GetQuest, [this](const auto&) { return day; });
    server.Answer(QWorld::GetAchievement, [this](const auto&) { return achieved; });
    EXPECT_FALSE(quests.IsDailyLoaded() || quests.IsAchieveLoaded());
    world.Run(12);
    EXPECT_TRUE(quests.IsDailyLoaded() && quests.IsAchieveLoaded());
}

// C++ leaves the conversion of infinity to a whole number undefined. The time left must still come
// out as something usable, here more than the 86400 seconds of a day.
TEST_F(QuestTest, ADayThatNeverEndsIsOnlyLong) {
    server.Answer(QWorld::GetQuest, [this](const auto&) {
        day.set_timeexpire(std::numeric_limits<double>::infinity());
        return day;
    });
    quests.LoadDaily();
    world.Run(0.1);
    EXPECT_GT(quests.RemainSec(), 86400);
}

// The promise in former belongs to the category that was left. Its empty answer arrives after the
// right one and must be dropped, or the list would lose quest_carp.
TEST_F(QuestTest, AchievementsBelongToTheMapThatIsThereNow) {
    server.Forget(QWorld::GetAchievement);
    quests.SetAchievements({.category = "elsewhere"});
    auto former = server.calls.back().promise;
    quests.SetAchievements({.category = "world", .icon = "medal"});
    EXPECT_EQ(server.Names(), (Lines{"GetAchievement", "GetAchievement"}));
    EXPECT_FALSE(quests.IsAchieveLoaded());
    Reply(achieved);
    world.Step();
    former.Give(engine::RpcReply{{}, Wire::Encode(qwpb::ResGetAchievement())});
    world.Run(0.1);
    ASSERT_EQ(Ids(quests.Achieved().Active()), Lines{"quest_carp"});
    // The answer tells of one quest and the total is 3, so the total isn't taken from the answer's
    // list alone.
    EXPECT_EQ(quests.Achieved().GetTotalAchieveQuestCount(), 3);

    qwpb::ResSetQuestCompleted completed;
    *completed.mutable_quest() = Record("quest_carp", 1);
    completed.mutable_quest()->set_completed(true);
    // The callback is empty, which the manager has to bear when the answer comes. The answer alone
    // must move the quest from the active list to the closed one.
    quests.RequestComplete(quests.Achieved().Active()[0], {});
    Reply(completed);
    world.Step();
    EXPECT_EQ(Ids(quests.Achieved().Closed()), Lines{"quest_carp"});
    EXPECT_TRUE(quests.Achieved().HasNew());
    EXPECT_FALSE(quests.Achieved().IsAllGroupsCompleted());
}

TEST_F(QuestTest, TheNextGroupIsThereAsSoonAsTheFormerOneIsCompleted) {
    quests.SetAchievements({.category = "world"});
    world.Run(0.1);
    ASSERT_EQ(Ids(quests.Achieved().Active()), Lines{"quest_carp"});
    quests.RequestComplete(quests.Achieved().Active()[0], {});
    // Changed between the request and its answer, like a server that opens the next group on
    // completion. quest_hello can appear only if the manager loads the achievements again after
    // the answer.
    achieved.clear_doing();
    auto& next = *achieved.add_doing();
    next.set_group("daily");
    next.add_doing()->set_questid("quest_hello");
    qwpb::ResSetQuestCompleted completed;
    *completed.mutable_quest() = Record("quest_carp", 1);
    completed.mutable_quest()->set_completed(true);
    Reply(completed);
    world.Run(0.1);
    EXPECT_EQ(Ids(quests.Achieved().Active()), Lines{"quest_hello"});
}

// Only names go into Make(), so what is asked for comes from the tables. The goto event has no
// parameter and is judged by where the user is: before the walk nothing is reported, and one unit
// from the pool's middle it is park_pool.
TEST_F(QuestTest, TheParksQuestsAskForWhatTheirTextsSay) {
    auto& eye = world.Create("Eye");
    eye.tag = "MainCamera";
    eye.Add<engine::Camera>();
    auto counted = [](const char* id, const char* done) {
        auto quest = WorldQuest::Make(Record(id, 0), "park", "park_more");
        return QuestChecks::Evaluate(*quest, {done, ""});
    };
    EXPECT_EQ(counted("park_photo", "camera"), Lines{""});
    // Something carries the user: the water, not any hop.
    Place("Pool", {0, 0, 9});
    EXPECT_EQ(counted("park_secret", "goto"), Lines());
    Walk("me", {0, 0.6F, 10});
    EXPECT_EQ(counted("park_secret", "goto"), Lines{"park_pool"});
}

// The hidden key belongs to no group that is known here. Taking it off the total regardless would
// turn 0 into -1.
TEST_F(QuestTest, SecretsOfUnknownGroupsAreNotCountedAsMissing) {
    quests.SetAchievements({.category = "elsewhere", .hiddenQuests = {"quest_secret"}});
    Reply(qwpb::ResGetAchievement());
    world.Run(0.1);
    EXPECT_EQ(quests.Achieved().GetTotalAchieveQuestCount(), 0);
}

}  // namespace
}  // namespace QuveloWorld
