/*
 * Checks Text with tables and single examples: lengths, cutting, conversions, sorting, and numbers
 * read and written. The sample texts below look like one character but are made of several code
 * points, which shows whether a method goes by bytes, units or elements.
 */
#include "engine/base/Text.h"

#include <gtest/gtest.h>

#include <limits>

namespace engine {
namespace {

const std::string accented = "e\u0301";           // one element, two units
// Three emoji of two units each and two joiners of one unit each make the eight.
const std::string family = "👨‍👩‍👧";  // one element, eight units
// The hand and its skin colour are two points of two units each.
const std::string waving = "👋🏽";                // one element, four units
// Two regional letters that together make one flag: one element, four units.
const std::string flag = "🇰🇷";

TEST(Text, TellsItsLengthInUnitsAndElements) {
    struct Case {
        std::string text;
        size_t units;
        size_t elements;
    };
    // "\r\n" is ASCII but one element, so it must not take the short way for plain text. The lone
    // byte in "a\xFF" counts as one unit and one element.
    const Case cases[] = {
        {"", 0, 0},     {"ab c", 4, 4}, {"가나", 2, 2}, {accented, 2, 1}, {family, 8, 1},
        {waving, 4, 1}, {flag, 4, 1},   {"\r\n", 2, 1}, {"a\xFF", 2, 2},  {"😀b", 3, 2},
    };
    for (const Case& each : cases) {
        EXPECT_EQ(Text::Units(each.text), each.units) << each.text;
        EXPECT_EQ(Text::Elements(each.text), each.elements) << each.text;
        EXPECT_EQ(Text::SplitElements(each.text).size(), each.elements) << each.text;
        // The real conversion has to come out as long as Units foretells.
        EXPECT_EQ(Text::To16(each.text).size(), each.units) << each.text;
    }
}

TEST(Text, IsNeverCutInsideWhatPeopleSeeAsOneCharacter) {
    // Has 1 + 8 + 2 + 1 = 12 units in four elements. With 8 units the "a" leaves 7, too few for
    // the family; 10 leaves one over, too few for the accented letter; 11 fits both.
    std::string text = "a" + family + accented + "z";
    EXPECT_EQ(Text::First(text, 0), "");
    EXPECT_EQ(Text::First(text, 2), "a" + family);
    EXPECT_EQ(Text::First(text, 9), text);
    EXPECT_EQ(Text::FirstUnits(text, 8), "a");
    EXPECT_EQ(Text::FirstUnits(text, 10), "a" + family);
    EXPECT_EQ(Text::FirstUnits(text, 11), "a" + family + accented);
    EXPECT_EQ(Text::FirstUnits("plain", 3), "pla");
}

TEST(Text, TurnsIntoOtherFormsAndBack) {
    EXPECT_EQ(Text::To16("a" + std::string("\U0001F600")), u"a\xD83D\xDE00");
    EXPECT_EQ(Text::From32(Text::To32(family)), family);
    EXPECT_EQ(Text::Composed(accented), "é");
    EXPECT_EQ(Text::Composed("한"), "한");
    // E4 B8 begins a character of three bytes that "z" breaks off, and becomes one U+FFFD
    // together; C0 can't occur in UTF-8 and becomes another.
    EXPECT_EQ(Text::Mended("a\xE4\xB8z\xC0"), "a\uFFFDz\uFFFD");
    EXPECT_EQ(Text::Upper("straße é"), "STRAßE É");
    EXPECT_EQ(Text::Trim("\u3000 a b\t\n"), "a b");
    EXPECT_EQ(Text::Trim(" \n"), "");
    EXPECT_EQ(Text::Replace("a\nb\n", "\n", "\\n"), "a\\nb\\n");
    EXPECT_EQ(Text::Join(Text::Split("a,,b,", ','), "+"), "a++b+");
    EXPECT_TRUE(Text::Contains("Ein ÄPFEL", "äpfel", LetterCase::Any));
    EXPECT_FALSE(Text::Contains("Ein ÄPFEL", "äpfel", LetterCase::Exact));
}

TEST(Text, IsSortedAsPeopleLookForIt) {
    std::vector<std::string> names = {"Zoe", "älter", "Alt", "alt", "10", "나", "가", "zack"};
    // Accents and case count after the letters themselves: "alt" and "Alt" stand together, and
    // "älter" follows because it is longer, not because of its accent.
    std::ranges::stable_sort(names, Text::Before);
    EXPECT_EQ(Text::Join(names, " "), "10 alt Alt älter zack Zoe 가 나");
}

template <typename T>
void ExpectRead(std::string_view text, std::optional<T> expected) {
    EXPECT_EQ(Text::Read<T>(text), expected) << "\"" << text << "\"";
}

TEST(Text, HoldsNumbers) {
    ExpectRead<int32_t>(" +12\t", 12);
    ExpectRead<int32_t>("-2147483648", std::numeric_limits<int32_t>::min());
    // Whole numbers take no group commas, unlike the fractions below, and no digits outside ASCII.
    for (auto text : {"2147483648", "1.0", "1,000", "", "-", "+-1", "1 2", "0x1", "٣"}) {
        ExpectRead<int32_t>(text, {});
    }
    ExpectRead<int64_t>("-9223372036854775808", std::numeric_limits<int64_t>::min());
    ExpectRead<int64_t>("9223372036854775808", {});
    ExpectRead<uint64_t>("18446744073709551615", std::numeric_limits<uint64_t>::max());
    ExpectRead<uint32_t>("-1", {});
    // Without its comma and sign this is 1234.5e-1, so 123.45, and then the sign comes back.
    ExpectRead<double>("-1,234.5e-1 ", -123.45);
    ExpectRead<double>(".5", 0.5);
    ExpectRead<float>("1E-60", 0);
    // "1e" and "1.2.3" fail because the parser stops before their end, "1.5f" because of a letter
    // that no number has.
    for (auto text : {"1e400", "inf", "nan", "1.2.3", "1e", "1.5f", ",1", "1.0,0", "--1", "e5"}) {
        ExpectRead<double>(text, {});
    }
}

TEST(Text, ShowsNumbersShort) {
    struct Case {
        std::string text;
        std::string_view expected;
    };
    // The sum 0.1 + 0.2 is slightly above 0.3, which 15 digits don't show. 999999999999999.9 has
    // 16 digits and rounds up to the next power of ten, which brings it into the exponent form.
    const Case cases[] = {
        {Text::Of(0.1F), "0.1"},
        {Text::Of(0.333333343F), "0.3333333"},
        {Text::Of(1234567.0F), "1234567"},
        {Text::Of(12345678.0F), "1.234568E+07"},
        {Text::Of(0.0001F), "0.0001"},
        {Text::Of(0.00001F), "1E-05"},
        {Text::Of(-2.5F), "-2.5"},
        {Text::Of(-0.0F), "0"},
        {Text::Of(0.1 + 0.2), "0.3"},
        {Text::Of(123456789012345.0), "123456789012345"},
        {Text::Of(1e15), "1E+15"},
        {Text::Of(999999999999999.9), "1E+15"},
        {Text::Of(1e-300), "1E-300"},
        {Text::Of(std::numeric_limits<double>::quiet_NaN()), "NaN"},
        {Text::Of(-std::numeric_limits<float>::infinity()), "-Infinity"},
        {Text::Of(true), "True"},
        {Text::Of(int64_t(-5)), "-5"},
    };
    for (const Case& each : cases) EXPECT_EQ(each.text, each.expected);
}

}  // namespace
}  // namespace engine
