#pragma once

#include <string>
#include <string_view>

#include "engine/base/Date.h"
#include "engine/base/Type.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

/// A preference of the user that belongs to a member of a class.
///
///     const engine::HeldKey profileAutoUpdate("QuveloApplication::ProfileAutoUpdate");
///     Preference<bool> ProfileAutoUpdate() { return {profileAutoUpdate, true}; }
///
/// For bool, int32_t, int64_t, float, std::string and engine::Date.
template <typename T>
class Preference {
public:
    Preference(engine::Key key, T defaultValue = {})
        : key_(std::move(key)), defaultValue_(std::move(defaultValue)) {}
    /// For code outside of the module, which has no list of keys.
    template <typename Owner>
    static Preference Of(std::string_view member, T defaultValue = {}) {
        return {engine::Key(std::string(engine::NameOf<Owner>()) + "::" + std::string(member)),
                std::move(defaultValue)};
    }

    T Get() const;
    void Set(const T& value) const;
    bool Has() const { return NativePreference::HasKey(key_); }
    void Delete() const { NativePreference::DeleteKey(key_); }
    const engine::Key& Key() const { return key_; }

private:
    engine::Key key_;
    T defaultValue_;
};
