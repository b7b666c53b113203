#pragma once

#include <any>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace engine {

class Kind;
class Tracked;

/// A listed field of a record or component.
struct Field {
    std::string_view name;
    const Kind* kind;
    size_t offset;

    void* In(void* object) const { return static_cast<char*>(object) + offset; }
    const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
};

/// An operation that is callable by name, with no value or one.
struct Operation {
    std::string_view name;
    /// Throws std::invalid_argument when the value is of another type than it takes.
    void (*call)(void* object, const std::any& value);
    bool takesValue;
};

/// What a type is called, and what of it can be reached by name. Made by the macros below, each of
/// which stands in the type's .cpp, outside every namespace and above the type's functions.
class Type {
public:
    Type(std::string_view name, const std::type_info& info, std::vector<Field> fields = {},
         Tracked* (*make)() = nullptr);

    /// "VezeZurozu.Net.Debug"; nested types "A.B+C".
    std::string_view Name() const { return name_; }
    /// The last part of the name.
    std::string_view ShortName() const;
    const std::type_info& Info() const { return info_; }
    /// Its own, without those of its bases.
    std::span<const Field> Fields() const { return fields_; }
    std::span<const Operation> Operations() const { return operations_; }
    /// A new component or data asset; null for other types.
    Tracked* MakeNew() const { return make_ ? make_() : nullptr; }

    void AddOperation(Operation operation) { operations_.push_back(operation); }

    /// Null when no type has that name; a short name will do if only one type has it.
    static const Type* Find(std::string_view name);
    static const Type* Find(const std::type_info& info);
    /// All types that were given a name.
    static std::vector<const Type*> All();

private:
    std::string name_;
    const std::type_info& info_;
    std::vector<Field> fields_;
    std::vector<Operation> operations_;
    Tracked* (*make_)();
};

/// Fails to link, by name, for a type without its macro.
template <typename T>
Type& TypeOf();

template <typename T>
std::string_view NameOf() {
    return TypeOf<T>().Name();
}
template <typename T>
std::string_view ShortNameOf() {
    return TypeOf<T>().ShortName();
}

/// Whether `base` is the type itself or a public base of it.
bool IsA(const std::type_info& type, const std::type_info& base);

/// All listed fields of the type, bases first, with offsets from the whole object. The bases are
/// those that the compiler knows. Made once for each type.
std::span<const Field> FieldsOf(const std::type_info& info);
/// Null when neither the type nor a base lists that name.
const Field* FindField(const std::type_info& info, std::string_view name);

/// Calls a listed operation of the object's type or its bases; false when there is none.
bool CallOperation(const std::type_info& info, void* wholeObject, std::string_view name,
                   const std::any& value = {});
bool HasOperation(const std::type_info& info, std::string_view name);

}  // namespace engine

/// Only a name.
#define ENGINE_TYPE(T, NAME)                                   \
    template <>                                                \
    engine::Type& engine::TypeOf<T>() {                        \
        static auto* type = new engine::Type(NAME, typeid(T)); \
        return *type;                                          \
    }                                                          \
    ENGINE_DETAIL_REGISTER(T)

#define ENGINE_DETAIL_JOIN2(a, b) a##b
#define ENGINE_DETAIL_JOIN(a, b) ENGINE_DETAIL_JOIN2(a, b)
#define ENGINE_DETAIL_REGISTER(T)                                                       \
    [[maybe_unused]] static engine::Type& ENGINE_DETAIL_JOIN(engineType, __COUNTER__) = \
        engine::TypeOf<T>();

// Applies a macro to each of the names.
#define ENGINE_DETAIL_EXPAND(...) ENGINE_DETAIL_EXPAND4(ENGINE_DETAIL_EXPAND4(__VA_ARGS__))
#define ENGINE_DETAIL_EXPAND4(...) \
    ENGINE_DETAIL_EXPAND3(         \
        ENGINE_DETAIL_EXPAND3(ENGINE_DETAIL_EXPAND3(ENGINE_DETAIL_EXPAND3(__VA_ARGS__))))
#define ENGINE_DETAIL_EXPAND3(...) \
    ENGINE_DETAIL_EXPAND2(         \
        ENGINE_DETAIL_EXPAND2(ENGINE_DETAIL_EXPAND2(ENGINE_DETAIL_EXPAND2(__VA_ARGS__))))
#define ENGINE_DETAIL_EXPAND2(...) \
    ENGINE_DETAIL_EXPAND1(         \
        ENGINE_DETAIL_EXPAND1(ENGINE_DETAIL_EXPAND1(ENGINE_DETAIL_EXPAND1(__VA_ARGS__))))
#define ENGINE_DETAIL_EXPAND1(...) __VA_ARGS__
#define ENGINE_DETAIL_EACH(MACRO, T, ...) \
    __VA_OPT__(ENGINE_DETAIL_EXPAND(ENGINE_DETAIL_EACH_STEP(MACRO, T, __VA_ARGS__)))
#define ENGINE_DETAIL_PARENS ()
#define ENGINE_DETAIL_EACH_STEP(MACRO, T, NAME, ...) \
    MACRO(T, NAME)                                   \
    __VA_OPT__(ENGINE_DETAIL_EACH_AGAIN ENGINE_DETAIL_PARENS(MACRO, T, __VA_ARGS__))
#define ENGINE_DETAIL_EACH_AGAIN() ENGINE_DETAIL_EACH_STEP
