/*
 * Finds texts by key in two tables, the active language first and English behind it. `Initialize`
 * fills both from JSON; until then each lookup gives the key with an "@" before it.
 */
#include "module/QUVELO.Common/Localization.h"

#include <algorithm>
#include <unordered_map>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Ref.h"
#include "engine/base/Text.h"

namespace {

// Together with `std::equal_to<>` this lets `find` take a `string_view` without building a string.
struct TextHash : std::hash<std::string_view> {
    using is_transparent = void;
};
using Table = std::unordered_map<std::string, std::string, TextHash, std::equal_to<>>;

struct Tables {
    Table active;
    Table fallback;
};
engine::Global<Tables> tables;

Table ReadTable(const Localization::LocalizationSet& set) {
    Table table;
    if (set.Messages.empty()) return table;
    engine::Result<engine::Json> json = engine::Json::Parse(set.Messages);
    if (!json) {
        engine::Log::Warning("a text table can't be read: " + json.Error().text);
        return table;
    }
    for (auto [key, text] : json->Members()) {
        if (text.IsText()) table.emplace(key, text.Text());
    }
    return table;
}

}  // namespace

void Localization::Initialize(SystemLanguage activeLanguage,
                              std::span<const LocalizationSet> sets) {
    auto find = [sets](SystemLanguage language) {
        return std::ranges::find(sets, language, &LocalizationSet::Language);
    };
    auto english = find(SystemLanguage::English);
    // Without an English set the earlier fallback stays, whereas the active table is replaced on
    // each call.
    if (english != sets.end()) tables->fallback = ReadTable(*english);
    auto active = find(activeLanguage);
    tables->active = active != sets.end() ? ReadTable(*active) : Table();
}

std::string Localization::GetRaw(std::string_view key) {
    for (const Table* table : {&tables->active, &tables->fallback}) {
        // An empty text counts as found, so English isn't asked for it.
        if (auto found = table->find(key); found != table->end()) return found->second;
    }
    return "@" + std::string(key);
}

std::string Localization::GetWith(std::string_view key,
                                  const std::vector<engine::FormatValue>& parameters) {
    try {
        // Turns a written backslash and n into a line break. This comes after formatting, so it
        // also reaches text that the parameters brought in.
        return engine::Text::Replace(engine::Format(GetRaw(key), parameters), "\\n", "\n");
    } catch (const engine::FormatError& error) {
        engine::Log::Warning(error.what());
        // A text that can't be formatted gives the bare key, without the "@" of a missing one.
        return std::string(key);
    }
}
