/*
 * Two tests drive a RoomServer through Visitors in the practice map. The first follows two members
 * through choosing a course, starting and ending a run and asking for a quest reward; the second
 * lets the same account enter twice. Last is read after Heard has taken the expected number of
 * events.
 */
#include "servers/room/RoomVisitors.h"

namespace {

TEST(JumpPractice, TheOwnerChoosesTheCourseAndNobodyArrivesInNoTime) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    qwcommonpb::RoomOption practice;
    practice.set_mapcode("map/Game_JumpTraining");
    practice.set_maxusercount(5);
    for (Visitor* visitor : {&ann, &bob}) {
        visitor->Enter(Requests::EnterRandom({}, practice));
        EXPECT_EQ(visitor->Heard(6).back(),
                  "JumpPracticeMap " + std::string(visitor == &ann ? "ann" : "bob"));
    }
    ann.Heard(1);
    qwpb::ReqSetJumpPracticeKiosk course;
    course.set_maplevel("red_1");
    EXPECT_FALSE(bob.Call(QWorld::SetJumpPracticeKiosk, course));
    EXPECT_TRUE(ann.Call(QWorld::SetJumpPracticeKiosk, course));
    bob.Heard(1);
    EXPECT_EQ(bob.Last().jumppractice().maplevel(), "red_1");

    EXPECT_TRUE(bob.Call(QWorld::StartJumpPractice, {}));
    // The end is asked for right after the start, so the run has taken next to no time and is
    // refused.
    EXPECT_EQ(bob.Call(QWorld::EndJumpMapPractice, {}).Error().text, "10342");
    qwpb::ReqGetJumpTrainingQuestReward reward;
    reward.set_questid("train_1");
    EXPECT_FALSE(bob.Call(QWorld::GetJumpTrainingQuestReward, reward));
    EXPECT_EQ(bob.Call(QWorld::GetJumpTrainingQuest, {})->quest().questlist_size(), 2);
}

TEST(JumpPractice, WhoComesBackGoesOnWithTheRun) {
    engine::TestWorld world;
    RoomServer server;
    qwcommonpb::RoomOption practice;
    practice.set_mapcode("map/Game_JumpTraining");
    practice.set_maxusercount(5);
    auto enter = [&](Visitor& ann) {
        ann.Enter(Requests::EnterRandom({}, practice));
        EXPECT_EQ(ann.Heard(6).back(), "JumpPracticeMap ann");
    };
    Visitor before(world, server, "ann");
    enter(before);
    EXPECT_TRUE(before.Call(QWorld::StartJumpPractice, {}));
    Visitor after(world, server, "ann");
    enter(after);
    // This visitor has not called StartJumpPractice itself, so the refusal expected is the one
    // that the first test gets just after a start.
    EXPECT_EQ(after.Call(QWorld::EndJumpMapPractice, {}).Error().text, "10342");
}

}  // namespace
