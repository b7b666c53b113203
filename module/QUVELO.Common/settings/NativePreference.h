#pragma once

#include <string>
#include <string_view>

#include "engine/base/Preferences.h"

/// Settings under fixed keys.
class NativePreference {
public:
    static int32_t GetInt(std::string_view key, int32_t defaultValue = 0) {
        return engine::Preferences::Int(key, defaultValue);
    }
    static float GetFloat(std::string_view key, float defaultValue = 0) {
        return engine::Preferences::Float(key, defaultValue);
    }
    static std::string GetString(std::string_view key, std::string_view defaultValue = {}) {
        return engine::Preferences::Text(key, defaultValue);
    }
    static void SetInt(std::string_view key, int32_t value) {
        engine::Preferences::SetInt(key, value);
    }
    static void SetFloat(std::string_view key, float value) {
        engine::Preferences::SetFloat(key, value);
    }
    static void SetString(std::string_view key, std::string_view value) {
        engine::Preferences::SetText(key, value);
    }
    static bool HasKey(std::string_view key) { return engine::Preferences::Has(key); }
    static void DeleteKey(std::string_view key) { engine::Preferences::Delete(key); }
    static void DeleteAll() { engine::Preferences::DeleteAll(); }
    static void Save() { engine::Preferences::Save(); }
};
