/*
 * Writes, reads and copies records by their tables of fields, without knowing their types.
 * WriteFields, ReadFields and CopyFields walk a table and hand each field to its kind; the kinds
 * of records and lists call back into the same functions or into the kind of their elements, so
 * nesting takes care of itself. A kind's Read returns false for JSON that doesn't fit, and the
 * caller reports that to the FieldReader and goes on.
 */
#include "engine/base/Record.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <limits>
#include <stdexcept>

namespace engine {

namespace {

/// Vectors and the like: a row of floats, in JSON an object with one member for each.
struct FloatsForm {
    std::array<std::string_view, 4> names;
    // 0 for a type that is no row of floats; PlainKind chooses its branch by that.
    size_t count;
};

template <typename T>
constexpr FloatsForm formOf = {};
template <>
constexpr FloatsForm formOf<Vector2> = {{"x", "y"}, 2};
template <>
constexpr FloatsForm formOf<Vector3> = {{"x", "y", "z"}, 3};
template <>
constexpr FloatsForm formOf<Vector4> = {{"x", "y", "z", "w"}, 4};
template <>
constexpr FloatsForm formOf<Quaternion> = {{"x", "y", "z", "w"}, 4};
template <>
constexpr FloatsForm formOf<Color> = {{"r", "g", "b", "a"}, 4};
template <>
constexpr FloatsForm formOf<Rect> = {{"x", "y", "width", "height"}, 4};

// Pointers in the order of formOf's names; the two must agree. Places beyond count are null. The
// last branch serves Vector4 and Quaternion.
template <typename T>
std::array<float*, 4> FloatsOf(T& value) {
    if constexpr (std::same_as<T, Vector2>)
        return {&value.x, &value.y};
    else if constexpr (std::same_as<T, Vector3>)
        return {&value.x, &value.y, &value.z};
    else if constexpr (std::same_as<T, Color>)
        return {&value.r, &value.g, &value.b, &value.a};
    else if constexpr (std::same_as<T, Rect>)
        return {&value.x, &value.y, &value.width, &value.height};
    else
        return {&value.x, &value.y, &value.z, &value.w};
}

// A member that is missing or no number keeps its value: {"x":1} read into (5, 6) gives (1, 6).
template <typename T>
bool ReadMembers(T& value, const Json& json) {
    constexpr FloatsForm form = formOf<T>;
    auto floats = FloatsOf(value);
    for (size_t i = 0; i < form.count; ++i) {
        const Json& member = json[form.names[i]];
        if (member.IsNumber()) *floats[i] = member.AsFloat();
    }
    return true;
}

// With shortForms a list of exactly count elements will do as well, as [1,2,3] for a Vector3, and
// for a Color a text. A list of another length falls through and is refused, being no object.
template <typename T>
bool ReadFloats(T& value, const Json& json, FieldReader& reader) {
    constexpr FloatsForm form = formOf<T>;
    auto floats = FloatsOf(value);
    if (reader.shortForms && json.IsList() && json.Size() == form.count) {
        for (size_t i = 0; i < form.count; ++i) *floats[i] = json[i].AsFloat();
        return true;
    }
    if constexpr (std::same_as<T, Color>) {
        if (!reader.shortForms || !json.IsText())
            return json.IsObject() && ReadMembers(value, json);
        auto color = Color::Parse(json.Text());
        if (color) value = *color;
        return bool(color);
    }
    return json.IsObject() && ReadMembers(value, json);
}

template <typename T>
bool IsFinite(T& value) {
    auto floats = FloatsOf(value);
    // Stops at count, since the pointers behind it are null.
    return std::all_of(floats.begin(), floats.begin() + formOf<T>.count,
                       [](const float* each) { return std::isfinite(*each); });
}

template <std::integral T>
bool ReadInteger(T& value, const Json& json) {
    // For int8_t it is 2^7 = 128. This coarse test keeps out what is far beyond; 128 itself passes
    // and is refused by in_range below, as -1 is for unsigned types.
    const double end = std::ldexp(1.0, std::numeric_limits<T>::digits);
    if (!json.IsNumber() || std::abs(json.AsDouble()) > end) return false;
    if constexpr (std::same_as<T, uint64_t>) {
        // Beyond the signed range the text is exact, the double isn't.
        if (json.Kind() == JsonKind::Int && json.AsInt() == std::numeric_limits<int64_t>::max()) {
            value = std::stoull(json.AsText());
            return true;
        }
    }
    int64_t number = json.AsInt();
    if (!std::in_range<T>(number)) return false;
    value = T(number);
    return true;
}

}  // namespace

// Finds nothing, as do the two below, and Mistake drops its message: a reader that adds nothing of
// its own reads plain data in silence.
Tracked* FieldReader::FindLink(std::string_view, const std::type_info&) { return nullptr; }
Shared<Asset> FieldReader::FindAsset(std::string_view, const std::type_info&) { return nullptr; }
Shared<Asset> FieldReader::MakeAsset(const Json&) { return nullptr; }
void FieldReader::Mistake(std::string_view) {}

bool Kind::Listen(void*, const Tracked&, std::function<void(const std::any&)>) const {
    return false;
}

Json WriteFields(const std::type_info& type, const void* record, JsonStyle style) {
    Json json = Json::Object();
    for (const Field& field : FieldsOf(type)) {
        Json value = field.kind->Write(field.In(record), style);
        if (!value.Missing()) json.Set(field.name, std::move(value));
    }
    return json;
}

// Walks the JSON and not the table: fields that it doesn't name keep their values. A key that is
// unknown or doesn't fit is reported and the rest is still read.
void ReadFields(const std::type_info& type, void* record, const Json& json, FieldReader& reader) {
    std::span<const Field> fields = FieldsOf(type);
    size_t expected = 0;  // what we wrote ourselves comes in the order of the table
    for (auto [key, value] : json.Members()) {
        const Field* field = nullptr;
        // With fields a, b, c and the keys a, c only c needs a search: a matches place 0, c isn't
        // b at place 1, and after it expected is 3.
        if (expected < fields.size() && fields[expected].name == key) {
            field = &fields[expected];
        } else {
            field = FindField(type, key);
        }
        if (!field) {
            reader.Mistake("no field is called \"" + std::string(key) + "\"");
            continue;
        }
        expected = size_t(field - fields.data()) + 1;
        // Empty values leave the field as it is, but for a null in the Names style, which its kind
        // may take.
        if (value.Empty() &&
            !(value.Kind() == JsonKind::Null && reader.style == JsonStyle::Names)) {
            continue;
        }
        if (!field->kind->Read(field->In(record), value, reader) && !value.Empty()) {
            reader.Mistake("\"" + std::string(key) + "\" can't be " + value.Write());
        }
    }
}

// The links go down unchanged through records and lists; what they do is up to the kind that needs
// them.
void CopyFields(const std::type_info& type, void* to, const void* from, const LinkMap* links) {
    for (const Field& field : FieldsOf(type)) {
        field.kind->Copy(field.In(to), field.In(from), links);
    }
}

namespace detail {

template <PlainValue T>
Json PlainKind<T>::Write(const void* value, JsonStyle) const {
    const T& plain = *static_cast<const T*>(value);
    if constexpr (formOf<T>.count > 0) {
        Json json = Json::Object();
        auto floats = FloatsOf(const_cast<T&>(plain));
        for (size_t i = 0; i < formOf<T>.count; ++i) json.Set(formOf<T>.names[i], *floats[i]);
        return json;
    } else {
        return Json(plain);
    }
}

// Converts between no sorts: a bool takes JsonKind::Bool alone, so 1 is refused.
template <PlainValue T>
bool PlainKind<T>::Read(void* value, const Json& json, FieldReader& reader) const {
    T& plain = *static_cast<T*>(value);
    if constexpr (formOf<T>.count > 0) {
        // Templates are written by people, maybe to do harm.
        return ReadFloats(plain, json, reader) && (!reader.shortForms || IsFinite(plain));
    } else if constexpr (std::same_as<T, Json>) {
        plain = json;
        return true;
    } else if constexpr (std::same_as<T, std::string>) {
        if (!json.IsText()) return false;
        plain = json.Text();
        return true;
    } else if constexpr (std::same_as<T, bool>) {
        if (json.Kind() != JsonKind::Bool) return false;
        plain = json.AsBool();
        return true;
    } else if constexpr (std::integral<T>) {
        return ReadInteger(plain, json);
    } else {
        if (!json.IsNumber()) return false;
        plain = T(json.AsDouble());
        // 1e300 is finite as a double but not as a float, so the result is tested.
        return !reader.shortForms || std::isfinite(plain);
    }
}

// The bodies above are seen only in this file, so a new plain type needs a line here or it won't
// link.
template struct PlainKind<bool>;
template struct PlainKind<int8_t>;
template struct PlainKind<uint8_t>;
template struct PlainKind<int16_t>;
template struct PlainKind<uint16_t>;
template struct PlainKind<int32_t>;
template struct PlainKind<uint32_t>;
template struct PlainKind<int64_t>;
template struct PlainKind<uint64_t>;
template struct PlainKind<long long>;
template struct PlainKind<unsigned long long>;
template struct PlainKind<float>;
template struct PlainKind<double>;
template struct PlainKind<std::string>;
template struct PlainKind<Json>;
template struct PlainKind<Vector2>;
template struct PlainKind<Vector3>;
template struct PlainKind<Vector4>;
template struct PlainKind<Quaternion>;
template struct PlainKind<Color>;
template struct PlainKind<Rect>;

Json RecordKind::Write(const void* value, JsonStyle style) const {
    return WriteFields(type_, value, style);
}
bool RecordKind::Read(void* value, const Json& json, FieldReader& reader) const {
    if (!json.IsObject()) return false;
    // Counts as read even if single fields were refused; ReadFields has reported those.
    ReadFields(type_, value, json, reader);
    return true;
}
void RecordKind::Copy(void* to, const void* from, const LinkMap* links) const {
    CopyFields(type_, to, from, links);
}

Json EnumKind::Write(const void* value, JsonStyle style) const {
    int64_t number = load_(value);
    return style == JsonStyle::Names ? Json(table_.Name(number)) : Json(number);
}
bool EnumKind::Read(void* value, const Json& json, FieldReader&) const {
    std::optional<int64_t> number;
    if (json.IsText()) number = table_.Read(json.Text());
    if (json.Kind() == JsonKind::Int) number = json.AsInt();
    // The type's sign isn't known here, so both ranges pass: one byte takes -128 to 255.
    int64_t end = size_ < 8 ? int64_t(1) << size_ * 8 : std::numeric_limits<int64_t>::max();
    if (!number || *number < -(end / 2) || *number >= end) return false;
    // The low bytes come first, so the first size_ of them are the number in the enum's width.
    std::memcpy(value, &*number, size_);  // little-endian, as every device of ours
    return true;
}
void EnumKind::Copy(void* to, const void* from, const LinkMap*) const {
    std::memcpy(to, from, size_);
}

Json ListKind::Write(const void* value, JsonStyle style) const {
    Json json = Json::List();
    void* list = const_cast<void*>(value);
    for (size_t i = 0; i < Size(list); ++i) json.Add(element_.Write(At(list, i), style));
    return json;
}
bool ListKind::Read(void* value, const Json& json, FieldReader& reader) const {
    if (!json.IsList()) return false;
    // Sized first, so that At has a place for each element; a refused one stays as Renew left it.
    Renew(value, json.Size());
    for (size_t i = 0; i < json.Size(); ++i) {
        if (!element_.Read(At(value, i), json[i], reader) && !json[i].Empty())
            reader.Mistake("an element can't be " + json[i].Write());
    }
    return true;
}
void ListKind::Copy(void* to, const void* from, const LinkMap* links) const {
    void* source = const_cast<void*>(from);
    Renew(to, Size(source));
    for (size_t i = 0; i < Size(source); ++i) element_.Copy(At(to, i), At(source, i), links);
}

void ThrowUnfit(const std::type_info& wanted, const std::any& value) {
    // A type that Find doesn't know is left out of the message.
    const Type* type = Type::Find(wanted);
    throw std::invalid_argument(
        std::string("an operation was called ") +
        (value.has_value() ? "with a value of another type" : "without its value") +
        (type ? ", it takes " + std::string(type->Name()) : ""));
}

// any_cast wants the exact type, so each is tried in turn. False for others, an int16_t for one,
// and number then stays untouched. Integers above 2^53 may lose their last digits.
bool NumberIn(const std::any& value, double& number) {
    auto take = [&]<typename T>(const T* found) {
        if (found) number = double(*found);
        return found != nullptr;
    };
    return take(std::any_cast<int>(&value)) || take(std::any_cast<float>(&value)) ||
           take(std::any_cast<double>(&value)) || take(std::any_cast<int64_t>(&value)) ||
           take(std::any_cast<bool>(&value)) || take(std::any_cast<uint32_t>(&value)) ||
           take(std::any_cast<uint64_t>(&value));
}

}  // namespace detail

}  // namespace engine
