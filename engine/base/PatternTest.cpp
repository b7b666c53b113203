/*
 * Searches short and huge texts and checks groups, byte positions, letter case and the refusal of
 * bad expressions and endless searches.
 */
#include "engine/base/Pattern.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Pattern, FindsItsGroupsByName) {
    Pattern pattern(R"((?<TYPE>[^\s]+)\s+(?<VALUE>[^;\s\r\n]+)(x)?)");
    auto match = pattern.Find("  가격 😀1; rest");
    ASSERT_TRUE(match);
    EXPECT_EQ(match->Group("TYPE"), "가격");
    EXPECT_EQ(match->Group("VALUE"), "😀1");
    EXPECT_EQ(match->Group(3), "");
    EXPECT_EQ(match->Start(), 2U);
    EXPECT_EQ(match->Text(), "가격 😀1");
    EXPECT_THROW(match->Group("OTHER"), std::invalid_argument);
    // The match takes 6 + 1 + 5 = 12 bytes from byte 2 and ends at 14, the text's length, so
    // nothing is left for TYPE.
    EXPECT_FALSE(pattern.Find("  가격 😀1", match->End()));
}

TEST(Pattern, KnowsLetterCaseAndRefusesWhatIsNone) {
    EXPECT_TRUE(Pattern("/enter", LetterCase::Any).In("quvelo://world/ENTER"));
    EXPECT_FALSE(Pattern("/enter").In("/ENTER"));
    EXPECT_THROW(Pattern("(a"), std::invalid_argument);
}

TEST(Pattern, TakesLongTextsButNotForever) {
    // More than a second's work: what counts is that it gets on.
    std::string comment = "/*" + std::string(6'000'000, '*') + " */";
    EXPECT_TRUE(Pattern(R"(/\*([^*]|\*(?!/))*\*/)").In(comment));
    // Nested repeats can split 60 letters in 2^59 ways, and the b at the end makes each fail.
    EXPECT_THROW(Pattern("(a+)+$").In(std::string(60, 'a') + "b"), PatternTimeout);
}

}  // namespace
}  // namespace engine
