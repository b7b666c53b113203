#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {
class Label;
}

namespace VezeZurozu::Net {

/// Texts cut by what people count as a character here: one code point.
class Strings {
public:
    /// The first `count` elements; empty when there are fewer.
    static std::string SafeUtf8Substring(std::string_view value, int count) {
        return SafeUtf8Substring(value, 0, count);
    }
    static std::string SafeUtf8Substring(std::string_view value, int startIndex, int count);
    static int TextElementLength(std::string_view value);
    /// On one line: every line feed becomes the two characters "\n".
    static std::string EscapeLinebreak(std::string_view value);
    /// Cut to a budget of which a wide character takes two, with "..." when cut.
    static std::string GetShortenString(std::string_view value, int maxLength);

    /// The text, or as much of it with the ellipsis as fits the label's width.
    static std::string EllipsisString(const engine::Label& textField, std::string_view text,
                                      std::string_view ellipsisString = "...");
    struct Fitted {
        std::string text;
        float size;
    };
    /// The same for a width of one's own, with the width that the result takes.
    static Fitted EllipsisString(const engine::Label& textField, float maxWidth,
                                 std::string_view text, std::string_view ellipsisString = "...");

    struct CountAndUnit {
        std::string countString;
        std::string unit;
    };
    /// 12,345 is 12.3 and K: cut down, never rounded up.
    static CountAndUnit EvalCountAndUnit(int64_t count);
};

}  // namespace VezeZurozu::Net

class TextExtension {
public:
    /// Cut to a width of which everything beyond ASCII takes two, with the postfix when cut.
    static std::string SubStringByteWithPostfix(std::string_view str, int len,
                                                std::string_view postfix);
};

/// Tests and case changes of plain Latin text, for hot paths. Code outside of the module calls it.
class StringUtils {
public:
    /// Of the first 1,024 characters; only A to Z change.
    static std::string ToLowerFast(std::string_view str);
    static std::string ToUpperFast(std::string_view str);
    /// All false for an empty `chars`.
    static bool FastContains(std::string_view str, std::string_view chars) {
        return !chars.empty() && str.find(chars) != str.npos;
    }
    static bool FastEndsWith(std::string_view str, std::string_view chars) {
        return !chars.empty() && str.ends_with(chars);
    }
    static bool FastStartsWith(std::string_view str, std::string_view chars) {
        return !chars.empty() && str.starts_with(chars);
    }
};

class NumberExtensions {
public:
    /// 99,999 in full, then 100K, 1.23M, 123.5M.
    static std::string ToCurrencyString(int32_t value);
    /// 12.3K, 123M, 1.5B, 12T.
    static std::string ToUnitString(int64_t value);
};
