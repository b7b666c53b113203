/*
 * Fills places such as {0:F2} in a text with values, and turns a single value into text by a
 * format. Format copies the plain text and hands what stands between braces to PlaceText, which
 * finds the value and asks for its Text. Numbers go on to NumberText, which picks a letter format
 * (Standard) or a pattern of slots (NumberPattern, then Patterned), both working on the digits of
 * a Decimal. What can't be filled ends in a FormatError.
 */
#include "engine/base/Format.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Decimal.h"
#include "engine/base/Text.h"

namespace engine {

namespace {

/// Digits before the point with their groups: takes from the front until `left` remain.
class WholeDigits {
public:
    WholeDigits(std::string digits, bool grouped) : digits_(std::move(digits)), grouped_(grouped) {}

    // Digits once taken don't come again: for a grouped "1234567", Until(6) gives "1," and
    // Until(0) then gives "234,567".
    std::string Until(size_t left) {
        std::string text;
        while (digits_.size() - used_ > left) {
            text += digits_[used_++];
            size_t rest = digits_.size() - used_;
            if (grouped_ && rest > 0 && rest % 3 == 0) text += ',';
        }
        return text;
    }

private:
    std::string digits_;
    bool grouped_;
    size_t used_ = 0;
};

std::string Padded(std::string digits, size_t least) {
    // The larger of the two sizes keeps the difference from going below zero, so longer digits
    // stay whole.
    digits.insert(0, std::max(least, digits.size()) - digits.size(), '0');
    return digits;
}

/// With exactly so many digits behind the point.
std::string Fixed(Decimal number, int places, bool grouped) {
    // Rounding comes before the sign is read: -0.001 with two places has to show as "0.00",
    // without a minus.
    number.Round(places);
    std::string text = number.IsNegative() ? "-" : "";
    text += WholeDigits(Padded(number.Whole(), 1), grouped).Until(0);
    std::string fraction = number.Fraction();
    fraction.resize(size_t(places), '0');
    return places > 0 ? text + "." + fraction : text;
}

/// A pattern like "#,0.##K", taken apart.
struct NumberPattern {
    struct Piece {
        char slot;  // 0 # or . and 0 byte for text
        std::string text;
    };
    std::vector<Piece> pieces;
    size_t wholeSlots = 0;
    size_t fractionSlots = 0;
    // Counts from the first 0 to the point, so a # behind a 0 counts too: "#,0" needs one digit,
    // "0##" three.
    size_t leastWhole = 0;  // so many digits always show
    size_t leastFraction = 0;
    bool grouped = false;
    int percents = 0;

    explicit NumberPattern(std::string_view pattern) {
        bool fraction = false;
        while (!pattern.empty()) {
            std::string text;
            // Quoted parts go first, so a 0, # or % inside them stays text and neither takes a
            // digit nor moves the point.
            if (detail::TakeQuoted(pattern, text)) {
                pieces.push_back({0, text});
                continue;
            }
            char c = pattern[0];
            pattern.remove_prefix(1);
            if (c == '0' || c == '#') {
                AddSlot(c, fraction);
            } else if (c == ',') {
                // Where the comma stands makes no difference; it only turns on groups of three.
                grouped = true;
            } else if (c == '.') {
                // A second point adds no piece, and the slots behind it still count as fraction.
                if (!fraction) pieces.push_back({'.', ""});
                fraction = true;
            } else {
                percents += c == '%';
                pieces.push_back({0, std::string(1, c)});
            }
        }
    }

private:
    void AddSlot(char c, bool fraction) {
        pieces.push_back({c, ""});
        ++(fraction ? fractionSlots : wholeSlots);
        // The last 0 decides: "0.#0" always shows two digits behind the point.
        if (fraction && c == '0') leastFraction = fractionSlots;
        if (!fraction && (c == '0' || leastWhole > 0)) ++leastWhole;
    }
};

std::string Patterned(Decimal number, const NumberPattern& pattern) {
    // The point moves before rounding, so 0.256 as "0%" becomes 25.6 and then "26%".
    number.MovePoint(2 * pattern.percents);
    number.Round(int(pattern.fractionSlots));
    WholeDigits whole(Padded(number.Whole(), pattern.leastWhole), pattern.grouped);
    std::string fraction = number.Fraction();
    fraction.resize(std::max(fraction.size(), pattern.leastFraction), '0');

    // The minus stands before everything, even before text that opens the pattern.
    std::string text = number.IsNegative() ? "-" : "";
    size_t wholeLeft = pattern.wholeSlots;
    size_t fractionUsed = 0;
    bool behindPoint = false;
    for (const auto& [slot, literal] : pattern.pieces) {
        if (slot == 0) {
            text += literal;
        } else if (slot == '.') {
            behindPoint = true;
            // Digits that no slot has taken come out here, so ".00" still shows the 12 of 12.5.
            text += whole.Until(0);
            // With no fraction left the point goes too: 100 as "0.##" is "100".
            if (!fraction.empty()) text += '.';
        } else if (!behindPoint) {
            // The first slot takes all surplus digits: for 123 as "00" it gives "12" and the next
            // one "3". A slot with too few digits left gives nothing.
            text += whole.Until(--wholeLeft);
        } else if (fractionUsed < fraction.size()) {
            text += fraction[fractionUsed++];
        }
    }
    return text;
}

bool IsLetter(char c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; }

/// "F2" and the like: a letter with up to two digits.
std::string Standard(Decimal number, std::string_view format, bool whole) {
    // -1 stands for no digits given; F, N and P then use two places and D at least one digit.
    int places = format.size() > 1 ? Text::Read<int32_t>(format.substr(1)).value_or(-1) : -1;
    int decimals = places < 0 ? 2 : places;
    switch (format[0] | 0x20) {
        case 'f': return Fixed(number, decimals, false);
        case 'n': return Fixed(number, decimals, true);
        case 'p': number.MovePoint(2); return Fixed(number, decimals, true) + " %";
        case 'd':
            // D is only for whole types, whatever the value: a double of 5 falls through to the
            // error.
            if (!whole) break;
            return (number.IsNegative() ? "-" : "") +
                   Padded(number.Whole(), size_t(std::max(places, 1)));
        default: break;
    }
    throw FormatError("\"" + std::string(format) + "\" is no format for this number");
}

// Needs a format that isn't empty, which NumberText checks first. A letter that Standard doesn't
// know, as in "Q", still counts here and is refused there.
bool IsStandard(std::string_view format) {
    return IsLetter(format[0]) && format.size() <= 3 &&
           std::ranges::all_of(format.substr(1), [](char c) { return c >= '0' && c <= '9'; });
}

template <typename Number>
std::string NumberText(Number number, std::string_view format) {
    // Infinity and NaN have no digits to arrange, so they ignore the format.
    if (format.empty() || !std::isfinite(double(number))) return Text::Of(number);
    if (IsStandard(format)) return Standard(Decimal(number), format, std::integral<Number>);
    return Patterned(Decimal(number), NumberPattern(format));
}

/// "0:F2" without its braces.
std::string PlaceText(std::string_view place, const std::vector<FormatValue>& values) {
    // Without a colon this is the whole length, which leaves the format empty.
    size_t colon = std::min(place.find(':'), place.size());
    auto index = Text::Read<uint32_t>(place.substr(0, colon));
    if (!index || *index >= values.size()) {
        throw FormatError("there is no value for {" + std::string(place) + "}");
    }
    std::string_view format = place.substr(std::min(colon + 1, place.size()));
    size_t bar = format.find('|');
    if (bar == format.npos) return values[*index].Text(format);
    // The choice goes by the value's plain text, so only what shows as "1" takes the part before
    // the bar.
    return std::string(values[*index].Text() == "1" ? format.substr(0, bar)
                                                    : format.substr(bar + 1));
}

}  // namespace

std::string FormatValue::Text(std::string_view format) const {
    return std::visit(
        [format]<typename T>(const T& value) -> std::string {
            // Texts ignore the format, and so do bools and enums, which are stored as texts.
            if constexpr (std::same_as<T, std::string>) {
                return value;
            } else if constexpr (std::is_arithmetic_v<T>) {
                return NumberText(value, format);
            } else {
                return format.empty() ? value.Text() : value.Text(format);
            }
        },
        value_);
}

std::string Format(std::string_view pattern, const std::vector<FormatValue>& values) {
    std::string text;
    while (!pattern.empty()) {
        size_t plain = std::min(pattern.find_first_of("{}"), pattern.size());
        text += pattern.substr(0, plain);
        pattern.remove_prefix(plain);
        // Doubled braces are looked for before places: "{{{0}}}" gives a brace, the value and a
        // brace.
        if (pattern.starts_with("{{") || pattern.starts_with("}}")) {
            text += pattern[0];
            pattern.remove_prefix(2);
        } else if (!pattern.empty()) {
            // The first closing brace ends the place, so a format can't contain one, even in
            // quotes.
            size_t end = pattern.find('}');
            if (pattern[0] == '}' || end == pattern.npos) throw FormatError("an odd brace");
            text += PlaceText(pattern.substr(1, end - 1), values);
            pattern.remove_prefix(end + 1);
        }
    }
    return text;
}

bool detail::TakeQuoted(std::string_view& pattern, std::string& text) {
    char c = pattern[0];
    // A backslash at the very end has nothing to protect and is left to the caller as an ordinary
    // character.
    if (c == '\\' && pattern.size() > 1) {
        text += pattern[1];
        pattern.remove_prefix(2);
        return true;
    }
    if (c != '\'' && c != '"') return false;
    // A quote that is never closed runs to the end of the pattern.
    size_t end = std::min(pattern.find(c, 1), pattern.size());
    text += pattern.substr(1, end - 1);
    pattern.remove_prefix(std::min(end + 1, pattern.size()));
    return true;
}

}  // namespace engine
