#include "module/app/world/activity/race/CourseAreas.h"
#include "module/app/world/activity/race/SavePoints.h"
#include "module/app/world/activity/race/Stopwatch.h"
#include "module/app/world/area/travel/TravelAreas.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/testing/Climber.h"
#include "module/app/world/testing/MapTest.h"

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
    size_t Asked(const char* call) {
        auto names = server.Names();
        return size_t(std::ranges::count(names, call));
    }
    bool IsSeen(const char* thing) const { return race->Child(thing)->InScene(); }
    static WorldStopwatchPopup* Clock() {
        return WorldBasePopup::FindActive<WorldStopwatchPopup>();
    }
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
    RunTo("Finish");
    EXPECT_EQ(Asked("EndJumpingGame"), 0U);
    RunTo("Start");
    ASSERT_TRUE(Tap(*race->Child("Start")));
    world.Run(2);
    // A second sign doesn't begin anew.
    Tap(*race->Child("Start"));
    world.Away(81);
    world.Run(0.5);
    ASSERT_TRUE(Clock());
    EXPECT_EQ(Clock()->stopwatchText->text, "01:23");
    RunTo("Finish");
    EXPECT_NEAR(server.Last(QWorld::EndJumpingGame).score(), 83.7, 0.3);
    server.Names();
    Lose();
    EXPECT_EQ(Asked("EndJumpingGame"), 1U);
    world.Run(1);
    EXPECT_FALSE(Clock());
}

TEST_F(RaceTest, WhoGivesUpSendsNoTime) {
    RunTo("Start");
    Tap(*race->Child("Start"));
    world.Run(1);
    Clock()->OnClickEndStopwatch();
    world.Step();
    Answer(false);
    ASSERT_TRUE(Clock());
    Clock()->OnClickEndStopwatch();
    world.Step();
    Answer(true);
    EXPECT_FALSE(Clock());
    RunTo("Finish");
    EXPECT_EQ(Asked("EndJumpingGame"), 0U);
}

TEST_F(RaceTest, TheLastFlagIsWhereOneComesBackTo) {
    EXPECT_FALSE(IsSeen("WayBack"));
    RunTo("SavePoint");
    EXPECT_TRUE(IsSeen("SavePoint/Active"));
    ASSERT_TRUE(IsSeen("WayBack"));
    RunTo("WayBack");
    ASSERT_TRUE(Tap(*race->Child("WayBack")));
    Answer(true);
    auto* me = WorldPlayerRegistry::Local();
    EXPECT_TRUE(me->object);
    RunTo("Finish");
    EXPECT_FALSE(IsSeen("WayBack"));
}

class CourseTest : public WorldTest {};

TEST_F(CourseTest, OneGetsFromBlockToBlockToTheFinish) {
    auto map = engine::Resources::Load<engine::Template>("maps/playground/Race");
    ASSERT_TRUE(map);
    engine::SceneObject& race = engine::Instantiate(*map);
    auto& runner = scene.Add<Climber>();
    for (const char* block : {"First", "Second", "Third", "Landing", "Stool", "Beam", "Turn",
                              "Down", "Last", "Carpet"}) {
        runner.places.push_back(race.Child(block));
    }
    UseContainer<engine::Body, engine::Collider, PlainContainer, CharacterMovementController>();
    Begin();
    PlayerInfo& me = Come("me", runner.places[0]->PointToWorld({0, 1.5F, 0}));
    me.Get<engine::Body>()->frozen = engine::Body::Rotation;
    auto& shape = *me.Get<engine::Collider>();
    shape.kind = engine::Collider::Kind::Capsule;
    shape.center = {0, 0.6F, 0};
    shape.height = 1.2F;
    shape.radius = 0.1F;
    for (int i = 0; i < 60 && runner.next < runner.places.size(); ++i) world.Run(1);
    EXPECT_EQ(runner.next, runner.places.size());
}

}  // namespace
}  // namespace QuveloWorld
