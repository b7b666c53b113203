#pragma once

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Format.h"
#include "engine/scene/DataAsset.h"

/// The languages that a device can be set to.
enum class SystemLanguage : uint8_t {
    Afrikaans,
    Arabic,
    Basque,
    Belarusian,
    Bulgarian,
    Catalan,
    Chinese,
    Czech,
    Danish,
    Dutch,
    English,
    Estonian,
    Faroese,
    Finnish,
    French,
    German,
    Greek,
    Hebrew,
    Hungarian,
    Icelandic,
    Indonesian,
    Italian,
    Japanese,
    Korean,
    Latvian,
    Lithuanian,
    Norwegian,
    Polish,
    Portuguese,
    Romanian,
    Russian,
    SerboCroatian,
    Slovak,
    Slovenian,
    Spanish,
    Swedish,
    Thai,
    Turkish,
    Ukrainian,
    Vietnamese,
    ChineseSimplified,
    ChineseTraditional,
    Unknown,
};

/// Texts by key, in the user's language, else in English. A key that neither has shows as "@" and the
/// key.
class Localization {
public:
    /// One language's texts by key.
    class LocalizationSet : public engine::DataAsset {
    public:
        SystemLanguage Language = SystemLanguage::Unknown;
        std::map<std::string, std::string, std::less<>> Messages;
    };

    /// Without an English set the former fallback stays.
    static void Initialize(SystemLanguage activeLanguage,
                           std::span<const engine::Shared<LocalizationSet>> sets);

    /// As it stands in the table.
    static std::string GetRaw(std::string_view key);
    /// With its placeholders filled and its line breaks made; the bare key when that fails.
    template <typename... Args>
    static std::string Get(std::string_view key, const Args&... parameters) {
        return GetWith(key, {engine::FormatValue(parameters)...});
    }
    static std::string GetWith(std::string_view key,
                               const std::vector<engine::FormatValue>& parameters);
    static std::string OK() { return Get("COMMON_CONFIRM_OK"); }
    static std::string Cancel() { return Get("COMMON_CONFIRM_CANCLE"); }
};
