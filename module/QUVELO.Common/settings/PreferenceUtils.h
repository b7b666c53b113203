#pragma once

#include <string>

#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Localization.h"

/// Switches of the settings screen, off unless stored as 1.
class PreferenceUtils {
public:
    class PrefBool {
    public:
        explicit PrefBool(std::string key) : key_(std::move(key)) {}
        const std::string& Key() const { return key_; }
        /// Its name for the user.
        std::string Lan() const { return Localization::Get(key_); }
        bool Value() const { return NativePreference::GetInt(key_, 0) == 1; }
        void SetValue(bool value) const { NativePreference::SetInt(key_, value ? 1 : 0); }

    private:
        std::string key_;
    };

    static PrefBool CharRotationTutorial() { return PrefBool("CC_TUTORIAL_POP_ROTATION"); }
    static PrefBool AvailableArFramework() { return PrefBool("AvailableArFramework"); }
    static PrefBool SettingsAlwaysOnTutorial() { return PrefBool("SettingsAlwaysOnTutorial"); }
    static PrefBool SettingsHighQualityBoothContent() {
        return PrefBool("SettingsHighQualityBoothContent");
    }
    static PrefBool SettingsWatermark() { return PrefBool("SettingsWatermark"); }
};
