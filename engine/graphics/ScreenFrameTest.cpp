/*
 * Counts in how many of ten frames the screen's picture changed while a figure stands still or
 * moves before one camera; the cases run in order in one world, and the later ones build on the
 * touches and frames before them.
 */
#include "engine/graphics/ScreenFrame.h"

#include <gtest/gtest.h>

#include "engine/device/Screen.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/TestFigure.h"
#include "engine/testing/TestWorld.h"

namespace engine {

TEST(ScreenFrame, FramesWithoutNewsNeedNoPictureAndThoseWithNextToNoneEachSecondOne) {
    TestWorld world;
    Screen::SetSize(200, 300);
    SceneObject& object = SceneObject::Create("Camera");
    object.SetPosition({0, 0.9F, -2.4F});
    object.Add<Camera>();
    TestFigure figure;
    world.SetDraws(true);

    // Moves the figure by `way` along x before each of ten steps, and compares the screen's count
    // of changes before and after each step.
    auto pictures = [&](float way) {
        int drawn = 0;
        for (int frame = 0; frame < 10; ++frame) {
            Vector3 place = figure.Root().LocalPosition();
            figure.Root().SetLocalPosition(place + Vector3(way, 0, 0));
            uint32_t before = gpu::ChangesOf(RenderTarget::Screen().Prepare());
            world.Step();
            drawn += gpu::ChangesOf(RenderTarget::Screen().Prepare()) != before;
        }
        return drawn;
    };
    constexpr float aPixel = 0.005F;
    world.Touch({5, 5});
    pictures(0);
    EXPECT_EQ(pictures(0), 0);
    EXPECT_EQ(pictures(aPixel), 10);
    figure.Model().Own().SetColor("_Color", {1, 0, 0, 1});
    EXPECT_EQ(pictures(0), 1);

    world.Run(10);
    // Ten frames after the touch, small moves bring 5 pictures in 10 frames.
    EXPECT_EQ(pictures(aPixel), 5);
    EXPECT_EQ(pictures(8 * aPixel), 10);
    world.Touch({5, 5});
    EXPECT_EQ(pictures(aPixel), 10);

    // Who looks from elsewhere needs all of them.
    object.SetPosition({0, 0.9F, -2.3F});
    EXPECT_EQ(pictures(0), 2);
}

}  // namespace engine
