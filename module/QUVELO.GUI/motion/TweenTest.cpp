/*
 * Checks the easing curves by sample values, then the life of a tween and of a show-and-hide
 * animation in a test world whose time moves on with Run. The tween tests share a fixture that
 * collects values and event names, so that the order of events can be compared as one string. The
 * last test needs real components, since activation, fading and destruction happen on the object.
 */
#include <gtest/gtest.h>

#include "engine/base/Record.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"

class TestTween : public TweenPlayerFloat {
public:
    std::vector<float> values;

protected:
    void OnUpdate(const float& value) override { values.push_back(value); }
};
ENGINE_COMPONENT(TestTween, "TestTween")

namespace {

TEST(Easing, CurvesGoWhereTheyShould) {
    struct Case {
        EaseType type;
        float start, end, at, expected;
    };
    // The arguments are start, end and position. Positions beyond 1 show which curves clamp:
    // easeInQuad goes on to 10 * 1.5 * 1.5 = 22.5, while linear stops at 10. The exponential
    // curves miss their ends by 1/1024, and the back curves leave the range between start and end.
    for (auto [type, start, end, at, expected] : {
             Case{EaseType::easeInQuad, 0, 10, 1.5F, 22.5F},
             {EaseType::easeInOutQuad, 0, 1, 0.75F, 0.875F},
             {EaseType::easeOutCubic, 0, 1, 0.5F, 0.875F},
             {EaseType::easeOutQuint, 0, 1, 0.001F, 0.00499001F},
             {EaseType::linear, 0, 10, 1.5F, 10},
             {EaseType::easeInExpo, 0, 1, 0, 1 / 1024.0F},
             {EaseType::easeOutExpo, 0, 1, 1, 1 - 1 / 1024.0F},
             {EaseType::easeInElastic, 0, 1, 1, 1},
             {EaseType::easeInOutElastic, 0, 1, 0, 0},
             {EaseType::easeOutBounce, 0, 1, 1, 1},
             {EaseType::easeOutBack, 0, 1, 0.5F, 1.0876975F},
             {EaseType::easeInOutBack, 0, 1, 0.25F, -0.09968185F},
             {EaseType::spring, 2, 4, 1, 4},
         }) {
        EXPECT_FLOAT_EQ(EasingFunctions::GetEasingFunction(type)(start, end, at), expected)
            << int(type);
    }
    // There is no curve for punch, so callers have to expect a null function.
    EXPECT_EQ(EasingFunctions::GetEasingFunction(EaseType::punch), nullptr);
    // Angles take the short way round: from 350 to 10 it is 20 degrees up, so halfway is 360,
    // which isn't wrapped to 0. The other way it is 20 down from 10, halfway 0.
    EXPECT_EQ(EasingFunctions::clerp(350, 10, 0.5F), 360);
    EXPECT_EQ(EasingFunctions::clerp(10, 350, 0.5F), 0);
}

class TweenTest : public testing::Test {
protected:
    TweenTest() {
        // Each test starts the tween itself, so no automatic start mixes into the story.
        tween.autoPlay = false;
        tween.valueFrom = 10;
        tween.valueTo = 20;
        auto tell = [this](engine::Event<>& event, const char* name) {
            event.Add(tween, [this, name] { story += name; });
        };
        tell(tween.OnStartEvent, "start ");
        tell(tween.OnCompleteEvent, "end ");
        tell(tween.OnReverseStartEvent, "back ");
        tell(tween.OnReverseCompleteEvent, "home ");
    }
    // Must be declared before the tween, which is created from it during initialisation.
    engine::TestWorld world;
    TestTween& tween = world.Create().Add<TestTween>();
    std::string story;
};

TEST_F(TweenTest, WaitsEasesAndEndsExactly) {
    tween.delay = 0.5F;
    tween.Play(false);
    // The first value is told within Play, before the delay has passed.
    EXPECT_EQ(tween.values, std::vector<float>{10});
    // A second Play in the same direction is refused: the story below has a single start.
    tween.Play(false);
    world.Run(0.45);
    EXPECT_EQ(tween.values, std::vector<float>{10});
    world.Run(0.6);
    // 1.05 have passed, 0.55 of them after the delay; the tolerance leaves room for the frame
    // steps.
    EXPECT_NEAR(tween.values.back(), 15, 0.6);
    world.Run(0.6);
    // Compared exactly, since the end value is written as it is and not as the result of a curve.
    EXPECT_EQ(tween.values.back(), 20);
    EXPECT_EQ(story, "start end ");
    EXPECT_FALSE(tween.isPlaying());
}

TEST_F(TweenTest, TurningBackDropsTheWayThere) {
    tween.Play(false);
    world.Run(0.3);
    tween.Play(true);
    // The way back begins at valueTo and not at the value reached so far, unlike in
    // QuveloUIAnimation.
    EXPECT_EQ(tween.values.back(), 20);
    world.Run(1.2);
    // The interrupted way there never tells its end.
    EXPECT_EQ(story, "start back home ");
    EXPECT_EQ(tween.values.back(), 10);
    tween.Clear(false);
    EXPECT_EQ(tween.values.back(), 20);
    // Clear raises start and end at once, without the world running.
    EXPECT_EQ(story, "start back home start end ");
}

TEST_F(TweenTest, AFailingListenerLocksNothing) {
    tween.OnCompleteEvent.Add(tween, [] { throw std::runtime_error("oops"); });
    world.Expect("oops");
    tween.duration = 0.1F;
    int told = 0;
    // A second tween that outlasts the failing one, to see whether the shared routine goes on
    // after the exception.
    QuveloTween::Tween([&told](float) { ++told; }, 0.2F);
    tween.Play(false);
    world.Run(0.15);
    EXPECT_FALSE(tween.isPlaying());
    // At 0.15 the first tween has ended and thrown, while the second has 0.05 left.
    int before = told;
    world.Run(0.1);
    EXPECT_GT(told, before);
}

TEST(UIAnimation, ShowsOnceUntilItWasHidden) {
    engine::TestWorld world;
    engine::SceneObject& object = world.Create("Card");
    auto& fade = object.Add<engine::Fade>();
    auto& animation = object.Add<QuveloDissolveAndScaleAnimation>();
    animation.activeWhenShowHide = true;
    animation.destroyWhenHide = true;
    int shown = 0;
    animation.OnCompleteEvent.Add(animation, [&shown] { ++shown; });
    // Starts inactive, so that the show has to activate it.
    object.SetActive(false);
    animation.Show();
    EXPECT_TRUE(object.Active());
    // The hidden look is there before any frame has run, so the object can't flash up fully shown.
    EXPECT_EQ(fade.alpha, 0);
    EXPECT_EQ(object.LocalScale().x, 0.95F);
    // Longer than the default duration of 0.25, so the show is over.
    world.Run(0.4);
    EXPECT_EQ(fade.alpha, 1);
    animation.Show();
    world.Run(0.4);
    // The second show was refused and raised no further event.
    EXPECT_EQ(shown, 1);
    // Turns false with the destruction of the object; the references above must not be used after
    // the hide.
    engine::Ref gone(object);
    animation.Hide();
    world.Run(0.4);
    EXPECT_FALSE(gone);
}

}  // namespace
