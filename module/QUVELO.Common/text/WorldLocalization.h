#pragma once

#include <string>
#include <string_view>

#include "engine/base/Format.h"
#include "module/QUVELO.Common/text/Localization.h"

namespace MasterData {

/// The worlds' own texts, which come with their content. A higher folder brings them.
class IWorldTexts {
public:
    virtual ~IWorldTexts() = default;
    /// Null for a key that they lack.
    virtual const std::string* Find(std::string_view key) const = 0;
    static engine::Ref<IWorldTexts>& Now();
};

/// The texts of worlds, by keys that begin with "QW_"; those of the application for every other key. One
/// that neither has shows as itself.
class WorldLocalization {
public:
    static std::string GetRaw(std::string_view key);
    /// With its line breaks made and its placeholders filled; the bare key when that fails.
    template <typename... Args>
    static std::string Get(std::string_view key, const Args&... parameters) {
        return GetWith(key, {engine::FormatValue(parameters)...});
    }
    static std::string GetWith(std::string_view key,
                               const std::vector<engine::FormatValue>& parameters);
    static std::string OK() { return Get("QW_COMMON_CONFIRM_OK"); }
    static std::string Cancel() { return Get("QW_COMMON_CONFIRM_CANCLE"); }
};

}  // namespace MasterData
