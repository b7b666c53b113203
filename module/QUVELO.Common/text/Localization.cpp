/*
 * Holds two tables of texts, the active and the fallback one, which Initialize picks and all
 * lookups share. GetRaw asks the active table first, then the fallback, and marks a key found in
 * neither. GetWith formats what GetRaw returns, so Get passes through both steps.
 */
#include "module/QUVELO.Common/text/Localization.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Component.h"

ENGINE_ENUM(SystemLanguage, Afrikaans, Arabic, Basque, Belarusian, Bulgarian, Catalan, Chinese,
            Czech, Danish, Dutch, English, Estonian, Faroese, Finnish, French, German, Greek,
            Hebrew, Hungarian, Icelandic, Indonesian, Italian, Japanese, Korean, Latvian,
            Lithuanian, Norwegian, Polish, Portuguese, Romanian, Russian, SerboCroatian, Slovak,
            Slovenian, Spanish, Swedish, Thai, Turkish, Ukrainian, Vietnamese, ChineseSimplified,
            ChineseTraditional, Unknown)
ENGINE_COMPONENT(Localization::LocalizationSet, "Localization.LocalizationSet", Language, Messages)

namespace {

using Set = engine::Shared<Localization::LocalizationSet>;

struct Tables {
    Set active;
    Set fallback;
};
engine::Global<Tables> tables;

}  // namespace

void Localization::Initialize(SystemLanguage activeLanguage, std::span<const Set> sets) {
    auto find = [sets](SystemLanguage language) {
        // Null entries are skipped, and the first set of a language wins.
        auto found = std::ranges::find_if(
            sets, [language](const Set& set) { return set && set->Language == language; });
        return found == sets.end() ? Set() : *found;
    };
    if (Set english = find(SystemLanguage::English)) tables->fallback = english;
    // Assigned even when nothing is found: a null active table sends lookups on to the fallback,
    // instead of leaving the former language in place.
    tables->active = find(activeLanguage);
    if (!tables->active && activeLanguage == SystemLanguage::ChineseSimplified)
        tables->active = find(SystemLanguage::Chinese);
}

std::string Localization::GetRaw(std::string_view key) {
    for (const Set& set : {tables->active, tables->fallback}) {
        if (!set) continue;
        if (auto found = set->Messages.find(key); found != set->Messages.end())
            return found->second;
    }
    return "@" + std::string(key);
}

std::string Localization::GetWith(std::string_view key,
                                  const std::vector<engine::FormatValue>& parameters) {
    try {
        // Line breaks are made after the filling, so a backslash and "n" that arrive in a
        // parameter become a break too.
        return engine::Text::Replace(engine::Format(GetRaw(key), parameters), "\\n", "\n");
    } catch (const engine::FormatError& error) {
        engine::Log::Warning(error.what());
        // No "@" here, which sets a failed format apart from a missing key.
        return std::string(key);
    }
}
