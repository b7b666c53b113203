#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "engine/base/Answer.h"
#include "engine/base/Event.h"
#include "engine/base/Key.h"

namespace engine {

/// Settings that survive a restart, under one key space. Reading a key that holds another kind gives the
/// default. Changes count at once. They reach the disk within about a second; a pause and the end wait for that.
/// Main thread only.
class Preferences {
public:
    static int32_t Int(const Key& key, int32_t other = 0);
    static float Float(const Key& key, float other = 0);
    static std::string Text(const Key& key, std::string_view other = {});

    static void SetInt(const Key& key, int32_t value);
    static void SetFloat(const Key& key, float value);
    /// False above 16 MB; nothing changes then.
    static bool SetText(const Key& key, std::string_view text);

    /// A token or password: in a file of its own that only this user can read, written at once, and in no
    /// log or dump. Empty forgets it.
    static std::string Secret(const Key& key);
    static void SetSecret(const Key& key, std::string_view secret);

    /// Secrets count too.
    static bool Has(const Key& key);
    static void Delete(const Key& key);
    static void DeleteAll();
    /// Writes what has changed in this frame, not in a second. A worker does it, and the answer tells whether all that was
    /// set before is on the disk now: `co_await` it before something that must not be forgotten.
    static Answer<> Save();
    /// Something that was set couldn't be written, in a later frame: it is lost with the process, unless a later writing succeeds.
    static Event<const Error&>& Unsaved();
};

namespace detail {
/// Writes what has changed a second ago or was to be saved, for a worker; empty when there is none.
std::function<void()> OverduePreferences();
/// Returns when all is on the disk.
void WritePreferences();
}  // namespace detail

}  // namespace engine
