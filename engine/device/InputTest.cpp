/*
 * Plays touches, keys, gravity and screen changes into a test world and checks what each following
 * frame tells. Input is given between steps and becomes visible with the next `Step`, so the tests
 * gather a short text over several frames and compare it whole.
 */
#include "engine/device/Input.h"

#include <gtest/gtest.h>

#include "engine/device/Motion.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

std::string Phases() {
    std::string phases;
    // The letters stand in the order of `TouchPhase`, whose value is the index.
    for (const Touch& touch : Input::Touches()) phases += "BMSE"[int(touch.phase)];
    return phases + (Input::BackKey() ? "<" : "");
}

// In the first frame both fingers begin, and the rest of finger 0 waits. The second frame joins
// its two moves, 10 + 20 = 30, and ends it. Then only finger 1 is left, lying still.
TEST(Input, ATapWithinOneFrameStillBeginsAndEnds) {
    TestWorld world;
    Input::Press(0, {10, 10});
    Input::Move(0, {20, 10});
    Input::Move(0, {40, 10});
    Input::Release(0);
    Input::Press(1, {5, 5});
    Input::PressBack();
    std::string told;
    for (int i = 0; i < 4; ++i) {
        world.Step();
        told += Phases() + " ";
        if (i == 1) EXPECT_EQ(Input::Touches()[0].moved, Vector2(30, 0));
    }
    EXPECT_EQ(told, "BB< ES S S ");
}

// The second press comes while the key still counts as down, so it is held back for a frame.
// Taking the key doesn't shorten that gap.
TEST(Input, TwoQuickPressesOfTheBackKeyAreTwo) {
    TestWorld world;
    std::string told;
    for (int i = 0; i < 4; ++i) {
        if (i < 2) Input::PressBack();
        world.Step();
        told += Input::TakeBackKey() ? '<' : '-';
    }
    EXPECT_EQ(told, "<-<-");
}

// The first tap begins at once. Of the eight that wait, only the last is kept, and it begins in
// the third frame, after the first has ended in the second. It ends in the fourth and is gone in
// the fifth.
TEST(Input, TapsFasterThanFramesArentToldLate) {
    TestWorld world;
    for (int i = 0; i < 9; ++i) {
        Input::Press(0, {float(i), 0});
        Input::Release(0);
    }
    std::string told;
    for (int i = 0; i < 5; ++i) {
        world.Step();
        for (const Touch& touch : Input::Touches()) {
            if (touch.phase == TouchPhase::Began) told += std::to_string(int(touch.position.x));
        }
    }
    EXPECT_EQ(told, "08");
    EXPECT_TRUE(Input::Touches().empty());
}

TEST(Screen, TurnsWithTheHandWhereThatIsAllowed) {
    TestWorld world;
    Screen::SetSize(700, 1500);
    Screen::SetMargins({0, 30, 0, 90});
    Screen::Turn(Orientation::LandscapeLeft);
    // The new size counts only from the next step.
    EXPECT_EQ(Screen::Width(), 750);
    world.Step();
    // Still upright, as turning hasn't been allowed yet.
    EXPECT_EQ(Screen::Width(), 700);
    Screen::AllowTurning(true, false, true, true);
    world.Step();
    EXPECT_EQ(Screen::Width(), 1500);
    // The margins turn along: 90 is now on the left and 30 on the right, which leaves 1500 - 90 -
    // 30 = 1380.
    EXPECT_EQ(Screen::SafeArea(), (Rect{90, 0, 1380, 700}));
    Screen::SetOrientation(Orientation::Portrait);
    world.Step();
    EXPECT_EQ(Screen::Height(), 1500);
}

TEST(Motion, TellsHowThePhoneIsHeldWhateverTheScreenDoes) {
    TestWorld world;
    Screen::AllowTurning(true, false, true, true);
    struct Case {
        Vector3 gravity;
        Orientation held;
        Orientation screen;
    };
    // The order matters, as each case starts from what the one before left. The second is nearly
    // flat and keeps the orientation; in the fourth the screen may not follow and stays as it was.
    const Case cases[] = {
        {{-1, 0, 0}, Orientation::LandscapeLeft, Orientation::LandscapeLeft},
        {{-0.1F, 0.3F, -0.95F}, Orientation::LandscapeLeft, Orientation::LandscapeLeft},
        {{0.8F, -0.6F, 0}, Orientation::LandscapeRight, Orientation::LandscapeRight},
        {{0, 1, 0}, Orientation::PortraitUpsideDown, Orientation::LandscapeRight},
        {{0, -1, 0}, Orientation::Portrait, Orientation::Portrait},
    };
    for (const Case& each : cases) {
        Motion::Set({.gravity = each.gravity});
        world.Step();
        EXPECT_EQ(Motion::Held(), each.held);
        EXPECT_EQ(Screen::Orientation(), each.screen);
    }
    Motion::Hold(Orientation::LandscapeRight);
    EXPECT_EQ(Motion::Now().gravity, Vector3(1, 0, 0));
}

TEST(Screen, ThePictureMayHaveFewerPixelsThanTheDisplay) {
    TestWorld world;
    Screen::SetSize(1080, 2340);
    Screen::SetMargins({0, 36, 0, 72});
    Screen::SetShorterSide(750);
    world.Step();
    // The scale is 750 / 1080, so 2340 becomes 1625 and the margins 36 and 72 become 25 and 50;
    // 1625 - 75 = 1550.
    EXPECT_EQ(Vector2(Screen::Width(), Screen::Height()), Vector2(750, 1625));
    EXPECT_EQ(Screen::SafeArea(), (Rect{0, 25, 750, 1550}));
    EXPECT_EQ(world.Picture().width, 750);
    Screen::SetOrientation(Orientation::LandscapeLeft);
    world.Step();
    EXPECT_EQ(Vector2(Screen::Width(), Screen::Height()), Vector2(1625, 750));
    // The display keeps its own pixels and only swaps its sides.
    EXPECT_EQ(Screen::Display(), Vector2(2340, 1080));
}

}  // namespace
}  // namespace engine
