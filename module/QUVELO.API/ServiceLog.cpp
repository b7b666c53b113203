#include "module/QUVELO.API/ServiceLog.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"

namespace {

using engine::Json;

bool IsSecret(std::string_view key) {
    constexpr std::string_view endings[] = {"token",          "password",  "verifycode",
                                            "activationcode", "signature", "signeddata"};
    std::string name = engine::Text::Lower(key);
    return std::ranges::any_of(endings, [&](std::string_view end) { return name.ends_with(end); });
}

Json Masked(const Json& json) {
    if (json.IsList()) {
        Json list = Json::List();
        for (const Json& value : json) list.Add(Masked(value));
        return list;
    }
    if (!json.IsObject()) return json;
    Json object = Json::Object();
    for (auto [key, value] : json.Members()) {
        object.Set(key, IsSecret(key) && !value.Empty() ? Json("***") : Masked(value));
    }
    return object;
}

}  // namespace

std::string ServiceLog::WithoutSecrets(std::string_view text) {
    if (text.empty()) return "";
    auto json = Json::Parse(text);
    return json ? Masked(*json).Write() : engine::Format("({0} bytes)", int64_t(text.size()));
}
