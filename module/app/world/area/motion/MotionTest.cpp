/*
 * Tests what moves by shared clocks, and the effects of things that appear and vanish. The tests
 * set the room's time or a start by the server's clock, let frames pass and compare heights,
 * directions, visibility and the tones heard. A time that is not a number stands for being outside
 * a room. Mover's clip is made so that its height in metres equals the seconds shown, which makes
 * the expected values easy to work out.
 */
#include <cmath>

#include "engine/scene/Waits.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world/area/motion/AutoEffects.h"
#include "module/app/world/area/motion/RoomClock.h"
#include "module/app/world/area/motion/SyncAnimations.h"
#include "module/app/world/testing/MapTest.h"
#include "module/app/world/testing/OwnContent.h"

namespace QuveloWorld {

/// Counts what a clip asks of it.
class Bell : public engine::Component {
public:
    std::string heard;
    // Tones are strung together, so a test checks their order and number at once.
    void Ring(const std::string& tone) { heard += tone; }
};

}  // namespace QuveloWorld
ENGINE_COMPONENT(QuveloWorld::Bell, "QuveloWorld.Bell")
ENGINE_CALLS(QuveloWorld::Bell, Ring)

namespace QuveloWorld {
namespace {

using VezeZurozu::Net::StreamDispatcherBase;

class MotionTest : public MapTest {
protected:
    /// Rises a metre a second for four seconds, with a tone at 0 and one at 3.
    engine::SceneObject& Mover(bool loops) {
        auto clip = engine::Make<engine::Clip>();
        clip->length = 4;
        clip->loops = loops;
        engine::Curve still{{{0, 0, 0, 0}}};
        // From height 0 at second 0 to 4 at second 4 with a slope of 1, so second 1.5 stands at
        // 1.5 metres.
        engine::Curve rise{{{0, 0, 1, 1}, {4, 4, 1, 1}}};
        clip->tracks = {{"", engine::TrackKind::Position, "", {still, rise, still}}};
        clip->events = {{0, "Ring", "a"}, {3, "Ring", "b"}};
        auto& mover = world.Create("Mover");
        mover.Add<engine::ClipPlayer>([&](auto& player) { player.clips = {clip}; });
        bell = &mover.Add<Bell>();
        return mover;
    }
    void SetRoomTime(double seconds) {
        StreamDispatcherBase::SetRoomElapsed(float(seconds));
        // The components read the time in their frame, so one has to pass before anything is
        // checked.
        world.Step();
    }

    Bell* bell = nullptr;
};

TEST_F(MotionTest, AClipStandsWhereTheRoomsTimeSays) {
    auto& mover = Mover(true);
    mover.Add<NetworkSyncAnimation>();
    SetRoomTime(9.5);
    // 9.5 is two runs of 4 seconds and 1.5 of the third.
    EXPECT_NEAR(mover.LocalPosition().y, 1.5, 1e-3);
    SetRoomTime(11.9);
    // 11.9 stands at 3.9 in the same run, past the tone at 3.
    EXPECT_EQ(bell->heard, "ab");
    // The next run. After a month it is as exact.
    SetRoomTime(12.2);
    // 12.2 is 0.2 into the next run. The moment went back from 3.9, so the tones start over with
    // the first.
    EXPECT_EQ(bell->heard, "aba");
    // 2592000 seconds are a whole number of runs, which leaves 2.25. A float of that size still
    // holds quarters exactly.
    SetRoomTime(30 * 86400 + 2.25);
    EXPECT_NEAR(mover.LocalPosition().y, 2.25, 1e-3);
    SetRoomTime(std::nan(""));
    // Without a room time the clip stays where it was.
    EXPECT_NEAR(mover.LocalPosition().y, 2.25, 1e-3);
}

TEST_F(MotionTest, AClipOfACourseBeginsWithTheRound) {
    auto& mover = Mover(false);
    mover.Add<TriggerSyncAnimation>();
    world.Step();
    // With no start told the clip stands at 0, and the tone at 0 is already due.
    EXPECT_EQ(bell->heard, "a");
    double now = VezeZurozu::Net::Misc::ServerTime();
    TriggerSyncAnimation::SetTriggerTime(now + 2);
    world.Run(1);
    // The start is still a second away, so it waits at the beginning without a second "a".
    EXPECT_EQ(mover.LocalPosition().y, 0);
    world.Run(3);
    // 4 seconds have run since the start was told, 2 of them after the start itself.
    EXPECT_NEAR(mover.LocalPosition().y, 2, 0.05);
    world.Run(5);
    // 7 seconds after the start the clip, which does not loop, is held at its end of 4.
    EXPECT_NEAR(mover.LocalPosition().y, 4, 1e-3);
    EXPECT_EQ(bell->heard, "ab");
    TriggerSyncAnimation::SetTriggerTime(VezeZurozu::Net::Misc::ServerTime());
    world.Run(1);
    EXPECT_NEAR(mover.LocalPosition().y, 1, 0.05);
    // A new start sets the time back, so the tones begin again.
    EXPECT_EQ(bell->heard, "aba");
}

TEST_F(MotionTest, StepsComeAndGoForAllAlike) {
    auto& steps = world.Create("Steps");
    auto& step = world.Create("Step");
    steps.Add<NetworkSyncActiveState>([&](auto& state) {
        state.targets = {step};
        state.startDelay = 2;
        state.activeDuration = 3;
        state.inactiveDuration = 1;
    });
    EXPECT_FALSE(step.Active());
    std::string seen;
    for (double elapsed : {1.0, 2.0, 5.0, 5.5, 6.0}) {
        StreamDispatcherBase::SetRoomElapsed(float(elapsed));
        // Longer than the 0.1 seconds between two looks at the clock.
        world.Run(0.15);
        seen += step.Active() ? '+' : '-';
    }
    // Less the delay of 2, the times are -1, 0, 3, 3.5 and 4 in a cycle of 4 seconds. The end of
    // the shown part, 3, still counts as shown, and 4 begins the next cycle.
    EXPECT_EQ(seen, "-++-+");
}

TEST_F(MotionTest, AWheelTurnsByTheRoomAndOutsideByItself) {
    auto& wheel = world.Create("Wheel");
    wheel.Add<ObjectSelfRotator>([](auto& turning) { turning.speed = 90; });
    SetRoomTime(5);
    // 5 seconds at 90 degrees are 450, which is a quarter turn past a full one.
    EXPECT_NEAR(wheel.Forward().x, 1, 1e-3);
    SetRoomTime(std::nan(""));
    world.Run(1);
    // Another quarter turn, by frame time, goes on from where the wheel stood.
    EXPECT_NEAR(wheel.Forward().z, -1, 0.06);
}

TEST_F(MotionTest, WhatVanishesTakesItsFirstEffectAway) {
    UseOwnContent(world);
    Begin();
    auto& step = world.Create("Step");
    step.Add<AutoParticle>([](auto& effects) {
        effects.fxOnEnable = "FX_Spawn_In";
        effects.fxOnDisable = "FX_Spawn_Out";
        effects.offsetDisable = {0, 3, 0};
    });
    auto shows = [](const char* effect) {
        auto* shown = engine::Scenes::Find(effect);
        return shown && shown->InScene();
    };
    ASSERT_TRUE(world.RunUntil([&] { return shows("FX_Spawn_In"); }));
    step.SetActive(false);
    ASSERT_TRUE(world.RunUntil([&] { return shows("FX_Spawn_Out"); }));
    // The first effect is cleared as the second is asked for, not when its own time is up.
    EXPECT_FALSE(shows("FX_Spawn_In"));
    EXPECT_EQ(engine::Scenes::Find("FX_Spawn_Out")->Position().y, 3);
    world.Run(10);
    EXPECT_FALSE(shows("FX_Spawn_Out"));
}

}  // namespace
}  // namespace QuveloWorld
