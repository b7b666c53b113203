#pragma once

#include <concepts>
#include <string>
#include <string_view>

#include "engine/base/Math.h"
#include "engine/base/Text.h"

namespace VezeZurozu::Net {

/// Several values in one text, joined by a separator: "abc|True". Nothing is escaped, so a text that holds
/// the separator can't be read back. Any thread.
class StringParams {
public:
    template <typename First, typename... Rest>
    static std::string Create(char separator, const First& first, const Rest&... rest) {
        std::string text = Write(first);
        (text.append(1, separator).append(Write(rest)), ...);
        return text;
    }

    /// True when there are exactly as many parts and each one reads; from the first one on that doesn't,
    /// the values are the defaults of their types.
    template <typename First, typename... Rest>
    static bool Parse(std::string_view text, char separator, First& first, Rest&... rest) {
        ((first = {}), ..., (rest = {}));
        if constexpr (sizeof...(Rest) == 0) {
            return TryParse(text, first);
        } else {
            auto parts = engine::Text::Split(text, separator);
            if (parts.size() != 1 + sizeof...(Rest)) return false;
            size_t next = 1;
            return TryParse(parts[0], first) && (TryParse(parts[next++], rest) && ...);
        }
    }

    static bool TryParse(std::string_view text, std::string& value) {
        value = text;
        return true;
    }
    static bool TryParse(std::string_view text, bool& value);
    static bool TryParse(std::string_view text, engine::Vector2& value);
    static bool TryParse(std::string_view text, engine::Vector3& value);
    template <typename T>
        requires(std::integral<T> || std::floating_point<T>)
    static bool TryParse(std::string_view text, T& value) {
        auto read = engine::Text::Read<T>(text);
        value = read.value_or(T());
        return read.has_value();
    }

private:
    static std::string Write(std::string_view text) { return std::string(text); }
    static std::string Write(engine::Vector2 value);
    static std::string Write(engine::Vector3 value);
    template <typename T>
        requires(std::integral<T> || std::floating_point<T>)
    static std::string Write(T value) {
        return engine::Text::Of(value);
    }
};

}  // namespace VezeZurozu::Net
