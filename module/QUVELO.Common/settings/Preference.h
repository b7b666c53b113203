#pragma once

#include <string>
#include <string_view>

#include "engine/base/Date.h"
#include "engine/base/Type.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

/// A preference of the user that belongs to a member of a class: "QuveloApplication::ProfileAutoUpdate".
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
    bool Has() const { return NativePreference::HasKey(key_); }
    void Delete() const { NativePreference::DeleteKey(key_); }
    const std::string& Key() const { return key_; }

private:
    std::string key_;
    T defaultValue_;
};
