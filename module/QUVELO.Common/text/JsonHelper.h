#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Json.h"
#include "engine/base/Record.h"

namespace VezeZurozu::Net {

/// Records and lists as JSON texts.
class JsonHelper {
public:
    /// Of a record or a list; fails for anything else, and for null.
    template <typename T>
    static engine::Result<T> FromJson(std::string_view json) {
        engine::Result<engine::Json> parsed = engine::Json::Parse(json);
        if (!parsed) return parsed.Error();
        T value{};
        engine::FieldReader reader;
        if (parsed->Empty() || !engine::KindOf<T>().Read(&value, *parsed, reader))
            return engine::Error{"not what was expected"};
        return value;
    }
    /// Fails for anything but an array.
    template <typename T>
    static engine::Result<std::vector<T>> FromJsonArray(std::string_view json) {
        engine::Result<engine::Json> parsed = engine::Json::Parse(json);
        if (!parsed) return parsed.Error();
        if (!parsed->IsList()) return engine::Error{"not a JSON array"};
        std::vector<T> items;
        for (const engine::Json& item : *parsed) items.push_back(engine::FromJson<T>(item));
        return items;
    }
    template <typename T>
    static std::string ToJsonArray(const std::vector<T>& array) {
        engine::Json json = engine::Json::List();
        for (const T& item : array) json.Add(engine::ToJson(item));
        return json.Write();
    }
};

}  // namespace VezeZurozu::Net
