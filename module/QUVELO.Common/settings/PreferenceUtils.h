/*
 * Hands out small handles that tie one preference key to reading, writing and naming an on/off
 * setting. A handle holds nothing but its key, so each read and write goes to NativePreference at
 * once and no value is cached here.
 */
#pragma once

#include <string>

#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Localization.h"

/// Switches of the settings screen, off unless stored as 1.
class PreferenceUtils {
public:
    class PrefBool {
    public:
        explicit PrefBool(engine::Key key) : key_(std::move(key)) {}
        const engine::Key& Key() const { return key_; }
        /// Its name for the user.
        std::string Lan() const { return Localization::Get(key_.Text()); }
        // Only exactly 1 counts as on: a missing key falls back to 0, and a stored 2 reads as off
        // too.
        bool Value() const { return NativePreference::GetInt(key_, 0) == 1; }
        void SetValue(bool value) const { NativePreference::SetInt(key_, value ? 1 : 0); }

    private:
        engine::Key key_;
    };

    static PrefBool CharRotationTutorial() { return PrefBool(rotationTutorial_); }
    static PrefBool AvailableArFramework() { return PrefBool(arFramework_); }
    static PrefBool SettingsAlwaysOnTutorial() { return PrefBool(alwaysOnTutorial_); }
    static PrefBool SettingsHighQualityBoothContent() { return PrefBool(highQuality_); }
    static PrefBool SettingsWatermark() { return PrefBool(watermark_); }

private:
    // The text is the storage key and also what Lan looks up, so changing it loses both the stored
    // choice and the label.
    static inline const engine::HeldKey rotationTutorial_{"CC_TUTORIAL_POP_ROTATION"};
    static inline const engine::HeldKey arFramework_{"AvailableArFramework"};
    static inline const engine::HeldKey alwaysOnTutorial_{"SettingsAlwaysOnTutorial"};
    static inline const engine::HeldKey highQuality_{"SettingsHighQualityBoothContent"};
    static inline const engine::HeldKey watermark_{"SettingsWatermark"};
};
