#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// What the user owns. The signed-in account installs its answers; until then that is nothing.
struct QuveloInventory {
    /// When the item's time ends, in milliseconds since 1970 UTC, 0 for never; none for one that isn't owned.
    std::function<std::optional<int64_t>(std::string_view id)> expiringDate = [](std::string_view) {
        return std::nullopt;
    };
    /// None while the account doesn't tell.
    std::function<std::optional<std::vector<std::string>>()> ids = [] { return std::nullopt; };

    /// What the application itself has dressed the user in is theirs, whatever it costs.
    std::function<bool(std::string_view id)> isGiven = [](std::string_view) { return false; };

    /// Locked for others, and in a catalogue that doesn't know of it yet.
    std::function<bool(std::string_view id)> isUnlocked = [](std::string_view) { return false; };
    /// After an advert for it, until the shell tells the account anew.
    std::function<void(std::string id)> unlock = [](std::string) {};

    static QuveloInventory& Now();
};
