#pragma once

#include <cmath>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"

namespace engine {

class ScriptClass;
class ScriptValue;

/// An object of ours, as scripts hold it: they see what its type lists.
struct ScriptObject {
    const ScriptClass* type = nullptr;
    Ref<Tracked> object;
};

/// A function that a script gave us. It does nothing once its environment has ended, and what it throws
/// stands in the log. Called while its script runs, it is called right after that.
class ScriptFunction {
public:
    struct Place;

    ScriptFunction() = default;
    explicit ScriptFunction(std::shared_ptr<const Place> place) : place_(std::move(place)) {}

    void operator()() const;
    void operator()(const std::vector<ScriptValue>& arguments) const;

private:
    friend class ScriptEnvironment;
    std::shared_ptr<const Place> place_;
};

namespace detail {
template <typename T>
constexpr bool isScriptList = false;
template <typename T>
constexpr bool isScriptList<std::vector<T>> = true;
}  // namespace detail

/// What passes between us and a script. Empty is undefined or null.
class ScriptValue {
public:
    using List = std::vector<ScriptValue>;
    using Content = std::variant<std::monostate, bool, double, std::string, Vector2, Vector3,
                                 Vector4, Quaternion, ScriptObject, ScriptFunction, List>;

    ScriptValue() = default;
    ScriptValue(bool value) : content_(value) {}
    template <typename T>
        requires(std::is_arithmetic_v<T> && !std::same_as<T, bool>)
    ScriptValue(T value) : content_(static_cast<double>(value)) {}
    ScriptValue(std::string value) : content_(std::move(value)) {}
    ScriptValue(std::string_view value) : content_(std::string(value)) {}
    ScriptValue(const char* value) : content_(std::string(value)) {}
    ScriptValue(Vector2 value) : content_(value) {}
    ScriptValue(Vector3 value) : content_(value) {}
    ScriptValue(Vector4 value) : content_(value) {}
    ScriptValue(Quaternion value) : content_(value) {}
    ScriptValue(ScriptObject value) : content_(value) {}
    ScriptValue(ScriptFunction value) : content_(std::move(value)) {}
    ScriptValue(List values) : content_(std::move(values)) {}
    template <typename T>
        requires(!std::same_as<T, ScriptValue>)
    ScriptValue(const std::vector<T>& values) : content_(List(values.begin(), values.end())) {}

    bool Empty() const { return content_.index() == 0; }
    const Content& Get() const { return content_; }

    /// Throws when it is of another kind. Whole numbers are cut, and end at what their type can hold.
    template <typename T>
    T As() const {
        if constexpr (std::same_as<T, ScriptValue>) {
            return *this;
        } else if constexpr (std::is_arithmetic_v<T> && !std::same_as<T, bool>) {
            return Cut<T>(Checked<double>());
        } else if constexpr (detail::isScriptList<T> && !std::same_as<T, List>) {
            T values;
            for (const ScriptValue& value : Checked<List>()) {
                values.push_back(value.As<typename T::value_type>());
            }
            return values;
        } else {
            return Checked<T>();
        }
    }

private:
    template <typename T>
    static T Cut(double number) {
        if constexpr (std::is_integral_v<T>) {
            if (std::isnan(number)) return 0;
            if (number <= static_cast<double>(std::numeric_limits<T>::min()))
                return std::numeric_limits<T>::min();
            if (number >= static_cast<double>(std::numeric_limits<T>::max()))
                return std::numeric_limits<T>::max();
        }
        return static_cast<T>(number);
    }
    template <typename T>
    const T& Checked() const {
        if (const T* value = std::get_if<T>(&content_)) return *value;
        ThrowKind(Content(std::in_place_type<T>).index());
    }
    [[noreturn]] void ThrowKind(size_t wanted) const;

    Content content_;
};

}  // namespace engine
