/*
 * Handles UTF-8 text by two walks: one over code points, where malformed bytes come as a negative
 * point, and one over what people see as characters, with a short way for plain ASCII. Counting,
 * cutting, trimming and converting are small visitors on these walks. Numbers are read by
 * trimming, taking the sign away and parsing the rest, and decimal fractions are written from the
 * digits of a Decimal. ICU supplies the character data, the breaks, the normalizing and the
 * sorting.
 */
#include "engine/base/Text.h"

#include <unicode/brkiter.h>
#include <unicode/coll.h>
#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/utext.h>
#include <unicode/utf8.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <memory>

#include "engine/base/Decimal.h"

namespace engine {

namespace {

constexpr char32_t badCharacter = 0xFFFD;

/// Calls `visit(codePoint, bytes)`; a point below 0 stands for bytes that aren't UTF-8.
template <typename Visit>
void EachPoint(std::string_view text, Visit visit) {
    auto length = int32_t(text.size());
    for (int32_t at = 0; at < length;) {
        int32_t start = at;
        UChar32 point = 0;
        // Moves `at` on by at least one byte, also over malformed ones, so the loop ends and the
        // pieces put together are the whole text.
        U8_NEXT(text.data(), at, length, point);
        visit(point, text.substr(size_t(start), size_t(at - start)));
    }
}

void Append(std::string& text, char32_t point) {
    // U8_APPEND_UNSAFE checks nothing, so the point must be valid before it. A negative point from
    // EachPoint arrives here as a huge unsigned number, -1 as 0xFFFFFFFF, and so turns into U+FFFD
    // too.
    if (point > 0x10FFFF || U_IS_SURROGATE(point)) point = badCharacter;
    uint8_t bytes[U8_MAX_LENGTH];
    int32_t length = 0;
    U8_APPEND_UNSAFE(bytes, length, point);
    text.append(reinterpret_cast<char*>(bytes), size_t(length));
}

std::string MapPoints(std::string_view text, UChar32 (*map)(UChar32)) {
    std::string mapped;
    mapped.reserve(text.size());
    EachPoint(text, [&](UChar32 point, std::string_view) { Append(mapped, char32_t(map(point))); });
    return mapped;
}

// Points above 0xFFFF take a surrogate pair in UTF-16. A negative point counts 1, just as the
// U+FFFD that To16 puts in its place.
size_t UnitsOf(UChar32 point) { return point > 0xFFFF ? 2 : 1; }

// "\r\n" is one element of two bytes, so a text with '\r' has to take the long way even if it is
// ASCII.
bool IsPlain(std::string_view text) {
    return std::ranges::all_of(text, [](char c) { return uint8_t(c) < 0x80 && c != '\r'; });
}

/// Calls `visit(element)` until it answers false.
template <typename Visit>
void EachElement(std::string_view text, Visit visit) {
    if (IsPlain(text)) {  // each byte is one, and that is by far the most common
        for (size_t i = 0; i < text.size() && visit(text.substr(i, 1)); ++i) {
        }
        return;
    }
    UErrorCode error = U_ZERO_ERROR;
    // Kept for each thread, because an iterator is costly to make and holds its position and text.
    // For the same reason `visit` must not call EachElement itself: the inner walk would move the
    // iterator of the outer one.
    thread_local std::unique_ptr<icu::BreakIterator> breaks(
        icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), error));
    UText view = UTEXT_INITIALIZER;
    utext_openUTF8(&view, text.data(), int64_t(text.size()), &error);
    breaks->setText(&view, error);
    // Over a UTF-8 UText the iterator tells positions in bytes, so they can cut the text directly.
    int32_t start = breaks->first();
    for (int32_t end; (end = breaks->next()) != icu::BreakIterator::DONE; start = end) {
        if (!visit(text.substr(size_t(start), size_t(end - start)))) break;
    }
    utext_close(&view);
}

std::string_view Trimmed(std::string_view text) {
    // These begin crossed over, so a text of blanks alone leaves start behind end and gives an
    // empty view. Otherwise start stays at the first point that isn't blank and end moves on
    // behind the last one: three bytes of U+3000, a space, "a b" and a tab give 4 and 7. Malformed
    // bytes count as not blank.
    size_t start = text.size();
    size_t end = 0;
    EachPoint(text, [&](UChar32 point, std::string_view bytes) {
        if (point >= 0 && u_isUWhiteSpace(point)) return;
        auto at = size_t(bytes.data() - text.data());
        start = std::min(start, at);
        end = at + bytes.size();
    });
    return start < end ? text.substr(start, end - start) : std::string_view();
}

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

/// What the number reader takes: no group commas, no words like "inf".
std::optional<std::string> PlainFloat(std::string_view text) {
    std::string plain;
    bool wholePart = true;
    for (char c : text) {
        if (c == '.' || c == 'e' || c == 'E') wholePart = false;
        // A comma is dropped after the first character and before a point or exponent:
        // "1,234.5e-1" becomes "1234.5e-1". In ",1" and "1.0,0" it reaches the next check and the
        // text is refused.
        if (c == ',' && wholePart && !plain.empty()) continue;
        if (!IsDigit(c) && !std::string_view(".eE+-").contains(c)) return std::nullopt;
        plain += c;
    }
    return plain;
}

/// Takes one sign away; "+" and "-" alone or doubled are no numbers.
bool TakeSign(std::string_view& text, bool& negative) {
    negative = text.starts_with('-');
    if (negative || text.starts_with('+')) text.remove_prefix(1);
    // What follows the sign must begin a number. This stops "+-1" and "--1", whose second sign the
    // float parser could accept, and also "e5", "inf" and the empty text.
    return !text.empty() && (IsDigit(text[0]) || text[0] == '.');
}

template <typename T>
std::optional<T> ReadWhole(std::string_view digits, bool negative) {
    uint64_t magnitude = 0;
    auto read = std::from_chars(digits.data(), digits.data() + digits.size(), magnitude);
    // The parser stops at the first character it can't use, so "1.0" and "1 2" are refused because
    // something is left over.
    if (read.ec != std::errc() || read.ptr != digits.data() + digits.size()) return std::nullopt;
    uint64_t most = uint64_t(std::numeric_limits<T>::max());
    // The negative side of a signed type reaches one further: for int32_t up to 2147483648, so
    // that the minimum can be read. Unsigned types allow 0 there, which lets "-0" pass and refuses
    // "-1".
    if (negative) most = std::signed_integral<T> ? most + 1 : 0;
    if (magnitude > most) return std::nullopt;
    // Negated as unsigned, where wrapping is defined; the minimum has no positive counterpart in T
    // that could be negated instead.
    return T(negative ? 0 - magnitude : magnitude);
}

template <typename T>
std::optional<T> ReadFloat(std::string_view text, bool negative) {
    std::optional<std::string> plain = PlainFloat(text);
    if (!plain) return std::nullopt;
    T number = 0;
    const char* end = plain->data() + plain->size();
    auto read = std::from_chars(plain->data(), end, number);
    if (read.ptr != end || read.ec == std::errc::invalid_argument) return std::nullopt;
    if (read.ec == std::errc::result_out_of_range) {
        // The parser reports too large and too small alike, so the sign of the exponent decides:
        // "1E-60" as a float becomes 0, while "1e400" is refused.
        bool tooSmall = plain->contains("e-") || plain->contains("E-");
        if (!tooSmall) return std::nullopt;
        number = 0;
    }
    return negative ? -number : number;
}

template <typename Number>
std::string TextOf(Number number, int mostDigits) {
    if (std::isnan(number)) return "NaN";
    if (std::isinf(number)) return number < 0 ? "-Infinity" : "Infinity";
    Decimal decimal(number);
    std::string text = decimal.IsNegative() ? "-" : "";
    // Returns without the sign collected above, so -0.0 is shown as "0".
    if (decimal.IsZero()) return "0";
    int exponent = decimal.Exponent();
    // `mostDigits` rounds nothing here, it sets where the exponent form begins. With 7, 1234567
    // has exponent 6 and stays plain, 12345678 has 7 and doesn't; 0.0001 has -4 and is the
    // smallest power of ten written plainly.
    bool scientific = exponent < -4 || exponent >= mostDigits;
    // Leaves one digit before the point: 12345678 becomes 1.234568, and "E+07" is added below.
    if (scientific) decimal.MovePoint(-exponent);
    std::string whole = decimal.Whole();
    std::string fraction = decimal.Fraction();
    text += whole.empty() ? "0" : whole;
    if (!fraction.empty()) text += "." + fraction;
    if (!scientific) return text;
    std::string digits = std::to_string(std::abs(exponent));
    // The exponent has at least two digits: 5 is written "E-05", 300 stays "E-300".
    return text + (exponent < 0 ? "E-" : "E+") + (digits.size() < 2 ? "0" : "") + digits;
}

}  // namespace

size_t Text::Units(std::string_view text) {
    size_t units = 0;
    EachPoint(text, [&](UChar32 point, std::string_view) { units += UnitsOf(point); });
    return units;
}

size_t Text::Elements(std::string_view text) {
    size_t elements = 0;
    // The comma counts the element and then answers true, so that the walk goes on to the end.
    EachElement(text, [&](std::string_view) { return ++elements, true; });
    return elements;
}

std::vector<std::string_view> Text::SplitElements(std::string_view text) {
    std::vector<std::string_view> elements;
    EachElement(text, [&](std::string_view element) { return elements.push_back(element), true; });
    return elements;
}

std::string Text::First(std::string_view text, size_t elements) {
    size_t end = 0;
    EachElement(text, [&](std::string_view element) {
        // Needed for 0 elements, since the count below would wrap round to a huge number. The last
        // line answers false after the last wanted element, so the rest of a long text isn't
        // walked.
        if (elements == 0) return false;
        end += element.size();
        return --elements > 0;
    });
    return std::string(text.substr(0, end));
}

std::string Text::FirstUnits(std::string_view text, size_t units) {
    size_t end = 0;
    EachElement(text, [&](std::string_view element) {
        size_t needed = Units(element);
        // Ends at the first element that doesn't fit, even if a later one would, so the result is
        // always a beginning of the text.
        if (needed > units) return false;
        units -= needed;
        end += element.size();
        return true;
    });
    return std::string(text.substr(0, end));
}

std::u16string Text::To16(std::string_view text) {
    std::u16string units;
    EachPoint(text, [&](UChar32 point, std::string_view) {
        if (point < 0) point = badCharacter;
        // Written as a surrogate pair, the lead here and the trail below: U+1F600 becomes D83D
        // DE00.
        if (point > 0xFFFF) {
            units += char16_t(U16_LEAD(point));
            point = U16_TRAIL(point);
        }
        units += char16_t(point);
    });
    return units;
}

std::u32string Text::To32(std::string_view text) {
    std::u32string points;
    EachPoint(text, [&](UChar32 point, std::string_view) {
        points += point < 0 ? badCharacter : char32_t(point);
    });
    return points;
}

std::string Text::From32(std::u32string_view points) {
    std::string text;
    for (char32_t point : points) Append(text, point);
    return text;
}

std::string Text::Composed(std::string_view text) {
    // Mended first, so the normalizer gets valid UTF-8 and broken bytes come out as U+FFFD here as
    // well.
    std::string mended = Mended(text);
    UErrorCode error = U_ZERO_ERROR;
    // ICU owns this shared instance; it must not be deleted.
    const icu::Normalizer2* normalizer = icu::Normalizer2::getNFCInstance(error);
    std::string composed;
    icu::StringByteSink<std::string> sink(&composed);
    normalizer->normalizeUTF8(0, mended, sink, nullptr, error);
    return composed;
}

std::string Text::Mended(std::string_view text) {
    std::string mended;
    mended.reserve(text.size());
    EachPoint(text, [&](UChar32 point, std::string_view bytes) {
        point < 0 ? Append(mended, badCharacter) : void(mended += bytes);
    });
    return mended;
}

std::string Text::Trim(std::string_view text) { return std::string(Trimmed(text)); }
std::string Text::Lower(std::string_view text) { return MapPoints(text, u_tolower); }
// Maps point by point, so a letter whose capital form takes several stays as it is: "straße"
// becomes "STRAßE".
std::string Text::Upper(std::string_view text) { return MapPoints(text, u_toupper); }

std::string Text::Replace(std::string_view text, std::string_view what, std::string_view with) {
    std::string replaced;
    size_t done = 0;
    // An empty `what` would be found at the same place forever, so it leaves the text unchanged.
    // The search goes on behind each match and doesn't look into what was put in.
    for (size_t at; !what.empty() && (at = text.find(what, done)) != text.npos;) {
        replaced.append(text.substr(done, at - done)).append(with);
        done = at + what.size();
    }
    return replaced.append(text.substr(done));
}

std::vector<std::string> Text::Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    size_t done = 0;
    for (size_t at; (at = text.find(separator, done)) != text.npos; done = at + 1) {
        parts.emplace_back(text.substr(done, at - done));
    }
    // The rest behind the last separator is a part even when empty, so there is one part more than
    // separators: "a,,b," gives four.
    parts.emplace_back(text.substr(done));
    return parts;
}

std::string Text::Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string joined;
    for (const std::string& part : parts) {
        // Compares addresses, not contents, to find the first part; equal parts later on still get
        // their separator.
        if (&part != parts.data()) joined += separator;
        joined += part;
    }
    return joined;
}

bool Text::Equal(std::string_view a, std::string_view b, LetterCase letters) {
    return a == b || (letters == LetterCase::Any && Upper(a) == Upper(b));
}

bool Text::Contains(std::string_view text, std::string_view part, LetterCase letters) {
    return text.contains(part) || (letters == LetterCase::Any && Upper(text).contains(Upper(part)));
}

int Text::Compare(std::string_view a, std::string_view b) {
    UErrorCode error = U_ZERO_ERROR;
    // Made at the first call and then shared by later ones, for the whole process.
    static const icu::Collator* collator =
        icu::Collator::createInstance(icu::Locale::getRoot(), error);
    return collator->compareUTF8(a, b, error);
}

template <typename T>
std::optional<T> Text::Read(std::string_view text) {
    text = Trimmed(text);
    bool negative = false;
    if (!TakeSign(text, negative)) return std::nullopt;
    if constexpr (std::integral<T>) {
        return ReadWhole<T>(text, negative);
    } else {
        return ReadFloat<T>(text, negative);
    }
}

// The template's body is in this file, so a type that callers elsewhere read must be listed here,
// or linking fails.
template std::optional<int32_t> Text::Read(std::string_view);
template std::optional<uint32_t> Text::Read(std::string_view);
template std::optional<int64_t> Text::Read(std::string_view);
template std::optional<uint64_t> Text::Read(std::string_view);
template std::optional<float> Text::Read(std::string_view);
template std::optional<double> Text::Read(std::string_view);

std::string Text::Of(float number) { return TextOf(number, 7); }
std::string Text::Of(double number) { return TextOf(number, 15); }

}  // namespace engine
