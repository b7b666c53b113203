/*
 * Checks the scale of contents for pairs of original and present view modes, and the grades and
 * settings that follow from a phone's hardware. Both tests run through tables of cases and put the
 * failing case's values into the message.
 */
#include "module/KIVRA/ACConfig.h"

#include <gtest/gtest.h>

#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/testing/TestWorld.h"
#include "module/KIVRA/ACConst.h"

namespace KIVRA {
namespace {

using enum ACConfig::CameraViewMode;

TEST(ACConfig, ContentsKeepTheMediumsShapeInEachView) {
    engine::TestWorld world;
    engine::Screen::SetSize(1080, 1920);
    world.Step();
    ACConfig& config = ACConfig::Now();
    // Half as wide as the screen and just as high, so the custom cases below come to 1.
    config.ViewRatioCustom = {540, 1920};
    struct Case {
        ACConfig::CameraViewMode original, now;
        float scale;
    };
    // The first two cases swap their modes and agree, as the narrower shape decides either way:
    // 16/9 * 3/4 = 4/3.
    for (const Case& c : {
             Case{Ratio3To4, Ratio1To1, 4.0F / 3},
             Case{Ratio1To1, Ratio3To4, 4.0F / 3},
             Case{Ratio9To16, Ratio1To1, 1},
             Case{Ratio3To4, Full, 1},
             Case{Ratio3To4, Original, 4.0F / 3},
             Case{RatioCustom, Original, 1},
             Case{RatioCustom, Full, 1},
             Case{RatioCustom, Ratio1To1, 1},
         }) {
        config.ViewModeOriginal = c.original;
        config.SetViewMode(c.now);
        EXPECT_NEAR(config.CalculateBasicScale(), c.scale, 1e-5)
            << int(c.original) << " " << int(c.now);
    }
    config.SetViewMode(Ratio16To9);
    EXPECT_EQ(config.ViewShape(), engine::Vector2(16, 9));
}

TEST(ACConst, ThePhonesWeakestPartDecides) {
    struct Case {
        int memory, graphics, processors, megahertz;
        ARSystemGrade grade, recording;
        int frameRate, width;
    };
    using enum ARSystemGrade;
    // Memory of 2548 is just above the limit of 2547 and gives B, one less gives C. In the fourth
    // case graphics of 512 lower only the recording grade. In the last, unknown memory and
    // graphics give B, while 4 * 1024 for the processor gives S.
    for (const Case& c : {
             Case{3072, 2048, 4, 2000, A, A, 30, 720},
             Case{2548, 2048, 4, 2000, B, B, 24, 720},
             Case{2547, 2048, 4, 2000, C, C, 24, 480},
             Case{8192, 512, 8, 2000, S, C, 24, 480},
             // What a phone doesn't tell.
             Case{0, 0, 4, 0, B, B, 24, 720},
         }) {
        // Grades stay as first computed, so each case needs a new world and must set the device
        // before it asks for one.
        engine::TestWorld world;
        auto& device = engine::Device::Now();
        device.memoryMb = c.memory;
        device.graphicsMb = c.graphics;
        device.processors = c.processors;
        device.processorMhz = c.megahertz;
        EXPECT_EQ(ACConst::Grade(), c.grade) << c.memory;
        EXPECT_EQ(ACConst::RecordingGrade(), c.recording) << c.memory;
        EXPECT_EQ(ACConst::APP_TARGET_CAMERA_FPS(), c.frameRate) << c.memory;
        EXPECT_EQ(ACConst::APP_SAVE_RESOLUTION_WIDTH(), c.width) << c.memory;
    }
}

}  // namespace
}  // namespace KIVRA
