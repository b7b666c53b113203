/*
 * Turns the query of a URL into a map whose names compare without regard to the case of A to Z.
 * Parts are split before they are unescaped, so an escaped "&" or "=" stays inside its name or
 * value.
 */
#include "module/QUVELO.Common/text/HttpUtility.h"

#include <algorithm>

#include "engine/base/Text.h"

bool HttpUtility::AnyCase::operator()(std::string_view a, std::string_view b) const {
    auto small = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
    return std::ranges::lexicographical_compare(a, b, {}, small, small);
}

HttpUtility::QueryStrings HttpUtility::GetQueryStrings(const engine::Url& url) {
    QueryStrings values;
    for (const std::string& part : engine::Text::Split(url.Query(), '&')) {
        size_t equals = part.find('=');
        if (equals == part.npos) continue;
        std::string name = engine::Url::Unescape(std::string_view(part).substr(0, equals), true);
        std::string value = engine::Url::Unescape(std::string_view(part).substr(equals + 1), true);
        // The value is copied because a repeated name still needs it: "A=1&a=2" gives one entry,
        // "A", with "1,2".
        auto [entry, isNew] = values.emplace(std::move(name), value);
        if (!isNew) entry->second += "," + value;
    }
    std::erase_if(values,
                  [](const auto& entry) { return entry.first.empty() || entry.second.empty(); });
    return values;
}
