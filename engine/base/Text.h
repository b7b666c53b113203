#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class LetterCase : uint8_t { Exact, Any };

/// Work on UTF-8 text, the same in every country. Lengths are told as 16-bit units (what the shell and
/// the services count), as code points, or as elements: what people see as one character, like an
/// emoji with its skin colour. Bytes that aren't UTF-8 count as U+FFFD. Any thread.
class Text {
public:
    static size_t Units(std::string_view text);
    static size_t Elements(std::string_view text);
    /// Views of the text that was given.
    static std::vector<std::string_view> SplitElements(std::string_view text);
    /// The first so many elements.
    static std::string First(std::string_view text, size_t elements);
    /// As many whole elements as fit into so many 16-bit units.
    static std::string FirstUnits(std::string_view text, size_t units);

    static std::u16string To16(std::string_view text);
    /// Code points.
    static std::u32string To32(std::string_view text);
    static std::string From32(std::u32string_view points);

    /// Unicode form C: accents join their letters.
    static std::string Composed(std::string_view text);
    /// With U+FFFD in place of bytes that aren't UTF-8.
    static std::string Mended(std::string_view text);

    static std::string Trim(std::string_view text);
    static std::string Lower(std::string_view text);
    static std::string Upper(std::string_view text);
    static std::string Replace(std::string_view text, std::string_view what, std::string_view with);
    /// Keeps empty parts; "" is one empty part.
    static std::vector<std::string> Split(std::string_view text, char separator);
    static std::string Join(const std::vector<std::string>& parts, std::string_view separator);
    static bool Equal(std::string_view a, std::string_view b, LetterCase letters);
    static bool Contains(std::string_view text, std::string_view part, LetterCase letters);

    /// The order in which people look for names: below 0, 0 or above. Different texts may be equal.
    static int Compare(std::string_view a, std::string_view b);
    /// For `std::ranges::stable_sort(names, Text::Before)`.
    static bool Before(std::string_view a, std::string_view b) { return Compare(a, b) < 0; }

    /// Blanks around and a sign are fine. Whole numbers take neither point nor overflow, others take
    /// group commas and exponents. For int32_t, uint32_t, int64_t, uint64_t, float and double.
    template <typename T>
    static std::optional<T> Read(std::string_view text);

    /// At most 7 digits, "1E-05" below 1e-4 and "1E+07" from there.
    static std::string Of(float number);
    /// At most 15 digits, "1E+15" from there.
    static std::string Of(double number);
    /// "True" or "False".
    static std::string Of(std::same_as<bool> auto value) { return value ? "True" : "False"; }
    template <std::integral T>
        requires(!std::same_as<T, bool>)
    static std::string Of(T number) {
        return std::to_string(number);
    }
};

}  // namespace engine
