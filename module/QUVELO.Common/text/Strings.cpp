/*
 * Shortens UTF-8 texts and writes numbers compactly for display. Budgeted cuts walk code points
 * with Read and charge each one a cost through Fitting, while the ellipsis functions count text
 * elements, because the label gives its advances per element. Both therefore cut at character
 * borders, but their counts can differ for the same text. The long number forms come from tables
 * of rising bounds, read by FormatByRows.
 */
#include "module/QUVELO.Common/text/Strings.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <span>

#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/ui/Label.h"

namespace {

/// Where the code point at `at` ends, and what it is.
struct CodePoint {
    char32_t value;
    // An offset into the whole text, not a length, so that it serves as the next `at`.
    size_t end;
};

// Needs `at` inside the text and at the start of a code point; the bytes are not validated.
CodePoint Read(std::string_view text, size_t at) {
    auto first = uint8_t(text[at]);
    // The lead byte tells the length. "가" is EA B0 80: EA means three bytes and leaves 0xA, then
    // each following byte adds six bits, giving 0x2B0 and at last 0xAC00.
    size_t length = first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    char32_t value = length == 1 ? first : first & (0x7F >> length);
    // A text that ends inside a character must not be read past its end. The result still lies
    // beyond `at`, so loops over Read come to an end.
    size_t end = std::min(at + length, text.size());
    for (size_t i = at + 1; i < end; ++i) value = value << 6 | (uint8_t(text[i]) & 0x3F);
    return {value, end};
}

/// The longest beginning whose characters cost at most the budget.
template <typename Cost>
std::string_view Fitting(std::string_view text, int budget, Cost cost) {
    size_t at = 0;
    while (at < text.size()) {
        CodePoint next = Read(text, at);
        // The cost is paid before the check, and the first character that is too dear ends the
        // walk, even if a cheaper one follows. With "ab😀", a budget of 3 and a cost of 2 for the
        // emoji, the budget falls to -1 and "ab" remains.
        budget -= cost(next.value);
        if (budget < 0) break;
        at = next.end;
    }
    return text.substr(0, at);
}

/// The first row whose bound the value is below formats it.
struct UnitRow {
    double below;
    double divisor;
    std::string_view format;
};

std::string FormatByRows(double value, std::span<const UnitRow> rows) {
    for (const UnitRow& row : rows) {
        // Rows must stand in rising order, since the first match wins. A negative value meets the
        // first bound and is therefore written undivided.
        if (value < row.below) return engine::Format(row.format, value / row.divisor);
    }
    return {};
}

constexpr double endless = std::numeric_limits<double>::infinity();

// Bounds are compared before rounding, so 999,999 is still in the K row and shows as 1000K.
constexpr UnitRow currencyRows[] = {
    {1e5, 1, "{0:#,0}"},
    {1e6, 1e3, "{0:0.#}K"},
    {1e8, 1e6, "{0:0.##}M"},
    {endless, 1e6, "{0:0.#}M"},
};
// The decimal goes once three digits stand before the point: 12,345 gives 12.3K, but 123,456 gives
// 123K.
constexpr UnitRow countRows[] = {
    {1e3, 1, "{0:#,0}"},    {1e5, 1e3, "{0:0.#}K"},   {1e6, 1e3, "{0:0}K"},
    {1e8, 1e6, "{0:0.#}M"}, {1e9, 1e6, "{0:0}M"},     {1e11, 1e9, "{0:0.#}B"},
    {1e12, 1e9, "{0:0}B"},  {1e14, 1e12, "{0:0.#}T"}, {endless, 1e12, "{0:0}T"},
};

/// The first 1,024 characters, as the 16-bit units that callers count.
std::string_view FastPart(std::string_view text) {
    // Code points above 0xFFFF take two units in UTF-16. One that would need unit 1,025 is left
    // out whole.
    return Fitting(text, 1024, [](char32_t c) { return c > 0xFFFF ? 2 : 1; });
}

float Sum(std::span<const float> advances) {
    return std::accumulate(advances.begin(), advances.end(), 0.0F);
}

/// Of the widest line.
float WidthOf(std::string_view text, std::span<const float> advances) {
    if (!text.contains('\n')) return Sum(advances);
    std::vector<std::string_view> elements = engine::Text::SplitElements(text);
    float widest = 0;
    float line = 0;
    for (size_t i = 0; i < std::min(elements.size(), advances.size()); ++i) {
        // A line feed starts the next line at 0 and its own advance is not counted: advances of 3
        // and 4, a line feed, then 5 give 7.
        line = elements[i].ends_with('\n') ? 0 : line + advances[i];
        widest = std::max(widest, line);
    }
    return widest;
}

/// The elements that fit so that the next one would not, with what they take; all when all do.
struct Beginning {
    size_t count = 0;
    float width = 0;
};
Beginning BeginningOf(std::span<const float> advances, float width) {
    Beginning beginning;
    for (float advance : advances) {
        // Stops at the first element that is too wide. A negative width, as when the ellipsis
        // alone is too wide, gives a count of 0.
        if (beginning.width + advance > width) break;
        beginning.width += advance;
        ++beginning.count;
    }
    return beginning;
}

/// What the reader counts as characters, as the advances do.
std::string First(std::string_view text, size_t count) {
    std::vector<std::string_view> elements = engine::Text::SplitElements(text);
    if (count >= elements.size()) return std::string(text);
    // The elements are views into `text`, so the distance between the pointers is the byte offset
    // of the cut.
    return std::string(text.substr(0, size_t(elements[count].data() - text.data())));
}

}  // namespace

namespace VezeZurozu::Net {

std::string Strings::EllipsisString(const engine::Label& textField, std::string_view text,
                                    std::string_view ellipsisString) {
    std::vector<float> advances = textField.Advances(text);
    float width = textField.Rect().Width();
    if (width >= WidthOf(text, advances)) return std::string(text);
    // With a label 50 wide, elements of 10 and an ellipsis of 12, the room is 38: three elements
    // fit and two are kept.
    float room = width - Sum(textField.Advances(ellipsisString));
    size_t count = BeginningOf(advances, room).count;
    if (count == advances.size()) return std::string(text);
    // One more than has to go, so that the end stands free.
    return First(text, count > 0 ? count - 1 : 0).append(ellipsisString);
}

Strings::Fitted Strings::EllipsisString(const engine::Label& textField, float maxWidth,
                                        std::string_view text, std::string_view ellipsisString) {
    std::vector<float> advances = textField.Advances(text);
    float whole = WidthOf(text, advances);
    if (whole <= maxWidth) return {std::string(text), whole};
    float ellipsis = Sum(textField.Advances(ellipsisString));
    Beginning fits = BeginningOf(advances, maxWidth - ellipsis);
    if (fits.count == advances.size()) return {std::string(text), whole};
    // Keeps all that fit, unlike the overload above: for the same numbers three elements stay, and
    // the size is 12 + 30 = 42.
    return {First(text, fits.count).append(ellipsisString), ellipsis + fits.width};
}

std::string Strings::SafeUtf8Substring(std::string_view value, int startIndex, int count) {
    size_t at = 0;
    size_t start = 0;
    for (int element = 0; at < value.size() && count > 0; ++element) {
        if (element == startIndex) start = at;
        at = Read(value, at).end;
        // Reached only when the last wanted character exists, so a text that is too short gives ""
        // and not its remainder.
        if (element == startIndex + count - 1) return std::string(value.substr(start, at - start));
    }
    return {};
}

int Strings::TextElementLength(std::string_view value) {
    int length = 0;
    for (size_t at = 0; at < value.size(); at = Read(value, at).end) ++length;
    return length;
}

std::string Strings::EscapeLinebreak(std::string_view value) {
    std::string escaped;
    // Going byte by byte is enough, since no byte of a longer UTF-8 character equals a line feed.
    for (char c : value) {
        if (c == '\n') {
            escaped += "\\n";
        } else {
            escaped += c;
        }
    }
    return escaped;
}

std::string Strings::GetShortenString(std::string_view value, int maxLength) {
    constexpr char32_t lastNarrow = 0x52F;
    std::string_view kept =
        Fitting(value, maxLength, [](char32_t c) { return c > lastNarrow ? 2 : 1; });
    // The dots come on top of the budget: "abcdef" cut to 4 becomes "abcd...".
    return std::string(kept) + (kept.size() < value.size() ? "..." : "");
}

Strings::CountAndUnit Strings::EvalCountAndUnit(int64_t count) {
    struct Row {
        int64_t from;
        float step;
        const char* unit;
    };
    // Largest first, because the first row reached wins. Each step is a tenth of its unit, which
    // leaves one decimal after the division by 10.
    constexpr Row rows[] = {
        {1'000'000'000, 1e8F, "B"}, {1'000'000, 1e5F, "M"}, {10'000, 1e2F, "K"}};
    for (const Row& row : rows) {
        if (count >= row.from) {
            // 12,345 / 100 is 123.45, cut to 123 and written as 12.3. Cutting first leaves the
            // format nothing to round up.
            return {engine::Format("{0:F1}", std::floor(float(count) / row.step) / 10), row.unit};
        }
    }
    return {std::to_string(count), ""};
}

}  // namespace VezeZurozu::Net

std::string TextExtension::SubStringByteWithPostfix(std::string_view str, int len,
                                                    std::string_view postfix) {
    // Stricter than GetShortenString: "é" already costs two here. The postfix is not charged to
    // `len`.
    std::string_view kept = Fitting(str, len, [](char32_t c) { return c < 128 ? 1 : 2; });
    return std::string(kept) + std::string(kept.size() < str.size() ? postfix : "");
}

std::string StringUtils::ToLowerFast(std::string_view str) {
    std::string lower(FastPart(str));
    // Bytes of characters beyond ASCII lie outside this range and pass unchanged.
    for (char& c : lower) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
    return lower;
}

std::string StringUtils::ToUpperFast(std::string_view str) {
    std::string upper(FastPart(str));
    for (char& c : upper) c = c >= 'a' && c <= 'z' ? char(c - 32) : c;
    return upper;
}

std::string NumberExtensions::ToCurrencyString(int32_t value) {
    return FormatByRows(value, currencyRows);
}

std::string NumberExtensions::ToUnitString(int64_t value) {
    return FormatByRows(double(value), countRows);
}
