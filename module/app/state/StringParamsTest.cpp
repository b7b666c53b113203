/*
 * Checks the joined texts in both directions: the form in which values are written, how many parts
 * are accepted and what the targets hold after a failure.
 */
#include "module/app/state/StringParams.h"

#include <gtest/gtest.h>

using VezeZurozu::Net::StringParams;

TEST(StringParams, WritesValuesInTheirShortForms) {
    EXPECT_EQ(StringParams::Create('|', "abc", true), "abc|True");
    EXPECT_EQ(StringParams::Create('|', 7), "7");
    EXPECT_EQ(StringParams::Create(':', std::string(), -12, 1e-5F), ":-12:1E-05");
    EXPECT_EQ(StringParams::Create('|', engine::Vector2(1, -2.5F)), "(1.0, -2.5)");
}

TEST(StringParams, ReadsOnlyAsManyPartsAsAreAskedFor) {
    std::string a;
    std::string b;
    std::string c;
    EXPECT_TRUE(StringParams::Parse("a||b", '|', a, b, c));
    EXPECT_EQ(a + "," + b + "," + c, "a,,b");
    // Three parts, three, one and one: the count is wrong each time, so nothing is read and both
    // texts end up empty.
    for (const char* text : {"a||b", "a|b|", "a", ""}) {
        EXPECT_FALSE(StringParams::Parse(text, '|', a, b)) << text;
        EXPECT_EQ(a + b, "") << text;
    }
    // A single target takes the whole text, separators included.
    EXPECT_TRUE(StringParams::Parse("a|b", '|', a));
    EXPECT_EQ(a, "a|b");
}

TEST(StringParams, KeepsWhatWasReadBeforeTheFirstFault) {
    std::string a;
    int b = 5;
    int c = 5;
    EXPECT_FALSE(StringParams::Parse("x|7|y", '|', a, b, c));
    EXPECT_EQ(StringParams::Create(' ', a, b, c), "x 7 0");
    // Reading stops at "x", so the 8 never reaches c, though c is named twice.
    EXPECT_FALSE(StringParams::Parse("7|x|8", '|', b, c, c));
    EXPECT_EQ(StringParams::Create(' ', b, c), "7 0");
}

TEST(StringParams, ReadsBackWhatItWrites) {
    bool flag = false;
    double number = 0;
    // Spaces, capitals and the comma between thousands are accepted.
    EXPECT_TRUE(StringParams::Parse(" TRUE |1,000.5", '|', flag, number));
    EXPECT_TRUE(flag);
    EXPECT_EQ(number, 1000.5);

    engine::Vector3 place;
    EXPECT_TRUE(StringParams::Parse("(0.0, 1.5, -2.0)", '|', place));
    EXPECT_EQ(place, engine::Vector3(0, 1.5F, -2));
    // Two numbers don't fill three places.
    EXPECT_FALSE(StringParams::Parse("(0.0, 1.5)", '|', place));
}
