/*
 * Checks in rendered pixels where the marker stands before and after a touch.
 */
#include "module/host-bridge/DebugTouches.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"

namespace {

TEST(DebugTouches, ASquareHangsBelowTheTouch) {
    engine::TestWorld world;
    world.Create("Marks").Add<DebugTouches>();
    auto isMarked = [&world](int x, int y) {
        engine::Image picture = world.Picture();
        const uint8_t* pixel = &picture.pixels[size_t(y * picture.width + x) * 4];
        return pixel[0] == 255 && pixel[1] == 0;
    };
    world.Step();
    EXPECT_FALSE(isMarked(2, 2));
    world.Touch({100, 200});
    // The 30 wide square covers x 100 to 130 and y 170 to 200, so two points lie inside and two
    // just outside.
    EXPECT_TRUE(isMarked(102, 198));
    EXPECT_TRUE(isMarked(128, 172));
    EXPECT_FALSE(isMarked(98, 198));
    EXPECT_FALSE(isMarked(102, 202));
}

}  // namespace
