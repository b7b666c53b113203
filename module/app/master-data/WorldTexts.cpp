/*
 * Boils the rows of a localization table down to one text for each key when the table is enabled,
 * then makes itself the current source for lookups. Languages are tried in order of preference and
 * the first text that isn't empty wins. The rows are used up on the way, so later lookups see only
 * the finished map.
 */
#include "module/app/master-data/WorldTexts.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

ENGINE_COMPONENT(MasterData::WorldTexts, "MasterData.WorldLocalization", rows)

namespace MasterData {

void WorldTexts::OnEnable() {
    const auto& settings = QuveloRuntimeSettings::Active();
    std::vector<SystemLanguage> languages{settings.DefaultLanguage(), SystemLanguage::English};
    // As the application's own texts.
    if (languages[0] == SystemLanguage::ChineseSimplified)
        languages.insert(languages.begin() + 1, SystemLanguage::Chinese);
    std::vector<std::string> columns;
    for (SystemLanguage language : languages) {
        bool isKnown = std::ranges::any_of(settings.localizations, [language](const auto& set) {
            return set->Language == language;
        });
        if (isKnown) columns.push_back(engine::EnumName(language));
    }
    for (auto& row : std::exchange(rows, {})) {
        if (row["key"].empty()) continue;
        std::string text;
        for (const std::string& column : columns) {
            if (text.empty()) text = row[column];
        }
        // A later row with the same key replaces the earlier one. A key without text in these
        // columns is kept as an empty string, so Find doesn't return null for it.
        if (!columns.empty()) texts_[row["key"]] = std::move(text);
    }
    IWorldTexts::Now() = *this;
}

const std::string* WorldTexts::Find(std::string_view key) const {
    auto found = texts_.find(key);
    return found == texts_.end() ? nullptr : &found->second;
}

}  // namespace MasterData
