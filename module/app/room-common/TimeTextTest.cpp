/*
 * Holds TimeText to its edges: rounding to milliseconds, over 99 minutes, over a day, and below
 * zero.
 */
#include "module/app/room-common/TimeText.h"

#include <gtest/gtest.h>

using VezeZurozu::Net::TimeText;

TEST(TimeText, IsCutAndNeverRoundedUpAndKnowsNoLengthBelowZero) {
    constexpr auto fine = TimeText::Hundredths::Yes;
    EXPECT_EQ(TimeText::Minutes(307.3199, fine), "05:07.32");
    EXPECT_EQ(TimeText::Minutes(59.999, fine), "00:59.99");
    EXPECT_EQ(TimeText::Minutes(6000), "100:00");
    // 100 minutes are held at 99, while the seconds stay those of the real time.
    EXPECT_EQ(TimeText::Clock(6005.5, fine), "99:05.50");
    EXPECT_EQ(TimeText::Minutes(-3), "00:00");
    EXPECT_EQ(TimeText::Hours(90061), "25:01:01");
    EXPECT_EQ(TimeText::HoursOfDay(86400 + 22500), "06:15");
}
