/*
 * Writes plain script values as JSON with the name of a type and a text, and reads them back. One
 * table drives both ways: Serialize takes the first row whose writer accepts the value,
 * Deserialize finds the row by its name and lets its reader parse the text. Some rows only read,
 * so that older or finer type names are understood while values are written under the name of
 * another row.
 */
#include "module/QUVELO.Script/QuveloScriptSerializer.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"

namespace QUVELO::Script::QuveloScriptSerializer {

using engine::Json;
using engine::ScriptValue;
using engine::Text;

namespace {

struct PlainType {
    std::string_view name;
    /// None for a text that doesn't fit.
    std::optional<ScriptValue> (*read)(std::string_view text);
    /// None for a value of another type.
    std::optional<std::string> (*write)(const ScriptValue& value);
};

template <typename T>
std::optional<std::string> Write(const ScriptValue& value) {
    // Looks at the type the value holds, without converting: a number isn't written as a text.
    const T* fitting = std::get_if<T>(&value.Get());
    if (!fitting) return {};
    if constexpr (std::same_as<T, std::string>) {
        return *fitting;
    } else if constexpr (std::is_arithmetic_v<T>) {
        return Text::Of(*fitting);
    } else {
        return engine::ToJson(*fitting).Write();
    }
}

template <typename T>
std::optional<ScriptValue> ReadNumber(std::string_view text) {
    // An empty text is zero, while one that is no number gives none and is logged by Deserialize.
    if (text.empty()) return 0;
    const auto number = Text::Read<T>(text);
    return number ? std::optional(ScriptValue(*number)) : std::nullopt;
}
std::optional<ScriptValue> ReadFlag(std::string_view text) {
    if (text.empty() || Text::Equal(text, "False", engine::LetterCase::Any)) return false;
    if (Text::Equal(text, "True", engine::LetterCase::Any)) return true;
    return {};
}
template <typename T>
std::optional<ScriptValue> ReadFields(std::string_view text) {
    const auto json = Json::Parse(text);
    if (!json || !json->IsObject()) return {};
    const auto read = engine::FromJson<T>(*json);
    if constexpr (std::same_as<T, engine::Color>) {
        // Scripts know colours as vectors, so a Color that was read is written again as a Vector4.
        return engine::Vector4(read.r, read.g, read.b, read.a);
    } else {
        return read;
    }
}
// For rows that only read: it declines each value, so that Serialize goes on to the next row.
std::optional<std::string> Never(const ScriptValue&) { return {}; }

constexpr PlainType plainTypes[] = {
    {"bool", ReadFlag, Write<bool>},
    {"double", ReadNumber<double>, Write<double>},
    {"int", ReadNumber<int32_t>, Never},
    {"float", ReadNumber<float>, Never},
    {"string", [](std::string_view text) { return std::optional(ScriptValue(text)); },
     Write<std::string>},
    {"Vector2", ReadFields<engine::Vector2>, Write<engine::Vector2>},
    {"Vector3", ReadFields<engine::Vector3>, Write<engine::Vector3>},
    {"Vector4", ReadFields<engine::Vector4>, Write<engine::Vector4>},
    {"Quaternion", ReadFields<engine::Quaternion>, Write<engine::Quaternion>},
    {"Color", ReadFields<engine::Color>, Never},
};

}  // namespace

std::string Serialize(const ScriptValue& value) {
    for (const PlainType& type : plainTypes) {
        // The value is a text of its own even when it is a vector: that is JSON within a string of
        // the outer JSON, and ReadFields parses it a second time.
        if (auto text = type.write(value))
            return Json::Object().Set("type", type.name).Set("value", *text).Write();
    }
    return {};
}

ScriptValue Deserialize(std::string_view text) {
    const auto json = Json::Parse(text);
    // What isn't JSON gives nothing and isn't logged.
    if (!json) return {};
    const auto type = std::ranges::find(plainTypes, (*json)["type"].Text(), &PlainType::name);
    if (type == std::end(plainTypes)) return {};
    // A reader's none means a bad text; nothing as a value would still be a result.
    if (auto value = type->read((*json)["value"].Text())) return *value;
    engine::Log::Error("Can't serialize type " + std::string(type->name));
    return {};
}

}  // namespace QUVELO::Script::QuveloScriptSerializer
