#pragma once

#include <concepts>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/base/Date.h"
#include "engine/base/Enum.h"

namespace engine {

class FormatError : public std::runtime_error {
    using runtime_error::runtime_error;
};

/// Something that `Format` can show.
class FormatValue {
public:
    FormatValue(std::string text) : value_(std::move(text)) {}
    FormatValue(std::string_view text) : value_(std::string(text)) {}
    FormatValue(const char* text) : value_(std::string(text)) {}
    FormatValue(float number) : value_(number) {}
    FormatValue(double number) : value_(number) {}
    FormatValue(Date date) : value_(date) {}
    FormatValue(TimeSpan span) : value_(span) {}
    FormatValue(std::same_as<bool> auto value) : value_(engine::Text::Of(value)) {}
    template <std::integral T>
        requires(!std::same_as<T, bool>)
    FormatValue(T number) : value_(Whole(number)) {}
    template <typename E>
        requires std::is_enum_v<E>
    FormatValue(E value) : value_(EnumName(value)) {}

    /// Numbers: "F2" "N0" "D3" "P0" in either case, or a pattern of 0 # , . and % like "#,0.##K". Dates
    /// and spans: their own patterns. Texts stay as they are. Throws FormatError.
    std::string Text(std::string_view format = {}) const;

private:
    template <std::integral T>
    static auto Whole(T number) {
        if constexpr (std::signed_integral<T>) {
            return int64_t(number);
        } else {
            return uint64_t(number);
        }
    }

    std::variant<std::string, int64_t, uint64_t, float, double, Date, TimeSpan> value_;
};

/// "{0:F2} of {1}", "{0} {0:day|days}" by whether it is 1, "{{" is a brace. Throws FormatError for a missing value and an odd brace.
std::string Format(std::string_view pattern, const std::vector<FormatValue>& values);

template <typename... Values>
    requires(std::convertible_to<const Values&, FormatValue> && ...)
std::string Format(std::string_view pattern, const Values&... values) {
    return Format(pattern, std::vector<FormatValue>{FormatValue(values)...});
}

namespace detail {
/// Takes a quoted part or a character behind a backslash from the start of a pattern.
bool TakeQuoted(std::string_view& pattern, std::string& text);
}  // namespace detail

}  // namespace engine
