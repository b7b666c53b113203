#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Key.h"

/// A list of texts, the newest first, kept as one preference. Entries hold no line feeds. Code outside of the
/// module calls it.
class RecentPreference {
public:
    static inline const engine::HeldKey KEY_BOOTHS{"Booths"};
    static inline const engine::HeldKey KEY_WORLD_MAP{"WorldMap"};
    static inline const engine::HeldKey KEY_SEARCH_KEYWORDS{
        "SearchFriendController::RecentSearchKeywordsString"};

    RecentPreference(engine::Key key, int maxSaveCount)
        : key_(std::move(key)), maxSaveCount_(maxSaveCount) {}

    /// Newest first.
    const std::vector<std::string>& RecentStack();
    /// As it is stored: the newest last, one a line.
    std::string RecentStrings() const;

    /// Moves it to the top, whatever its letter case was, and drops the oldest beyond the capacity.
    void Push(std::string_view str);
    void Remove(std::string_view str);
    void Clear();

private:
    std::vector<std::string> Without(std::string_view str, int most);
    void Store(std::vector<std::string> newestFirst);

    engine::Key key_;
    int maxSaveCount_;
    std::optional<std::vector<std::string>> stack_;
};
