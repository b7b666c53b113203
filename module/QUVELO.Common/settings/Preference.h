#pragma once

#include <string>
#include <string_view>

#include "engine/base/Date.h"
#include "engine/base/Preferences.h"
#include "engine/base/Type.h"

/// A preference that belongs to a member of a class: "QuveloApplication::ProfileAutoUpdate".
///
///     static Preference<bool> ProfileAutoUpdate() {
///         return Preference<bool>::Of<QuveloApplication>("ProfileAutoUpdate", true);
///     }
///
/// For bool, int32_t, int64_t, float, std::string and engine::Date.
template <typename T>
class Preference {
public:
    Preference(std::string key, T defaultValue)
        : key_(std::move(key)), defaultValue_(std::move(defaultValue)) {}
    template <typename Owner>
    static Preference Of(std::string_view member, T defaultValue = {}) {
        return {std::string(engine::NameOf<Owner>()) + "::" + std::string(member),
                std::move(defaultValue)};
    }

    T Get() const;
    void Set(const T& value) const;
    bool Has() const { return engine::Preferences::Has(key_); }
    void Delete() const { engine::Preferences::Delete(key_); }
    const std::string& Key() const { return key_; }

private:
    std::string key_;
    T defaultValue_;
};
