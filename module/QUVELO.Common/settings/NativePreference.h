#pragma once

#include <string>
#include <string_view>

#include "engine/base/Preferences.h"
#include "module/QUVELO.Common/settings/PhoneUser.h"

/// The user's settings under fixed keys. What is the phone's, whoever uses it, stands in `engine::Preferences`.
class NativePreference {
public:
    static int32_t GetInt(std::string_view key, int32_t defaultValue = 0) {
        return engine::Preferences::Int(PhoneUser::Key(key), defaultValue);
    }
    static float GetFloat(std::string_view key, float defaultValue = 0) {
        return engine::Preferences::Float(PhoneUser::Key(key), defaultValue);
    }
    static std::string GetString(std::string_view key, std::string_view defaultValue = {}) {
        return engine::Preferences::Text(PhoneUser::Key(key), defaultValue);
    }
    static void SetInt(std::string_view key, int32_t value) {
        engine::Preferences::SetInt(PhoneUser::Key(key), value);
    }
    static void SetFloat(std::string_view key, float value) {
        engine::Preferences::SetFloat(PhoneUser::Key(key), value);
    }
    static void SetString(std::string_view key, std::string_view value) {
        engine::Preferences::SetText(PhoneUser::Key(key), value);
    }
    static bool HasKey(std::string_view key) {
        return engine::Preferences::Has(PhoneUser::Key(key));
    }
    static void DeleteKey(std::string_view key) {
        engine::Preferences::Delete(PhoneUser::Key(key));
    }
    static void DeleteAll() { engine::Preferences::DeleteAll(); }
    static void Save() { engine::Preferences::Save(); }
};
