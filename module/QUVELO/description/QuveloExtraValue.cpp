#include "module/QUVELO/description/QuveloExtraValue.h"

#include <cstring>
#include <map>
#include <stdexcept>
#include <variant>

#include "engine/base/Binary.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"

ENGINE_COMPONENT(QuveloSpriteHolder, "QuveloSpriteHolder", sprite)

using engine::Vector3;
using SerializedValue = QuveloExtraValue::SerializedValue;
using Bytes = std::span<const uint8_t>;

namespace {

constexpr std::string_view spriteName = "QuveloExtraValue";
constexpr std::string_view className = "QuveloExtraValue+SerializedValue";
constexpr std::string_view vectorClass = "Quvelo.Math.Vector3";
constexpr std::string_view vectorLibrary = "Quvelo.Math, Version=1";

enum class Record : uint8_t {
    Header = 0,
    ClassWithId = 1,
    Class = 5,
    Text = 6,
    Array = 7,
    Reference = 9,
    Null = 10,
    End = 11,
    Library = 12,
    PrimitiveArray = 15
};
enum class Kind : uint8_t { Primitive = 0, Text = 1, Class = 4, PrimitiveArray = 7 };
enum class Primitive : uint8_t { Int32 = 8, Single = 11 };

template <typename T>
constexpr Primitive PrimitiveOf = std::is_same_v<T, float> ? Primitive::Single : Primitive::Int32;

/// Each list or text with its name, in the order of the stream.
template <typename Value, typename Visit>
void ForEachMember(Value& value, const Visit& visit) {
    visit("IntValues", value.IntValues);
    visit("SecondIntValues", value.SecondIntValues);
    visit("FloatValues", value.FloatValues);
    visit("SecondFloatValues", value.SecondFloatValues);
    visit("Vector3Values", value.Vector3Values);
    visit("SecondVector3Values", value.SecondVector3Values);
    visit("StringValue", value.StringValue);
}

// --- Writing ---------------------------------------------------------------------------------------

class Writer : public engine::BinaryWriter {
public:
    Writer() : BinaryWriter("") {}

    template <typename T>
    void Add(const T& value) {
        (*this)(value);
    }
    /// Its length before it, seven bits a byte.
    void AddText(std::string_view text) {
        size_t length = text.size();
        for (; length > 0x7F; length >>= 7) Add(uint8_t(length | 0x80));
        Add(uint8_t(length));
        bytes.insert(bytes.end(), text.begin(), text.end());
    }
    template <typename T>
    void AddMember(const std::vector<T>& list) {
        if (list.empty()) return Add(Record::Null);
        Add(Record::Reference);
        Add(++lastId_);
    }
    void AddMember(const std::string& text) {
        if (text.empty()) return Add(Record::Null);
        Add(Record::Text);
        Add(++lastId_);
        AddText(text);
    }
    void AddList(int32_t id, const std::vector<Vector3>& list) {
        Add(Record::Array);
        Add(id);
        Add(uint8_t(0));
        Add(int32_t(1));
        Add(int32_t(list.size()));
        Add(Kind::Class);
        AddText(vectorClass);
        Add(int32_t(3));
        for (const Vector3& vector : list) AddVector(vector);
    }
    template <typename T>
    void AddList(int32_t id, const std::vector<T>& list) {
        Add(Record::PrimitiveArray);
        Add(id);
        Add(int32_t(list.size()));
        Add(PrimitiveOf<T>);
        for (const T& value : list) Add(value);
    }

private:
    /// The first one tells what a vector is; the others refer to it.
    void AddVector(Vector3 vector) {
        int32_t id = --lastVector_;
        Add(vectorId_ ? Record::ClassWithId : Record::Class);
        Add(id);
        if (vectorId_) {
            Add(vectorId_);
        } else {
            vectorId_ = id;
            AddText(vectorClass);
            Add(int32_t(3));
            for (const char* name : {"x", "y", "z"}) AddText(name);
            for (int i = 0; i < 3; ++i) Add(Kind::Primitive);
            for (int i = 0; i < 3; ++i) Add(Primitive::Single);
            Add(int32_t(3));
        }
        Add(vector);
    }

    int32_t lastId_ = 1;
    int32_t lastVector_ = 0;
    int32_t vectorId_ = 0;
};

void AddHeader(Writer& writer) {
    writer.Add(Record::Header);
    for (int32_t number : {1, -1, 1, 0}) writer.Add(number);
    writer.Add(Record::Library);
    writer.Add(int32_t(2));
    writer.AddText("QUVELO");
    writer.Add(Record::Library);
    writer.Add(int32_t(3));
    writer.AddText(vectorLibrary);
}

std::vector<uint8_t> Write(const SerializedValue& value) {
    Writer writer;
    AddHeader(writer);
    writer.Add(Record::Class);
    writer.Add(int32_t(1));
    writer.AddText(className);
    writer.Add(int32_t(7));
    ForEachMember(value, [&](const char* name, const auto&) { writer.AddText(name); });
    for (int i = 0; i < 4; ++i) writer.Add(Kind::PrimitiveArray);
    for (int i = 0; i < 2; ++i) writer.Add(Kind::Class);
    writer.Add(Kind::Text);
    for (Primitive type :
         {Primitive::Int32, Primitive::Int32, Primitive::Single, Primitive::Single}) {
        writer.Add(type);
    }
    for (int i = 0; i < 2; ++i) {
        writer.AddText(std::string(vectorClass) + "[]");
        writer.Add(int32_t(3));
    }
    writer.Add(int32_t(2));
    ForEachMember(value, [&](const char*, const auto& member) { writer.AddMember(member); });
    int32_t id = 1;
    ForEachMember(value, [&](const char*, const auto& member) {
        if (member.empty()) return;
        ++id;
        if constexpr (!std::is_same_v<std::decay_t<decltype(member)>, std::string>) {
            writer.AddList(id, member);
        }
    });
    writer.Add(Record::End);
    return std::move(writer.bytes);
}

// --- Reading ---------------------------------------------------------------------------------------

/// Throws std::length_error where the stream ends too early.
class Reader {
public:
    explicit Reader(Bytes bytes) : rest_(bytes) {}

    Bytes Take(size_t count) {
        if (count > rest_.size()) throw std::length_error("the extra values end early");
        Bytes taken = rest_.first(count);
        rest_ = rest_.subspan(count);
        return taken;
    }
    template <typename T>
    T Read() {
        T value;
        std::memcpy(static_cast<void*>(&value), Take(sizeof value).data(), sizeof value);
        return value;
    }
    /// Checked before anything is made so long.
    template <typename T>
    std::vector<T> ReadList(size_t count) {
        if (count > rest_.size() / sizeof(T)) throw std::length_error("the extra values end early");
        std::vector<T> list(count);
        Bytes from = Take(count * sizeof(T));
        if (count) std::memcpy(static_cast<void*>(list.data()), from.data(), from.size());
        return list;
    }
    size_t ReadCount() {
        auto count = Read<int32_t>();
        if (count < 0) throw std::length_error("the extra values have a false length");
        return size_t(count);
    }
    std::string ReadText() {
        size_t length = 0;
        for (int shift = 0; shift < 35; shift += 7) {
            auto part = Read<uint8_t>();
            length |= size_t(part & 0x7F) << shift;
            if (part < 0x80) break;
        }
        Bytes text = Take(length);
        return {text.begin(), text.end()};
    }
    bool IsNext(Record record) const { return !rest_.empty() && rest_[0] == uint8_t(record); }

private:
    Bytes rest_;
};

using Member = std::variant<std::monostate, std::vector<int32_t>, std::vector<float>,
                            std::vector<Vector3>, std::string>;

std::vector<Vector3> ReadVectors(Reader& reader) {
    auto arrayType = reader.Read<uint8_t>();
    size_t rank = reader.ReadCount();
    size_t count = reader.ReadCount();
    if (arrayType >= 3 && arrayType <= 5) reader.ReadList<int32_t>(rank);
    reader.Read<Kind>();
    if (reader.ReadText() != vectorClass) throw std::invalid_argument("an array of another class");
    reader.Read<int32_t>();
    std::vector<Vector3> vectors;
    for (size_t i = 0; i < count; ++i) {
        constexpr size_t wholeRecord = 45;
        constexpr size_t shortRecord = 9;
        reader.Take(i == 0 && reader.IsNext(Record::Class) ? wholeRecord : shortRecord);
        vectors.push_back(reader.Read<Vector3>());
    }
    return vectors;
}

/// By their ids, until the stream's end.
std::map<int32_t, Member> ReadLists(Reader& reader) {
    std::map<int32_t, Member> lists;
    for (;;) {
        auto record = reader.Read<Record>();
        if (record == Record::End) return lists;
        if (record == Record::Array) {
            auto id = reader.Read<int32_t>();
            lists[id] = ReadVectors(reader);
        } else if (record == Record::PrimitiveArray) {
            auto id = reader.Read<int32_t>();
            size_t count = reader.ReadCount();
            auto type = reader.Read<Primitive>();
            if (type == Primitive::Single) lists[id] = reader.ReadList<float>(count);
            if (type == Primitive::Int32) lists[id] = reader.ReadList<int32_t>(count);
        } else {
            engine::Log::Warning(engine::Format("ReadValues : {0}", int(record)));
        }
    }
}

struct MemberRecord {
    std::string name;
    std::string text;
    int32_t reference = 0;
};

void ReadMember(Reader& reader, MemberRecord& member) {
    auto record = reader.Read<Record>();
    if (record == Record::Text) {
        reader.Read<int32_t>();
        member.text = reader.ReadText();
    } else if (record == Record::Reference) {
        member.reference = reader.Read<int32_t>();
    } else if (record != Record::Null) {
        engine::Log::Warning(engine::Format("ReadValue : {0}", int(record)));
    }
}

std::vector<MemberRecord> ReadMembers(Reader& reader) {
    if (reader.Read<Record>() != Record::Class) {
        engine::Log::Error("ClassWithMembersAndTypes error");
    }
    reader.Read<int32_t>();
    reader.ReadText();
    std::vector<MemberRecord> members;
    for (size_t count = reader.ReadCount(); count > 0; --count) {
        members.push_back({.name = reader.ReadText()});
    }
    std::vector<Kind> kinds = reader.ReadList<Kind>(members.size());
    for (Kind kind : kinds) {
        if (kind == Kind::Primitive) throw std::invalid_argument("Primitive property");
        if (kind == Kind::PrimitiveArray) reader.Read<Primitive>();
        if (kind != Kind::Class) continue;
        reader.ReadText();
        reader.Read<int32_t>();
    }
    reader.Read<int32_t>();
    for (MemberRecord& member : members) ReadMember(reader, member);
    return members;
}

SerializedValue ReadValue(Bytes bytes) {
    constexpr size_t prefix = 4 + 17 + 40;
    Reader reader(bytes);
    reader.Take(prefix);
    std::vector<MemberRecord> members = ReadMembers(reader);
    std::map<int32_t, Member> lists = ReadLists(reader);
    SerializedValue value;
    for (MemberRecord& read : members) {
        Member found = std::move(read.text);
        if (read.reference) found = lists[read.reference];
        ForEachMember(value, [&](const char* name, auto& member) {
            auto* fitting = std::get_if<std::decay_t<decltype(member)>>(&found);
            if (fitting && read.name == name) member = *fitting;
        });
    }
    return value;
}

}  // namespace

// --- Sprites ---------------------------------------------------------------------------------------

engine::Image QuveloExtraValue::EncodeToSprite(Bytes payload) {
    auto length = int32_t(payload.size());
    int pixels = (length + 4 + 3) / 4;
    int width = 1;
    while (width * width < pixels) width *= 2;
    engine::Image image(width, (pixels + width - 1) / width);
    std::memcpy(image.pixels.data(), &length, sizeof length);
    std::ranges::copy(payload, image.pixels.begin() + sizeof length);
    return image;
}

QuveloSpriteHolder& QuveloExtraValue::ReplaceToSpriteHolder(engine::SceneObject& object) const {
    auto sprite = engine::Make<engine::Texture>(EncodeToSprite(Write(Value)));
    sprite->name = spriteName;
    auto& holder = object.Add<QuveloSpriteHolder>([&](auto& made) { made.sprite = sprite; });
    holder.SetEnabled(false);
    return holder;
}

engine::Result<> QuveloExtraValue::LoadFromSpriteHolder(const QuveloSpriteHolder* holder) {
    if (!holder || !holder->sprite) return engine::Nothing();
    auto value = QuveloExtraValueParser::Parse(holder->sprite->Pixels());
    if (!value) return value.Error();
    Value = std::move(*value);
    return engine::Nothing();
}

engine::Result<SerializedValue> QuveloExtraValueParser::Parse(Bytes bytes) {
    try {
        return ReadValue(bytes);
    } catch (const std::logic_error& error) {
        return engine::Error{error.what()};
    }
}
