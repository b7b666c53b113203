/*
 * Tests what courses are built from: the clock on server time, the warning colour of the last
 * seconds, the search for tracked objects and the fall. The first three work on bare objects in a
 * test world. The last one walks two players into a pit, with a small feature that notes who fell
 * and counts how often somebody was put back.
 */
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world/activity/CourseFall.h"
#include "module/app/world/activity/Timer.h"
#include "module/app/world/activity/TimerView.h"
#include "module/app/world/area/TrackingObject.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;

TEST(Timer, CountsByTheServersClockAndFadesAway) {
    engine::TestWorld world;
    auto& clock = world.Create("Clock");
    auto& label = clock.Add<engine::Label>();
    auto& fade = clock.Add<engine::Fade>();
    auto& timer = clock.Add<Game::Timer>([&](Game::Timer& added) {
        added.canvas = fade;
        added.textCount = label;
    });
    // Switched off first, to show that a time already past leaves the clock off and one still
    // ahead switches it on.
    clock.SetActive(false);
    double now = Misc::ServerTime();
    timer.CountDown(now - 1);
    EXPECT_FALSE(clock.Active());
    timer.CountDown(now + 65.5);
    // Part of a second is cut off: 65.5 seconds show as 01:05.
    EXPECT_EQ(label.text, "01:05");
    // Another count takes its place.
    timer.CountDown(now + 2.5);
    world.Run(2);
    // Half a second is left, which already reads as zero, but the fade hasn't begun.
    EXPECT_EQ(label.text, "00:00");
    EXPECT_EQ(fade.alpha, 1);
    world.Run(0.75);
    // 2.75 seconds have passed, a quarter of a second beyond the end, and the label is about half
    // gone. Another half second later the clock is off.
    EXPECT_NEAR(fade.alpha, 0.5F, 0.1F);
    world.Run(0.5);
    EXPECT_FALSE(clock.Active());

    timer.CountUp(Misc::ServerTime() - 61);
    // The fade before has left the label invisible, so a new count has to bring it back.
    EXPECT_EQ(fade.alpha, 1);
    world.Run(0.5);
    timer.Stop();
    std::string last = label.text;
    // Counting up began at 61 seconds and ran for half a second. Only the part before the fraction
    // is compared, as the exact fraction depends on the clock.
    EXPECT_TRUE(last.starts_with("01:01.")) << last;
    world.Run(0.3);
    // The stopped time stays readable for a while: unchanged after 0.3 seconds, switched off after
    // 0.6.
    EXPECT_EQ(label.text, last);
    world.Run(0.3);
    EXPECT_FALSE(clock.Active());
}

TEST(TimerView, WarnsOfTheLastSeconds) {
    engine::TestWorld world;
    auto& clock = world.Create("Clock");
    auto& label = clock.Add<engine::Label>();
    auto& view = clock.Add<TimerView>([&](TimerView& added) { added.timeText = label; });
    std::string looks;
    // Values on both sides of each limit: 5 and 0 are marked, 6 and -1 are not. The last one also
    // shows that the colour is put back.
    for (int seconds : {6, 5, 0, -1}) {
        view.SetTimeText(seconds);
        looks += label.text + (label.color == view.warningColor ? "! " : " ");
    }
    EXPECT_EQ(looks, "6 5! 0! -1 ");
}

TEST(TrackingObjects, AreFoundKindAfterKindWhileTheyAreSwitchedOn) {
    engine::TestWorld world;
    for (auto [name, kind] : {std::pair("A", "remote"), {"B", "local"}, {"C", "remote"}}) {
        world.Create(name).Add<QuestTrackingObject>(
            [&](QuestTrackingObject& tracked) { tracked.kind = kind; });
    }
    auto names = [] {
        std::string found;
        for (auto* each : AllOfKinds<QuestTrackingObject>({"local", "remote", "unknown"})) {
            found += each->Object().name;
        }
        return found;
    };
    // The order of the kinds asked for comes first, so B, the local one, stands before A and C.
    // The unknown kind adds nothing.
    EXPECT_EQ(names(), "BAC");
    engine::Scenes::Find("A")->SetActive(false);
    EXPECT_EQ(names(), "BC");
}

/// Puts everybody who falls back to the start.
class Course : public WorldFeature {
public:
    void Init() override {
        Game::WorldGameRespawnedArea::Entered().Add(
            *this, [this](Game::WorldGameRespawnedArea&, PlayerInfo& player) {
                fallen.push_back(player.userId);
                CourseFall::Begin(player.userId, [this](CharacterMovementController& user) {
                    // Counts calls of the function, which only the local user's fall keeps.
                    ++returns;
                    user.Object().SetPosition({0, 0, 0});
                });
            });
    }
    Lines fallen;
    int returns = 0;
};

TEST_F(MapTest, WhoFallsOffTheCourseLiesForASecondAndOnlyTheUserIsPutBack) {
    auto& course = scene.Add<Course>();
    UseContainer<engine::Body, engine::Collider, PlainContainer, CharacterMovementController>();
    Begin();
    Come("me");
    Come("ann");
    auto& pit = world.Create("Pit");
    pit.SetPosition({8, 0, 0});
    pit.Add<engine::Collider>([](engine::Collider& shape) { shape.size = {4, 4, 4}; });
    pit.Add<Game::WorldGameRespawnedArea>();
    Walk("me", {8, 0, 0});
    Walk("ann", {8, 0, 0});
    EXPECT_EQ(course.fallen, (Lines{"me", "ann"}));
    // Once more in the same second.
    Walk("me", {0, 0, 8});
    Walk("me", {8, 0, 0});
    EXPECT_EQ(course.returns, 0);
    world.Run(1);
    EXPECT_EQ(course.returns, 1);
    EXPECT_NEAR(WorldPlayerRegistry::Get("me")->object->Position().x, 0, 0.01F);
    // Ann has fallen too, but her fall holds no function to put her back, so she stays in the pit.
    EXPECT_NEAR(WorldPlayerRegistry::Get("ann")->object->Position().x, 8, 0.01F);
    Walk("me", {8, 0, 0});
    // The first fall is over, so a new one may begin; the time covers its second of lying and the
    // frame after it.
    world.Run(1.2);
    EXPECT_EQ(course.returns, 2);
}

}  // namespace
}  // namespace QuveloWorld
