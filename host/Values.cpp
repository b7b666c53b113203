/*
 * Translates between JSON and the shell's values, and writes recorded calls as lines of JSON.
 * ToShell chooses the shell's type by the JSON kind and leaves lists to ToShellList, which finds
 * one type for all elements. RecordLine describes the values again, with texts hidden where the
 * method's name suggests a secret.
 */
#include "host/Values.h"

#include "engine/base/Text.h"

using engine::Json;
using engine::JsonKind;
using engine::LetterCase;
using engine::ShellKind;
using engine::ShellRecord;
using engine::ShellValue;

namespace {

ShellValue ToShellList(const Json& json) {
    // An empty list keeps both flags and so becomes a list of texts. [1, 2] gives ints, while [1,
    // 2.5] gives floats, as one list can't hold both.
    bool allTexts = true;
    bool allInts = true;
    for (const Json& element : json) {
        allTexts = allTexts && element.IsText();
        allInts = allInts && element.Kind() == JsonKind::Int;
    }
    if (allTexts) {
        std::vector<std::string> texts;
        for (const Json& element : json) texts.emplace_back(element.Text());
        return texts;
    }
    if (allInts) {
        std::vector<int32_t> numbers;
        for (const Json& element : json) numbers.push_back(int32_t(element.AsInt()));
        return numbers;
    }
    std::vector<float> numbers;
    for (const Json& element : json) numbers.push_back(element.AsFloat());
    return numbers;
}

/// Methods whose texts must not be read by others.
bool HoldsSecret(const std::string& method) {
    // Parts of words count in any case, so setAuthor is hidden as well as getAuthToken.
    for (const char* word : {"token", "password", "account", "auth"}) {
        if (engine::Text::Contains(method, word, LetterCase::Any)) return true;
    }
    return false;
}

std::string DescribeFor(const std::string& method, const ShellValue& value) {
    // Numbers, flags and callbacks stay readable even for such methods.
    bool isText = value.Kind() == ShellKind::Text || value.Kind() == ShellKind::Texts;
    bool hidden = isText && HoldsSecret(method);
    return hidden ? "\"***\"" : value.Describe();
}

}  // namespace

ShellValue ToShell(const Json& json, ShellRecord& shell) {
    switch (json.Kind()) {
        case JsonKind::Missing:
        case JsonKind::Null: return nullptr;
        case JsonKind::Bool: return json.AsBool();
        case JsonKind::Int: return int32_t(json.AsInt());
        case JsonKind::Float: return json.AsFloat();
        case JsonKind::Text: return json.Text();
        case JsonKind::List: return ToShellList(json);
        // The object stands for a callback, which the shell finds by its id.
        case JsonKind::Object: return shell.Callback(json["callback"].AsText());
    }
    return nullptr;
}

std::vector<ShellValue> ToShellValues(const Json& list, ShellRecord& shell) {
    std::vector<ShellValue> values;
    for (const Json& element : list) values.push_back(ToShell(element, shell));
    return values;
}

std::string RecordLine(const ShellRecord::Entry& entry) {
    // Rounded to milliseconds: 1.23456 becomes 1.235.
    Json head =
        Json::Object().Set("frame", entry.frame).Set("time", std::round(entry.time * 1000) / 1000);
    head.Set("to", entry.to).Set(entry.to == "callback" ? "id" : "class", entry.className);
    std::string line = head.Set("method", entry.method).Write();
    // The closing brace gives way to a comma, because the described values are JSON text already
    // and are appended by hand. Each return below closes the object again.
    line.back() = ',';
    line += "\"args\":[";
    for (size_t i = 0; i < entry.values.size(); ++i) {
        line += (i > 0 ? "," : "") + DescribeFor(entry.method, entry.values[i]);
    }
    line += "]";
    // Only calls to the module have an outcome; an error takes the place of the result.
    if (entry.to != "module") return line + "}";
    if (!entry.error.empty()) return line + ",\"error\":" + Json(entry.error).Write() + "}";
    return line + ",\"result\":" + DescribeFor(entry.method, entry.result) + "}";
}
