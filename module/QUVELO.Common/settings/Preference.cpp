/*
 * Turns each supported type into one of the three forms that `NativePreference` stores: int, float
 * or text. Each `Get` must read the form its `Set` writes, and settings already on phones depend
 * on these forms. Since all pass through `NativePreference`, values belong to the user signed in
 * at the moment of the call.
 */
#include "module/QUVELO.Common/settings/Preference.h"

#include "engine/base/Text.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

using engine::Date;
using engine::Text;

template <>
std::string Preference<std::string>::Get() const {
    return NativePreference::GetString(key_, defaultValue_);
}
template <>
void Preference<std::string>::Set(const std::string& value) const {
    NativePreference::SetString(key_, value);
}

template <>
float Preference<float>::Get() const {
    return NativePreference::GetFloat(key_, defaultValue_);
}
template <>
void Preference<float>::Set(const float& value) const {
    NativePreference::SetFloat(key_, value);
}

template <>
int32_t Preference<int32_t>::Get() const {
    return NativePreference::GetInt(key_, defaultValue_);
}
template <>
void Preference<int32_t>::Set(const int32_t& value) const {
    NativePreference::SetInt(key_, value);
}

template <>
bool Preference<bool>::Get() const {
    // Only 1 is true. A stored 2 reads as false, even where the default is true.
    return NativePreference::GetInt(key_, defaultValue_ ? 1 : 0) == 1;
}
template <>
void Preference<bool>::Set(const bool& value) const {
    NativePreference::SetInt(key_, value ? 1 : 0);
}

/// As digits, which a float would not hold.
template <>
int64_t Preference<int64_t>::Get() const {
    // Missing and unreadable texts both give the default: with a default of 5, a stored "x" reads
    // as 5.
    return Text::Read<int64_t>(NativePreference::GetString(key_)).value_or(defaultValue_);
}
template <>
void Preference<int64_t>::Set(const int64_t& value) const {
    NativePreference::SetString(key_, Text::Of(value));
}

/// As milliseconds since 1970 UTC.
template <>
Date Preference<Date>::Get() const {
    auto ms = Text::Read<int64_t>(NativePreference::GetString(key_));
    // Only the moment is stored, not its zone, so the same value shows another hour once the zone
    // changes.
    return ms ? Date::Local(*ms) : defaultValue_;
}
template <>
void Preference<Date>::Set(const Date& value) const {
    NativePreference::SetString(key_, Text::Of(value.Ms()));
}
