#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

/// Settings that survive a restart, under one key space. Reading a key that holds another kind gives the
/// default. Changes count at once. They reach the disk within about a second; a pause and the end wait for that.
/// Main thread only.
class Preferences {
public:
    static int32_t Int(std::string_view key, int32_t other = 0);
    static float Float(std::string_view key, float other = 0);
    static std::string Text(std::string_view key, std::string_view other = {});

    static void SetInt(std::string_view key, int32_t value);
    static void SetFloat(std::string_view key, float value);
    /// False above 16 MB; nothing changes then.
    static bool SetText(std::string_view key, std::string_view text);

    /// A token or password: in a file of its own that only this user can read, written at once, and in no
    /// log or dump. Empty forgets it.
    static std::string Secret(std::string_view key);
    static void SetSecret(std::string_view key, std::string_view secret);

    /// Secrets count too.
    static bool Has(std::string_view key);
    static void Delete(std::string_view key);
    static void DeleteAll();
    /// Writes what has changed in this frame, not in a second. A worker does it.
    static void Save();
};

namespace detail {
/// Writes what has changed a second ago or was to be saved, for a worker; empty when there is none.
std::function<void()> OverduePreferences();
/// Returns when all is on the disk.
void WritePreferences();
}  // namespace detail

}  // namespace engine
