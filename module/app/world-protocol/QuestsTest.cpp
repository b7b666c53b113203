/*
 * Runs the quest rules on small hand-made tables and records: the choice of the next step's text,
 * null rules, the order of lists and the rewards of training. The helper makes a record from a
 * count and the collected flag, the two fields that the functions for listed quests read.
 */
#include "module/app/world-protocol/Quests.h"

#include <gtest/gtest.h>

#include "module/app/world-protocol/qw.pb.h"

namespace {

qwcommonpb::Quest Quest(int count, bool collected = false) {
    qwcommonpb::Quest quest;
    quest.set_cnt(count);
    quest.set_reward(collected);
    return quest;
}

}  // namespace

TEST(Quests, DescribeTheStepThatComesNext) {
    QuestRules rules{.descriptionKey = "all", .count = 3, .sequence = true};
    // Listed out of order on purpose: by number they are run 1, jump 2, swim 10. Sorted as text,
    // "10" would come before "2".
    rules.actions = {
        {"jump", "2", "second", ""}, {"swim", "10", "third", ""}, {"run", "1", "first", ""}};
    for (auto [done, key] :
         {std::pair{-1, "first"}, {0, "first"}, {1, "second"}, {2, "third"}, {7, "third"}}) {
        EXPECT_EQ(DescriptionKey(Quest(done), &rules), key) << done;
    }
    // The first step, "run", loses its text, so the quest's own one steps in.
    rules.actions[2].descriptionKey.clear();
    EXPECT_EQ(DescriptionKey(Quest(0), &rules), "all");
    rules.sequence = false;  // the first as listed
    EXPECT_EQ(DescriptionKey(Quest(2), &rules), "second");
    rules.actions.clear();
    EXPECT_EQ(DescriptionKey(Quest(2), &rules), "all");
}

TEST(Quests, UnknownToOurTablesDoNoHarm) {
    EXPECT_FALSE(IsClear(Quest(99), nullptr));
    EXPECT_EQ(DescriptionKey(Quest(1), nullptr), "");
    EXPECT_FALSE(HasType(nullptr, "jump"));
}

TEST(Quests, AreListedByWhatIsToCollect) {
    QuestRules first{.count = 2, .display = 1};
    QuestRules second{.count = 2, .display = 2};
    const qwcommonpb::Quest open = Quest(1);
    const qwcommonpb::Quest cleared = Quest(2);
    const qwcommonpb::Quest collected = Quest(2, true);
    const ListedQuest sorted[] = {{cleared, &first}, {cleared, &second}, {open, &first},
                                  {open, &second},   {open, nullptr},    {collected, &first}};
    // Compares each pair both ways and each entry with itself, where a < b is false: that proves
    // the order strict.
    for (size_t a = 0; a < std::size(sorted); ++a) {
        for (size_t b = 0; b < std::size(sorted); ++b) {
            EXPECT_EQ(ComesBefore(sorted[a], sorted[b]), a < b) << a << ' ' << b;
        }
    }
}

TEST(Quests, OfTheTrainingTellWhatWaits) {
    // "fast" names no number of clears, so one is enough.
    const std::map<std::string, TrainingGoal> table = {{"five", {5}}, {"fast", {}}};
    TrainingGoals goals = [&](const std::string& quest) {
        auto goal = table.find(quest);
        return goal == table.end() ? nullptr : &goal->second;
    };
    qwpb::JumpTrainingQuestInfo info;
    EXPECT_TRUE(HasTotalReward(info));
    EXPECT_TRUE(HasNew(info, goals));
    auto add = [&](const char* id, int count) {
        auto& quest = *info.add_questlist();
        quest.set_questid(id);
        quest.set_cnt(count);
    };
    // One short of five, none of one, and a quest without a goal, which 9 clears can't finish.
    add("five", 4);
    add("fast", 0);
    add("newer than our tables", 9);
    EXPECT_FALSE(HasTotalReward(info));
    EXPECT_FALSE(HasNew(info, goals));
    info.mutable_questlist(0)->set_cnt(5);
    EXPECT_TRUE(HasReward(info, goals));
    EXPECT_TRUE(HasNew(info, goals));
    // Once collected, the quest no longer counts as waiting, though its count is still 5.
    info.add_completequestlist("five");
    EXPECT_FALSE(HasReward(info, goals));
}
