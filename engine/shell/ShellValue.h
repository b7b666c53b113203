#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class ShellHandler;
class ShellValue;

/// A missing class or method, or a failure inside the shell.
class ShellError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// An object of the shell that the module may call: a callback that the shell passed, or an instance
/// that the module made. It is released with its last holder. Any thread.
class ShellTarget {
public:
    virtual ~ShellTarget() = default;
    virtual ShellValue Call(const std::string& method, std::span<const ShellValue> values) = 0;
    /// Its class, for records.
    virtual std::string Name() const { return "object"; }
};

enum class ShellKind : uint8_t {
    Null,
    Bool,
    Int,
    Long,
    Float,
    Text,
    Ints,
    Floats,
    Texts,
    Handler,
    Object,
};

/// What crosses the bridge to the shell.
class ShellValue {
public:
    ShellValue();
    ShellValue(std::nullptr_t) : ShellValue() {}
    ShellValue(bool value);
    ShellValue(int32_t value);
    ShellValue(int64_t value);
    ShellValue(float value);
    ShellValue(std::string text);
    ShellValue(std::string_view text) : ShellValue(std::string(text)) {}
    ShellValue(const char* text) : ShellValue(std::string(text)) {}
    ShellValue(std::vector<int32_t> values);
    ShellValue(std::vector<float> values);
    ShellValue(std::vector<std::string> values);
    ShellValue(std::shared_ptr<ShellHandler> handler);
    ShellValue(std::shared_ptr<ShellTarget> object);
    template <typename E>
        requires std::is_enum_v<E>
    ShellValue(E value) : ShellValue(int32_t(value)) {}

    ShellValue(const ShellValue&);
    ShellValue(ShellValue&&) noexcept;
    ShellValue& operator=(ShellValue) noexcept;
    ~ShellValue();

    ShellKind Kind() const;
    bool IsNull() const { return Kind() == ShellKind::Null; }

    /// The value as that type. Numbers fit every kind of number, null fits texts, lists and objects;
    /// anything else that doesn't fit throws ShellError.
    template <typename T>
    T To() const;

    /// As in the host's records: a whole float has a point, texts are quoted.
    std::string Describe() const;

    friend bool operator==(const ShellValue& a, const ShellValue& b);

private:
    struct Content;
    std::unique_ptr<Content> content_;
};

}  // namespace engine
