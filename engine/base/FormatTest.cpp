/*
 * Checks Format from outside, through whole patterns and the texts they must give. One test walks
 * a table of number formats and adds a few calls with several values; the other goes through
 * patterns that must throw.
 */
#include "engine/base/Format.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

// Halves round away from zero by the decimal digits as written: 2.675 gives 2.68, although the
// nearest double lies slightly below it.
TEST(Format, ShowsNumbersAsTheirPatternSays) {
    struct Case {
        std::string_view pattern;
        FormatValue value;
        std::string_view expected;
    };
    const Case cases[] = {
        {"{0}", 0.1F, "0.1"},
        {"{0}", true, "True"},
        {"{0:F2}", 2.675, "2.68"},
        {"{0:F2}", -2.675F, "-2.68"},
        {"{0:f1}", 0.05, "0.1"},
        {"{0:F0}", 0.5, "1"},
        {"{0:F0}", 1.5, "2"},
        {"{0:F2}", -0.001, "0.00"},
        {"{0:F1}", 99.96, "100.0"},
        {"{0:F3}", 5, "5.000"},
        {"{0:F}", 1e-9, "0.00"},
        {"{0:n0}", 1234567, "1,234,567"},
        {"{0:N1}", -1234.56, "-1,234.6"},
        {"{0:d2}", 7, "07"},
        {"{0:D2}", -123, "-123"},
        {"{0:D3}", 0, "000"},
        {"{0:P0}", 0.5, "50 %"},
        {"{0:#,0}", 99999, "99,999"},
        {"{0:#,0}", -999, "-999"},
        {"{0:#,0}", 0, "0"},
        {"{0:###,###,##0}", 1234567890LL, "1,234,567,890"},
        {"{0:0.#K}", 12.345, "12.3K"},
        {"{0:0.##M}", 1.234567, "1.23M"},
        {"{0:0.##}", 100.0, "100"},
        {"{0:0.#}", 123.45, "123.5"},
        {"{0:00.0}", 3.14159F, "03.1"},
        {"{0:#0.00000}", 0.5, "0.50000"},
        {"{0:00}", 123, "123"},
        {"{0:00000000}", uint64_t(42), "00000042"},
        {"{0:0%}", 0.256, "26%"},
        {"+{0:#,0}P", 1500, "+1,500P"},
        {"{0:#.##}", 0.25, ".25"},
        {"{0:0' #'0}", 12, "1 #2"},
        {"{0:F2}", std::numeric_limits<double>::infinity(), "Infinity"},
        {"{0:#,0}", std::numeric_limits<int64_t>::min(), "-9,223,372,036,854,775,808"},
        {"{{{0}}}", "x", "{x}"},
    };
    for (const Case& each : cases) {
        // The pattern is printed on failure, since all cases share this line.
        EXPECT_EQ(Format(each.pattern, each.value), each.expected) << each.pattern;
    }
    // Places may come in any order and repeat.
    EXPECT_EQ(Format("{1:00}:{0:00} {1}", 5, 12), "12:05 12");
    EXPECT_EQ(Format("nothing"), "nothing");
    // Zero takes the plural, as everything but 1 does.
    EXPECT_EQ(Format("{0} {0:day|days}, {1} {1:day|days}", 1, 0), "1 day, 0 days");
}

// The single value 1.5 makes {1} a missing value and D2 a format for the wrong type.
TEST(Format, RefusesWhatItCannotFill) {
    for (auto pattern :
         {"{1}", "{", "}", "a { b", "{0", "{x}", "{-1}", "{}", "{0:F2", "{0:Q}", "{0:D2}"}) {
        EXPECT_THROW(Format(pattern, 1.5), FormatError) << pattern;
    }
}

}  // namespace
}  // namespace engine
