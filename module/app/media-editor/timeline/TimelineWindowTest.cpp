/*
 * Runs windows, snapping, shown times and sound bars against worked numbers. Calls within a test
 * go in order, because a window and a snap keep what the former call left.
 */
#include "module/app/media-editor/timeline/TimelineWindow.h"

#include <gtest/gtest.h>

#include "module/app/media-editor/timeline/Wave.h"

namespace {

using Edge = TimelineWindow::Edge;
constexpr float bar = 32;

TEST(TimelineWindow, BarsStayInTheRangeAndApart) {
    struct {
        const char* what;
        TimelineWindow window;
        Edge edge;
        // A left touch counts less the bar: 132 - 32 is 100. In the narrowest cases 200 - 64 gives
        // 136, and 600 + 64 gives 664.
        float touch, least, left, right;
    } const cases[] = {
        {"left", {}, Edge::Left, 132, bar, 100, 700},
        {"right", {}, Edge::Right, 300, bar, 0, 300},
        {"left, narrowest", {.left = 0, .right = 200}, Edge::Left, 700, 2 * bar, 136, 200},
        {"right, narrowest", {.left = 600}, Edge::Right, 0, 2 * bar, 600, 664},
        {"left, end of the range", {.from = 90, .left = 100}, Edge::Left, 0, bar, 90, 700},
        {"right, end of the range", {.to = 310, .right = 300}, Edge::Right, 700, bar, 0, 310},
        {"beyond the row", {.to = 1400, .right = 300}, Edge::Right, 900, bar, 0, 700},
    };
    // Copied, since Pull changes the window and the table is const.
    for (auto each : cases) {
        SCOPED_TRACE(each.what);
        each.window.Pull(each.edge, each.touch, bar, each.least);
        EXPECT_FLOAT_EQ(each.window.left, each.left);
        EXPECT_FLOAT_EQ(each.window.right, each.right);
    }
}

TEST(TimelineWindow, WhatMovesByItselfTakesItsRangeAlong) {
    // A width of 200 lets it begin at 500 at the latest, so 650 is cut to that.
    TimelineWindow still{.left = 100, .right = 300};
    still.MoveTo(650, bar, false);
    EXPECT_FLOAT_EQ(still.left, 500);
    EXPECT_FLOAT_EQ(still.right, 700);
    EXPECT_FLOAT_EQ(still.from, 0);

    // With a motion only the bar must stay on the row, so left may reach 700 - 32 = 668. Here
    // everything moves by 500, and right is cut from 800 to 700.
    TimelineWindow moving{.from = 100, .to = 1000, .left = 100, .right = 300};
    moving.MoveTo(600, bar, true);
    EXPECT_FLOAT_EQ(moving.left, 600);
    EXPECT_FLOAT_EQ(moving.right, 700);
    EXPECT_FLOAT_EQ(moving.from, 600);
    EXPECT_FLOAT_EQ(moving.to, 1500);
    moving.MoveTo(900, bar, true);
    EXPECT_FLOAT_EQ(moving.left, 668);
}

TEST(TimelineWindow, AnEdgeIsDrawnOnceToWhatItComesNear) {
    TimelineSnap snap;
    std::vector<float> places{100, 352};
    // In steps of seven units, 340 lies in 48, then 351, 352 and 354 in 50, 360 in 51, and 100 and
    // 103 in 14.
    EXPECT_FALSE(snap.Follow(340, places));
    EXPECT_EQ(snap.Follow(351, places), 352);
    EXPECT_FALSE(snap.Follow(354, places));
    EXPECT_FALSE(snap.Follow(360, places));
    EXPECT_EQ(snap.Follow(103, places), 100);
}

TEST(TimelineWindow, TimesShowWholeTenths) {
    EXPECT_EQ(TimelineTime(5.7).Text(), "5.7");
    EXPECT_EQ(TimelineTime(12.34).Text(), "12.3");
    EXPECT_EQ(TimelineTime(-1).Text(), "0.0");
    for (int tenths = 0; tenths < 600; ++tenths) {
        TimelineTime shown(tenths / 10.0);
        EXPECT_EQ(shown.seconds * 10 + shown.tenths, tenths);
    }
}

TEST(Wave, LoudAndQuietPartsAreBarsOfTheFirstChannel) {
    // The second channel would make all of them full.
    std::vector<float> samples(4000, 1.0F);
    // Even indices are the first channel. 0.39995 is half of the loudest level in BarsOf, which
    // doubles the mean, so these bars are full.
    for (size_t i = 0; i < samples.size(); i += 2) samples[i] = i < 2000 ? 0.0F : 0.39995F;
    for (bool isOdd : {false, true}) {
        std::vector<float> heights = Wave::BarsOf(samples, 8, isOdd);
        ASSERT_EQ(heights.size(), 8U);
        for (size_t i = 0; i < 8; ++i) {
            EXPECT_NEAR(heights[i], i < 4 ? Wave::LeastHeight : Wave::MostHeight, 0.01);
        }
    }
    // Without samples no bar is measured, and the heights are filled up to the count.
    EXPECT_EQ(Wave::BarsOf({}, 3, false), std::vector<float>(3, Wave::LeastHeight));
}

}  // namespace
