#pragma once

// Field tables. Include this in .cpp files only: the tables cost every includer seconds.

#include <concepts>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Event.h"
#include "engine/base/Json.h"
#include "engine/base/Math.h"
#include "engine/base/Type.h"

namespace engine {

/// Names: enums by name, missing values null, null empties an optional. Choose by what the other side
/// reads.
enum class JsonStyle : uint8_t { Plain, Names };

/// How a record is read; whoever reads templates finds links and assets and hears of mistakes.
class FieldReader {
public:
    virtual ~FieldReader() = default;

    /// The object or component that a link's text names.
    virtual Tracked* FindLink(std::string_view text, const std::type_info& type);
    virtual Shared<Asset> FindAsset(std::string_view path, const std::type_info& type);
    /// One that is written in the very place where it is linked. None unless overridden.
    virtual Shared<Asset> MakeAsset(const Json& json);
    /// A key without a field, or a value that the field can't take. Quiet unless overridden.
    virtual void Mistake(std::string_view what);

    JsonStyle style = JsonStyle::Plain;
    /// Also takes colours as text and vectors as lists, as templates write them.
    bool shortForms = false;
};

/// Finds the copy of an object that is being copied along; the object itself if it isn't.
class LinkMap {
public:
    virtual ~LinkMap() = default;
    virtual Tracked* Map(Tracked* object) const = 0;
};

/// How the values of one C++ type are read, written and copied. Values are left alone by a `Read`
/// that answers false.
class Kind {
public:
    virtual ~Kind() = default;
    /// Missing for what isn't written, like links to living objects.
    virtual Json Write(const void* value, JsonStyle style) const = 0;
    virtual bool Read(void* value, const Json& json, FieldReader& reader) const = 0;
    virtual void Copy(void* to, const void* from, const LinkMap* links) const = 0;
    /// Events only: calls `call` with the raised value when it is raised.
    virtual bool Listen(void* event, const Tracked& owner,
                        std::function<void(const std::any&)> call) const;
};

template <typename T>
const Kind& KindOf();

/// Writes every listed field. The top is always an object.
template <typename T>
Json ToJson(const T& record, JsonStyle style = JsonStyle::Plain);
/// A new record, with the fields that are present and fit.
template <typename T>
T FromJson(const Json& json, JsonStyle style = JsonStyle::Plain);
/// Overwrites a living record with what is present; nested records are overwritten in place.
template <typename T>
void ReadInto(T& record, const Json& json, JsonStyle style = JsonStyle::Plain);

/// For types known at run time.
Json WriteFields(const std::type_info& type, const void* record, JsonStyle style);
void ReadFields(const std::type_info& type, void* record, const Json& json, FieldReader& reader);
void CopyFields(const std::type_info& type, void* to, const void* from, const LinkMap* links);

// --- The kinds -------------------------------------------------------------------------------------

namespace detail {

/// Values that know how to turn into JSON by themselves; the functions stand in Record.cpp.
template <typename T>
concept PlainValue = std::integral<T> || std::floating_point<T> || std::same_as<T, std::string> ||
                     std::same_as<T, Json> || std::same_as<T, Vector2> ||
                     std::same_as<T, Vector3> || std::same_as<T, Vector4> ||
                     std::same_as<T, Quaternion> || std::same_as<T, Color> || std::same_as<T, Rect>;

template <PlainValue T>
struct PlainKind final : Kind {
    Json Write(const void* value, JsonStyle style) const override;
    bool Read(void* value, const Json& json, FieldReader& reader) const override;
    void Copy(void* to, const void* from, const LinkMap*) const override {
        *static_cast<T*>(to) = *static_cast<const T*>(from);
    }
};

/// A nested record: its own table does the work.
class RecordKind : public Kind {
public:
    explicit RecordKind(const std::type_info& type) : type_(type) {}
    Json Write(const void* value, JsonStyle style) const override;
    bool Read(void* value, const Json& json, FieldReader& reader) const override;
    void Copy(void* to, const void* from, const LinkMap* links) const override;

private:
    const std::type_info& type_;
};

/// Enums as their number (`Names`: their name); see Enum.h.
class EnumKind : public Kind {
public:
    EnumKind(const EnumTable& table, size_t size, int64_t (*load)(const void*))
        : table_(table), size_(size), load_(load) {}
    Json Write(const void* value, JsonStyle style) const override;
    bool Read(void* value, const Json& json, FieldReader& reader) const override;
    void Copy(void* to, const void* from, const LinkMap* links) const override;

private:
    const EnumTable& table_;
    size_t size_;
    int64_t (*load_)(const void* value);
};

class ListKind : public Kind {
public:
    explicit ListKind(const Kind& element) : element_(element) {}
    Json Write(const void* value, JsonStyle style) const override;
    bool Read(void* value, const Json& json, FieldReader& reader) const override;
    void Copy(void* to, const void* from, const LinkMap* links) const override;

protected:
    virtual size_t Size(const void* list) const = 0;
    virtual void* At(void* list, size_t index) const = 0;
    /// All elements are new afterwards.
    virtual void Renew(void* list, size_t size) const = 0;

private:
    const Kind& element_;
};

template <typename List>
struct ListKindOf final : ListKind {
    static_assert(!std::same_as<List, std::vector<bool>>, "use std::vector<uint8_t>");
    ListKindOf() : ListKind(KindOf<typename List::value_type>()) {}
    size_t Size(const void* list) const override { return static_cast<const List*>(list)->size(); }
    void* At(void* list, size_t index) const override {
        return &(*static_cast<List*>(list))[index];
    }
    void Renew(void* list, size_t size) const override {
        static_cast<List*>(list)->clear();
        static_cast<List*>(list)->resize(size);
    }
};

/// Keys are texts.
template <typename Map>
struct MapKindOf final : Kind {
    using Value = typename Map::mapped_type;
    Json Write(const void* value, JsonStyle style) const override {
        Json json = Json::Object();
        for (const auto& [key, entry] : *static_cast<const Map*>(value)) {
            json.Set(key, KindOf<Value>().Write(&entry, style));
        }
        return json;
    }
    bool Read(void* value, const Json& json, FieldReader& reader) const override {
        if (!json.IsObject()) return false;
        auto& map = *static_cast<Map*>(value);
        map.clear();
        for (auto [key, entry] : json.Members()) {
            KindOf<Value>().Read(&map[std::string(key)], entry, reader);
        }
        return true;
    }
    void Copy(void* to, const void* from, const LinkMap* links) const override {
        static_cast<Map*>(to)->clear();
        for (const auto& [key, entry] : *static_cast<const Map*>(from)) {
            KindOf<Value>().Copy(&(*static_cast<Map*>(to))[key], &entry, links);
        }
    }
};

template <typename T>
struct OptionalKind final : Kind {
    Json Write(const void* value, JsonStyle style) const override {
        const auto& optional = *static_cast<const std::optional<T>*>(value);
        if (optional) return KindOf<T>().Write(&*optional, style);
        return style == JsonStyle::Names ? Json(nullptr) : Json();
    }
    bool Read(void* value, const Json& json, FieldReader& reader) const override {
        auto& optional = *static_cast<std::optional<T>*>(value);
        if (json.Empty()) {
            if (!json.Missing() && reader.style == JsonStyle::Names) optional.reset();
            return true;
        }
        T read{};
        if (!KindOf<T>().Read(&read, json, reader)) return false;
        optional = std::move(read);
        return true;
    }
    void Copy(void* to, const void* from, const LinkMap* links) const override {
        const auto& source = *static_cast<const std::optional<T>*>(from);
        auto& target = *static_cast<std::optional<T>*>(to);
        target.reset();
        if (source) KindOf<T>().Copy(&target.emplace(), &*source, links);
    }
};

template <typename T>
struct RefKind final : Kind {
    Json Write(const void*, JsonStyle) const override { return {}; }
    bool Read(void* value, const Json& json, FieldReader& reader) const override {
        if (!json.IsText()) return false;
        Tracked* found = reader.FindLink(json.Text(), typeid(T));
        T* fitting = dynamic_cast<T*>(found);
        if (fitting) *static_cast<Ref<T>*>(value) = fitting;
        return fitting != nullptr;
    }
    void Copy(void* to, const void* from, const LinkMap* links) const override {
        auto link = *static_cast<const Ref<T>*>(from);
        T* object = link.Get();
        if (object && links) link = dynamic_cast<T*>(links->Map(dynamic_cast<Tracked*>(object)));
        *static_cast<Ref<T>*>(to) = link;
    }
};

template <typename T>
struct SharedKind final : Kind {
    Json Write(const void*, JsonStyle) const override { return {}; }
    bool Read(void* value, const Json& json, FieldReader& reader) const override {
        if (!json.IsText() && !json.IsObject()) return false;
        Shared<Asset> found =
            json.IsText() ? reader.FindAsset(json.Text(), typeid(T)) : reader.MakeAsset(json);
        T* fitting = dynamic_cast<T*>(found.Get());
        if (fitting) *static_cast<Shared<T>*>(value) = Shared<T>(fitting);
        return fitting != nullptr;
    }
    void Copy(void* to, const void* from, const LinkMap*) const override {
        *static_cast<Shared<T>*>(to) = *static_cast<const Shared<T>*>(from);
    }
};

template <typename... Args>
struct EventKind final : Kind {
    Json Write(const void*, JsonStyle) const override { return {}; }
    bool Read(void*, const Json&, FieldReader&) const override { return false; }
    void Copy(void*, const void*, const LinkMap*) const override {}
    bool Listen(void* event, const Tracked& owner,
                std::function<void(const std::any&)> call) const override {
        static_cast<Event<Args...>*>(event)->Add(owner, [call = std::move(call)](Args... args) {
            if constexpr (sizeof...(Args) == 1) {
                call(std::any(args...));
            } else {
                call({});
            }
        });
        return true;
    }
};

template <typename T>
struct KindFor {
    static Kind* New() {
        if constexpr (PlainValue<T>) {
            return new PlainKind<T>();
        } else if constexpr (std::is_enum_v<T>) {
            return new EnumKind(EnumTableOf<T>(), sizeof(T), [](const void* value) {
                return int64_t(*static_cast<const T*>(value));
            });
        } else {
            TypeOf<T>();  // fails to link, by name, when the record has no table
            return new RecordKind(typeid(T));
        }
    }
};
template <typename T>
struct KindFor<std::vector<T>> {
    static Kind* New() { return new ListKindOf<std::vector<T>>(); }
};
template <typename T, typename Order>
struct KindFor<std::map<std::string, T, Order>> {
    static Kind* New() { return new MapKindOf<std::map<std::string, T, Order>>(); }
};
template <typename T>
struct KindFor<std::unordered_map<std::string, T>> {
    static Kind* New() { return new MapKindOf<std::unordered_map<std::string, T>>(); }
};
template <typename T>
struct KindFor<std::optional<T>> {
    static Kind* New() { return new OptionalKind<T>(); }
};
template <typename T>
struct KindFor<Ref<T>> {
    static Kind* New() { return new RefKind<T>(); }
};
template <typename T>
struct KindFor<Shared<T>> {
    static Kind* New() { return new SharedKind<T>(); }
};
template <typename... Args>
struct KindFor<Event<Args...>> {
    static Kind* New() { return new EventKind<Args...>(); }
};

[[noreturn]] void ThrowUnfit(const std::type_info& wanted, const std::any& value);
bool NumberIn(const std::any& value, double& number);

/// The value as the operation wants it; numbers and texts in any of their C++ forms.
template <typename T>
T ValueOf(const std::any& value) {
    if (const T* exact = std::any_cast<T>(&value)) return *exact;
    if constexpr (std::is_arithmetic_v<T>) {
        double number = 0;
        if (NumberIn(value, number)) return T(number);
    }
    if constexpr (std::constructible_from<T, const char*>) {
        if (const auto* text = std::any_cast<const char*>(&value)) return T(*text);
    }
    if constexpr (std::constructible_from<T, const std::string&>) {
        if (const auto* text = std::any_cast<std::string>(&value)) return T(*text);
    }
    ThrowUnfit(typeid(T), value);
}

template <typename T, auto operation>
struct CallOf;
template <typename T, typename Owner, typename Answer, Answer (Owner::*operation)()>
struct CallOf<T, operation> {
    static constexpr bool takesValue = false;
    static void Call(void* object, const std::any&) { (static_cast<T*>(object)->*operation)(); }
};
template <typename T, typename Owner, typename Answer, typename Value,
          Answer (Owner::*operation)(Value)>
struct CallOf<T, operation> {
    static constexpr bool takesValue = true;
    static void Call(void* object, const std::any& value) {
        (static_cast<T*>(object)->*operation)(ValueOf<std::remove_cvref_t<Value>>(value));
    }
};

}  // namespace detail

template <typename T>
const Kind& KindOf() {
    static const Kind* kind = detail::KindFor<T>::New();
    return *kind;
}

template <typename T>
Json ToJson(const T& record, JsonStyle style) {
    return KindOf<T>().Write(&record, style);
}
template <typename T>
void ReadInto(T& record, const Json& json, JsonStyle style) {
    FieldReader reader;
    reader.style = style;
    KindOf<T>().Read(&record, json, reader);
}
template <typename T>
T FromJson(const Json& json, JsonStyle style) {
    T record{};
    ReadInto(record, json, style);
    return record;
}

}  // namespace engine

#define ENGINE_DETAIL_FIELD(T, NAME) \
    engine::Field{#NAME, &engine::KindOf<decltype(T::NAME)>(), __builtin_offsetof(T, NAME)},
#define ENGINE_DETAIL_OPERATION(T, NAME)                                \
    engine::Operation{#NAME, engine::detail::CallOf<T, &T::NAME>::Call, \
                      engine::detail::CallOf<T, &T::NAME>::takesValue},

#define ENGINE_DETAIL_TABLE(T, NAME, MAKE, ...)                                                    \
    template <>                                                                                    \
    engine::Type& engine::TypeOf<T>() {                                                            \
        _Pragma("clang diagnostic push")                                                           \
            _Pragma("clang diagnostic ignored \"-Winvalid-offsetof\"") static auto* type =         \
                new engine::Type(NAME, typeid(T),                                                  \
                                 {ENGINE_DETAIL_EACH(ENGINE_DETAIL_FIELD, T, __VA_ARGS__)}, MAKE); \
        _Pragma("clang diagnostic pop") return *type;                                              \
    }                                                                                              \
    ENGINE_DETAIL_REGISTER(T)

/// JSON reads and writes the listed fields; those of listed bases come first.
#define ENGINE_RECORD(T, ...) ENGINE_DETAIL_TABLE(T, #T, nullptr __VA_OPT__(, ) __VA_ARGS__)
/// The same, and says for readers (and the compiler) which record it extends.
#define ENGINE_DERIVED(T, BASE, ...)                                         \
    static_assert(std::derived_from<T, BASE>, #T " does not extend " #BASE); \
    ENGINE_RECORD(T __VA_OPT__(, ) __VA_ARGS__)

/// Makes operations with no or one value callable by name; nothing else is.
#define ENGINE_CALLS(T, ...)                                                               \
    [[maybe_unused]] static const bool ENGINE_DETAIL_JOIN(engineCalls, __COUNTER__) = [] { \
        for (const engine::Operation& operation :                                          \
             {ENGINE_DETAIL_EACH(ENGINE_DETAIL_OPERATION, T, __VA_ARGS__)}) {              \
            engine::TypeOf<T>().AddOperation(operation);                                   \
        }                                                                                  \
        return true;                                                                       \
    }();
