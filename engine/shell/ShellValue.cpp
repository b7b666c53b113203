/*
 * Holds null or one value of ten other kinds, and turns it into the C++ type that a caller asks
 * for. Each constructor puts its argument into the variant in `Content`, and `Kind` reads the kind
 * off the variant's index. `To` copies out the exact alternative or converts between numbers, and
 * `Describe` builds on both. So the variant's alternatives, `ShellKind` and `kindNames` must keep
 * the same order, and a new kind has to be added to all three.
 */
#include "engine/shell/ShellValue.h"

#include <cmath>
#include <limits>
#include <variant>

#include "engine/base/Json.h"
#include "engine/shell/Shell.h"

namespace engine {

struct ShellValue::Content {
    std::variant<std::monostate, bool, int32_t, int64_t, float, std::string, std::vector<int32_t>,
                 std::vector<float>, std::vector<std::string>, std::shared_ptr<ShellHandler>,
                 std::shared_ptr<ShellTarget>>
        value;
};

namespace {

constexpr const char* kindNames[] = {"null", "a bool", "an int", "a long",    "a float",  "a text",
                                     "ints", "floats", "texts",  "a handler", "an object"};

// A text without a point, an "e" or an "n" is a bare whole number and gets ".0": "3" becomes
// "3.0", while "0.5" and "1e+20" stay.
std::string DescribeOne(float value) {
    std::string text = Json(value).Write();
    return text.find_first_of(".en") == text.npos ? text + ".0" : text;
}
std::string DescribeOne(int32_t value) { return std::to_string(value); }
std::string DescribeOne(const std::string& value) { return Json(value).Write(); }

/// As the shell's language does it: cut off towards zero, at most the greatest number, NaN as 0.
template <typename T>
T FromFloat(float value) {
    if constexpr (std::is_floating_point_v<T>) {
        return value;
    } else {
        using Limits = std::numeric_limits<T>;
        if (std::isnan(value)) return 0;
        // The greatest int32_t has no float of its own and rounds up to 2147483648, so `>=` also
        // catches that value, which the cast below couldn't take.
        if (value >= float(Limits::max())) return Limits::max();
        if (value <= float(Limits::min())) return Limits::min();
        // Only values within the range arrive here, where the cast is defined: -2.7 becomes -2.
        return T(value);
    }
}

template <typename T>
std::string DescribeList(const std::vector<T>& values) {
    std::string text = "[";
    // A length of 1 means that only the bracket is there, so the first value gets no comma. An
    // empty list gives "[]".
    for (const T& value : values) text += (text.size() > 1 ? "," : "") + DescribeOne(value);
    return text + "]";
}

}  // namespace

// Null has no content: most calls have few values, and most values of records are null.
ShellValue::ShellValue() = default;
ShellValue::ShellValue(bool value) : content_(new Content{value}) {}
ShellValue::ShellValue(int32_t value) : content_(new Content{value}) {}
ShellValue::ShellValue(int64_t value) : content_(new Content{value}) {}
ShellValue::ShellValue(float value) : content_(new Content{value}) {}
ShellValue::ShellValue(std::string text) : content_(new Content{std::move(text)}) {}
ShellValue::ShellValue(std::vector<int32_t> values) : content_(new Content{std::move(values)}) {}
ShellValue::ShellValue(std::vector<float> values) : content_(new Content{std::move(values)}) {}
ShellValue::ShellValue(std::vector<std::string> values)
    : content_(new Content{std::move(values)}) {}
// An empty pointer becomes null, not a handler without a target, so `Describe` may follow the
// pointer unchecked. The same holds for objects below.
ShellValue::ShellValue(std::shared_ptr<ShellHandler> handler)
    : content_(handler ? new Content{std::move(handler)} : nullptr) {}
ShellValue::ShellValue(std::shared_ptr<ShellTarget> object)
    : content_(object ? new Content{std::move(object)} : nullptr) {}

// Texts and lists are copied whole; of a handler or an object both copies share the same one.
ShellValue::ShellValue(const ShellValue& other)
    : content_(other.content_ ? new Content(*other.content_) : nullptr) {}
ShellValue::ShellValue(ShellValue&&) noexcept = default;
// The parameter is already a copy or a moved value, so assigning a value to itself does no harm,
// and a copy that fails does so before this one changes.
ShellValue& ShellValue::operator=(ShellValue other) noexcept {
    content_ = std::move(other.content_);
    return *this;
}
// Defined here because `Content` is complete only in this file, and the unique_ptr needs that to
// delete it.
ShellValue::~ShellValue() = default;

ShellKind ShellValue::Kind() const {
    return content_ ? ShellKind(content_->value.index()) : ShellKind::Null;
}

template <typename T>
T ShellValue::To() const {
    // A bool is arithmetic for C++ but no number here: it neither becomes 1 nor comes from an int.
    constexpr bool isNumber = std::is_arithmetic_v<T> && !std::same_as<T, bool>;
    if constexpr (!std::is_arithmetic_v<T>) {
        // Null gives an empty text, list or pointer. For a bool or a number it goes on to the
        // throw at the end.
        if (IsNull()) return {};
    }
    if (content_) {
        if (const T* exact = std::get_if<T>(&content_->value)) return *exact;
        if constexpr (isNumber) {
            // Whole numbers are cast without the limits that `FromFloat` has: the long 4294967297
            // read as an int gives 1.
            if (auto* whole = std::get_if<int32_t>(&content_->value)) return T(*whole);
            if (auto* longer = std::get_if<int64_t>(&content_->value)) return T(*longer);
            if (auto* real = std::get_if<float>(&content_->value)) return FromFloat<T>(*real);
        }
    }
    throw ShellError(std::string("the shell's value is ") + kindNames[int(Kind())]);
}

// The template's body is in this file only, so these are the types that other files can ask for; a
// new one needs its line here.
template bool ShellValue::To() const;
template int32_t ShellValue::To() const;
template int64_t ShellValue::To() const;
template float ShellValue::To() const;
template std::string ShellValue::To() const;
template std::vector<int32_t> ShellValue::To() const;
template std::vector<float> ShellValue::To() const;
template std::vector<std::string> ShellValue::To() const;
template std::shared_ptr<ShellHandler> ShellValue::To() const;
template std::shared_ptr<ShellTarget> ShellValue::To() const;

std::string ShellValue::Describe() const {
    switch (Kind()) {
        case ShellKind::Null: return "null";
        case ShellKind::Bool: return To<bool>() ? "true" : "false";
        case ShellKind::Int:
        case ShellKind::Long: return std::to_string(To<int64_t>());
        case ShellKind::Float: return DescribeOne(To<float>());
        case ShellKind::Text: return DescribeOne(To<std::string>());
        case ShellKind::Ints: return DescribeList(To<std::vector<int32_t>>());
        case ShellKind::Floats: return DescribeList(To<std::vector<float>>());
        case ShellKind::Texts: return DescribeList(To<std::vector<std::string>>());
        case ShellKind::Handler:
            return "\"<" + To<std::shared_ptr<ShellHandler>>()->Interface() + ">\"";
        case ShellKind::Object: return "\"<" + To<std::shared_ptr<ShellTarget>>()->Name() + ">\"";
    }
    return {};
}

bool operator==(const ShellValue& a, const ShellValue& b) {
    if (!a.content_ || !b.content_) return !a.content_ && !b.content_;
    // Variants compare the kind first, so the int 1 differs from the long 1. Handlers and objects
    // are equal if they are the same one, not if they look alike.
    return a.content_->value == b.content_->value;
}

}  // namespace engine
