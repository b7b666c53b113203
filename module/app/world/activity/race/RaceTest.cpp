/*
 * Plays the race course from the sign to the finish and checks the clock, the score sent and the
 * way back. RaceTest places "Race" in a test map and moves a player straight to named children,
 * which suits the rules for starting, leaving out, giving up and save points. RaceRun instead
 * steers a simulated user over the blocks of the "playground" map, to show that the course can be
 * run at all.
 */
#include "module/app/world/activity/race/CourseAreas.h"
#include "module/app/world/activity/race/SavePoints.h"
#include "module/app/world/activity/race/Stopwatch.h"
#include "module/app/world/area/travel/TravelAreas.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/testing/MapTest.h"
#include "module/app/world/testing/Walk.h"

namespace QuveloWorld {
namespace {

class RaceTest : public MapTest {
protected:
    RaceTest() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        scene.Add<Stopwatch>();
        scene.Add<SavePoints>();
        race = Place("Race");
        Begin();
        Come("me", {0, 0, 0});
        world.Run(0.1);
    }
    void RunTo(const char* place) { Walk("me", race->Child(place)->Position()); }
    // The point is in the block's own space, so it follows the block's turn and scale. The player
    // has to end up on top, as the stopwatch notes only ground close under the feet.
    void StandOn(const char* block) { Walk("me", race->Child(block)->PointToWorld({0, 1, 0})); }
    size_t Asked(const char* call) {
        auto names = server.Names();
        return size_t(std::ranges::count(names, call));
    }
    bool IsSeen(const char* thing) const { return race->Child(thing)->InScene(); }
    static WorldStopwatchPopup* Clock() {
        return WorldBasePopup::FindActive<WorldStopwatchPopup>();
    }
    // The question must be open already, so callers let the world go one step first. The half
    // second afterwards gives the answer time to take effect.
    void Answer(bool agrees) {
        auto* question = WorldBasePopup::FindActive<WorldSystemPopup>();
        ASSERT_TRUE(question);
        world.Run(0.5);
        agrees ? question->OnConfirm() : question->OnCancel();
        world.Run(0.5);
    }

    engine::SceneObject* race = nullptr;
};

TEST_F(RaceTest, ARunIsTimedFromTheSignToTheFinish) {
    // Crossing the finish with no clock open sends no score.
    RunTo("Finish");
    EXPECT_EQ(Asked("EndJumpingGame"), 0U);
    RunTo("Start");
    ASSERT_TRUE(Tap(*race->Child("Start")));
    world.Run(2);
    // A second sign doesn't begin anew.
    Tap(*race->Child("Start"));
    // Not so long at once that the room would be lost.
    world.Away(41);
    Come("ann");
    world.Away(40);
    world.Run(0.5);
    ASSERT_TRUE(Clock());
    // 2 + 41 + 40 + 0.5 make about 83.5 seconds. The clock drops the fraction; rounded, it would
    // show 01:24.
    EXPECT_EQ(Clock()->stopwatchText->text, "01:23");
    for (const char* block : {"Landing", "Turn", "Last"}) StandOn(block);
    RunTo("Finish");
    EXPECT_NEAR(server.Last(QWorld::EndJumpingGame).score(), 83.7, 0.3);
    server.Names();
    Lose();
    EXPECT_EQ(Asked("EndJumpingGame"), 1U);
    world.Run(1);
    EXPECT_FALSE(Clock());
}

TEST_F(RaceTest, WhoLeavesOutAPartOfTheCourseRunsOn) {
    // What was done before the start doesn't count.
    for (const char* block : {"Landing", "Turn", "Last"}) StandOn(block);
    RunTo("Start");
    ASSERT_TRUE(Tap(*race->Child("Start")));
    StandOn("Landing");
    // At its foot isn't on it.
    Walk("me", race->Child("Turn")->PointToWorld({0, 0, -0.6F}));
    StandOn("Carpet");
    // HasRun fails here because "Turn" was never stood on, so the finish returns before it sends a
    // score or clears the save point.
    RunTo("Finish");
    EXPECT_EQ(Asked("EndJumpingGame"), 0U);
    ASSERT_TRUE(Clock());
    EXPECT_TRUE(IsSeen("WayBack")) << "the way back to the flag";
    StandOn("Turn");
    StandOn("Last");
    RunTo("Finish");
    EXPECT_EQ(Asked("EndJumpingGame"), 1U);
}

TEST_F(RaceTest, WhoGivesUpSendsNoTime) {
    RunTo("Start");
    Tap(*race->Child("Start"));
    world.Run(1);
    Clock()->OnClickEndStopwatch();
    world.Step();
    // Declining leaves the run as it is; agreeing, further down, closes the clock.
    Answer(false);
    ASSERT_TRUE(Clock());
    Clock()->OnClickEndStopwatch();
    world.Step();
    Answer(true);
    EXPECT_FALSE(Clock());
    // The clock is gone by now, so OnFinish returns before it sends anything.
    RunTo("Finish");
    EXPECT_EQ(Asked("EndJumpingGame"), 0U);
}

TEST_F(RaceTest, ABrokenConnectionEndsNoRunButWatchingDoes) {
    RunTo("Start");
    Tap(*race->Child("Start"));
    world.Run(1);
    // Announces the same player again, as after a reconnect. He still plays, so OnPlayer leaves
    // the clock alone; the change to spectator below makes it close.
    Come("me");
    world.Run(1);
    EXPECT_TRUE(Clock());
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_ChangePlayType);
    event.set_sender("me");
    event.mutable_changeplaytype()->set_accountid("me");
    event.mutable_changeplaytype()->set_playtype(qwcommonpb::RoomPlayType_Enum_Spectator);
    Push(event);
    world.Run(1);
    EXPECT_FALSE(Clock());
}

TEST_F(RaceTest, TheLastFlagIsWhereOneComesBackTo) {
    // Save areas start out inactive, which hides the ways back until one is reached.
    EXPECT_FALSE(IsSeen("WayBack"));
    RunTo("SavePoint");
    EXPECT_TRUE(IsSeen("SavePoint/Active"));
    ASSERT_TRUE(IsSeen("WayBack"));
    RunTo("WayBack");
    ASSERT_TRUE(Tap(*race->Child("WayBack")));
    Answer(true);
    auto* me = WorldPlayerRegistry::Local();
    EXPECT_TRUE(me->object);
    // No clock was started in this test: the finish clears the save point even so, and the way
    // back disappears with it.
    RunTo("Finish");
    EXPECT_FALSE(IsSeen("WayBack"));
}

class RaceRun : public testing::TestWithParam<Manner> {};

// Runs once for each manner of steering, so the course has to be passable for a clumsy user too.
TEST_P(RaceRun, LeadsFromTheSignOverTheBlocksToTheFinish) {
    Walk walk("playground");
    walk.visit.Turn(false);
    walk.thumbs.manner = GetParam();
    const engine::SceneObject& race = *engine::Scenes::Find("Race");
    auto& sign = *race.Child("Start")->Get<WorldObjectArea>();
    Thumbs::User().Teleport(race.PointToWorld({-1, 0.1F, -5}), {});
    walk.world.Run(0.3);
    ASSERT_TRUE(walk.thumbs.Catch(sign));
    auto icon = walk.thumbs.FindIcon(sign);
    ASSERT_TRUE(icon) << walk.thumbs.hindrance;
    walk.thumbs.Tap(*icon);
    // Taken right after the tap, as an independent measure to hold against the score sent at the
    // end; the two may differ by 2 seconds.
    double begun = engine::Time::Now();
    std::vector<engine::SceneObject*> blocks;
    for (const char* block : {"First", "Second", "Third", "Landing", "Stool", "Beam", "Turn",
                              "Down", "Last", "Carpet"}) {
        blocks.push_back(race.Child(block));
    }
    constexpr double longest = 120;
    // Reaching the limit counts as being stuck, and the message then names how far the run came.
    EXPECT_LT(walk.thumbs.Run(blocks, longest), longest) << "stuck at " << walk.thumbs.reached;
    walk.thumbs.Walk({race.Child("Finish")->Position()});
    walk.world.Run(0.2);
    EXPECT_NEAR(walk.server.Last(QWorld::EndJumpingGame).score(), engine::Time::Now() - begun, 2);
}

INSTANTIATE_TEST_SUITE_P(Runs, RaceRun, testing::Values(good, clumsy),
                         [](const auto& run) { return std::string(run.param.name); });

}  // namespace
}  // namespace QuveloWorld
