#pragma once

#include <string>
#include <string_view>

#include "engine/base/Preferences.h"
#include "module/QUVELO.Common/settings/PhoneUser.h"

/// The user's settings under fixed keys: constants, `engine::HeldKey`. What is the phone's, whoever uses it, stands in `engine::Preferences`.
class NativePreference {
public:
    static int32_t GetInt(const engine::Key& key, int32_t defaultValue = 0) {
        return engine::Preferences::Int(PhoneUser::Key(key), defaultValue);
    }
    static float GetFloat(const engine::Key& key, float defaultValue = 0) {
        return engine::Preferences::Float(PhoneUser::Key(key), defaultValue);
    }
    static std::string GetString(const engine::Key& key, std::string_view defaultValue = {}) {
        return engine::Preferences::Text(PhoneUser::Key(key), defaultValue);
    }
    static void SetInt(const engine::Key& key, int32_t value) {
        engine::Preferences::SetInt(PhoneUser::Key(key), value);
    }
    static void SetFloat(const engine::Key& key, float value) {
        engine::Preferences::SetFloat(PhoneUser::Key(key), value);
    }
    static void SetString(const engine::Key& key, std::string_view value) {
        engine::Preferences::SetText(PhoneUser::Key(key), value);
    }
    static bool HasKey(const engine::Key& key) {
        return engine::Preferences::Has(PhoneUser::Key(key));
    }
    static void DeleteKey(const engine::Key& key) {
        engine::Preferences::Delete(PhoneUser::Key(key));
    }
    static void DeleteAll() { engine::Preferences::DeleteAll(); }
    /// Tells once all that was set before is on the disk, or that it can't be.
    static engine::Answer<> Save() { return engine::Preferences::Save(); }
};
