/*
 * Pins down where texts are cut and how counts are shortened, mostly at the borders where a budget
 * or a unit changes. Emoji and Korean letters stand for characters of several bytes, which must
 * stay whole and may cost two.
 */
#include "module/QUVELO.Common/text/Strings.h"

#include <gtest/gtest.h>

namespace {

using VezeZurozu::Net::Strings;

TEST(Strings, CutBetweenCharacters) {
    EXPECT_EQ(Strings::SafeUtf8Substring("a😀b", 2), "a😀");
    EXPECT_EQ(Strings::SafeUtf8Substring("a😀b", 1, 2), "😀b");
    EXPECT_EQ(Strings::SafeUtf8Substring("a😀b", 4), "");
    EXPECT_EQ(Strings::TextElementLength("ab😀"), 3);

    struct Case {
        const char* text;
        int budget;
        const char* expected;
    };
    for (auto [text, budget, expected] :
         {Case{"abcdef", 4, "abcd..."}, Case{"가나다", 4, "가나..."}, Case{"abcd", 4, "abcd"},
          Case{"ab😀", 3, "ab..."}, Case{"ab", 0, "..."}, Case{"", 0, ""}}) {
        // "ab😀" has one left after "ab", too little for the emoji. A budget of 0 still gives the
        // dots for "ab", but an empty text has nothing to cut and stays empty.
        EXPECT_EQ(Strings::GetShortenString(text, budget), expected) << text;
    }
    EXPECT_EQ(TextExtension::SubStringByteWithPostfix("abcdef", 4, ".."), "abcd..");
    EXPECT_EQ(TextExtension::SubStringByteWithPostfix("가나다", 5, ".."), "가나..");
    EXPECT_EQ(StringUtils::ToLowerFast(std::string(1500, 'A')), std::string(1024, 'a'));
}

TEST(Strings, CountsAreShortened) {
    struct Case {
        int64_t count;
        const char* number;
        const char* unit;
    };
    for (auto [count, number, unit] :
         {Case{9999, "9999", ""}, Case{10'000, "10.0", "K"}, Case{1'234'567, "1.2", "M"},
          Case{999'999'999, "1000.0", "M"}, Case{-20'000, "-20000", ""}}) {
        // As a float, 999,999,999 becomes 1,000,000,000, hence "1000.0", while the exact integer
        // still chose M. Negative counts reach no row and stay in full.
        auto split = Strings::EvalCountAndUnit(count);
        EXPECT_EQ(split.countString, number);
        EXPECT_EQ(split.unit, unit) << count;
    }
    EXPECT_EQ(NumberExtensions::ToCurrencyString(99'999), "99,999");
    EXPECT_EQ(NumberExtensions::ToCurrencyString(100'000), "100K");
    EXPECT_EQ(NumberExtensions::ToCurrencyString(1'234'567), "1.23M");
    EXPECT_EQ(NumberExtensions::ToCurrencyString(123'456'789), "123.5M");
    EXPECT_EQ(NumberExtensions::ToUnitString(12'345), "12.3K");
    EXPECT_EQ(NumberExtensions::ToUnitString(123'456'789), "123M");
    // The row is chosen before 999.999 is rounded, so the unit stays K.
    EXPECT_EQ(NumberExtensions::ToUnitString(999'999), "1000K");
}

}  // namespace
