/*
 * Checks reading, writing and arithmetic of dates and spans against fixed texts. The date tests
 * run in Seoul, 9 hours ahead of UTC, whatever machine they run on; one moves to New York for its
 * summer time. Results are mostly compared as text, which shows the zone too.
 */
#include "engine/base/Date.h"

#include <gtest/gtest.h>

#include "engine/base/Format.h"

namespace engine {
namespace {

constexpr auto full = "yyyy-MM-ddTHH:mm:ss.FFFFFFFK";

class DateTest : public testing::Test {
protected:
    void SetUp() override { Date::SetZone("Asia/Seoul"); }
    // The zone belongs to the whole process, so later tests must get the system's back.
    void TearDown() override { Date::SetZone(""); }
};

TEST_F(DateTest, ReadsIsoTextInAnyZone) {
    struct Case {
        std::string_view text;
        std::string_view expected;  // "" when it can't be read
    };
    // A stated offset comes out as UTC, none as +09:00. The last case would fall before year 1 and
    // stays at its start.
    const Case cases[] = {
        {"2024-02-29", "2024-02-29T00:00:00+09:00"},
        {" 2024-02-29T13:05:09Z", "2024-02-29T13:05:09Z"},
        {"2024-02-29 13:05", "2024-02-29T13:05:00+09:00"},
        {"2024-03-01T01:00:00.1234567891+05:30", "2024-02-29T19:30:00.1234567Z"},
        {"2024-02-29T13:05:09.5-0800", "2024-02-29T21:05:09.5Z"},
        {"2023-02-29", ""},
        {"2024-2-9", ""},
        {"2024-02-29T24:00", ""},
        {"2024-02-29T13:05:09Zx", ""},
        {"2024-02-29T13:05:09.Z", ""},
        {"0000-01-01", ""},
        {"", ""},
        {"0001-01-01T00:00+14:00", "0001-01-01T00:00:00Z"},
    };
    for (const Case& each : cases) {
        auto date = Date::Read(each.text);
        EXPECT_EQ(date ? date->Text(full) : "", each.expected) << each.text;
    }
}

TEST_F(DateTest, FollowsPatterns) {
    auto date = Date::Read("2024.03.10 09:08:07", "yyyy.MM.dd HH:mm:ss");
    ASSERT_TRUE(date);
    EXPECT_EQ(date->Text(), "03/10/2024 09:08:07");
    EXPECT_EQ(date->Text("tt hh:mm"), "AM 09:08");
    // Three hours later it is 12:08; single letters add no zeros, and the quotes keep the letters
    // of "day".
    EXPECT_EQ((*date + TimeSpan::OfSeconds(3 * 3600.0)).Text("h:m tt, yy/M/d 'day'"),
              "12:8 PM, 24/3/10 day");
    EXPECT_EQ(Format("{0:yyyy-MM-dd-HH}", *date), "2024-03-10-09");
    EXPECT_FALSE(Date::Read("2024.3.10", "yyyy.MM.dd"));
    EXPECT_FALSE(Date::Read("2024.03.10 ", "yyyy.MM.dd"));
    EXPECT_THROW(date->Text("d MMMM"), FormatError);
    EXPECT_THROW(Date(2024, 2, 30), std::invalid_argument);
}

TEST_F(DateTest, CountsFromEveryEpoch) {
    EXPECT_EQ(Date::Utc(0).Ticks(), 621355968000000000);
    // A millisecond before 1970 must land in 1969 and come back as -1.
    EXPECT_EQ(Date::Utc(-1).Text(full), "1969-12-31T23:59:59.999Z");
    EXPECT_EQ(Date::Utc(-1).Ms(), -1);
    EXPECT_EQ(Date::Local(1000).Text(), "01/01/1970 09:00:01");
    EXPECT_EQ(Date::Local(1000).Ms(), 1000);
    EXPECT_EQ(Date::Local(1000), Date::Utc(1000));
    // Midnight in Seoul comes nine hours before midnight UTC.
    EXPECT_LT(Date(1970, 1, 1), Date::Utc(0));
    // Milliseconds far outside the calendar end up in its last or first year.
    EXPECT_EQ(Date::Utc(std::numeric_limits<int64_t>::max()).Year(), 9999);
    EXPECT_EQ(Date::Utc(std::numeric_limits<int64_t>::min()).Year(), 1);
    EXPECT_EQ(Date(2024, 3, 10).DayOfWeek(), 0);
    Date::SetZone("America/New_York");  // summer time began on this day
    // The clock jumps from 2:00 to 3:00, so 1:00 and 4:00 have different offsets.
    EXPECT_EQ(Date(2024, 3, 10, 1).Text("K"), "-05:00");
    EXPECT_EQ(Date(2024, 3, 10, 4).Text("K"), "-04:00");
}

TEST(TimeSpan, HasPartsWithItsSign) {
    TimeSpan span = -TimeSpan::OfSeconds(((1 * 24 + 2) * 60 + 3) * 60 + 4.5);
    EXPECT_EQ(span.Days(), -1);
    EXPECT_EQ(span.Hours(), -2);
    EXPECT_EQ(span.Minutes(), -3);
    EXPECT_EQ(span.Seconds(), -4);
    EXPECT_EQ(span.Text(), "-1.02:03:04.5000000");
    // A pattern drops the sign and the day, and cuts the fraction to two digits.
    EXPECT_EQ(span.Text("mm:ss.ff"), "03:04.50");
    EXPECT_EQ(Format("{0:hh\\:mm}", span), "02:03");
    EXPECT_EQ(TimeSpan().Text(), "00:00:00");
}

}  // namespace
}  // namespace engine
