#include "module/QUVELO.Common/settings/Preference.h"

#include "engine/base/Text.h"

using engine::Date;
using engine::Preferences;
using engine::Text;

template <>
std::string Preference<std::string>::Get() const {
    return Preferences::Text(key_, defaultValue_);
}
template <>
void Preference<std::string>::Set(const std::string& value) const {
    Preferences::SetText(key_, value);
}

template <>
float Preference<float>::Get() const {
    return Preferences::Float(key_, defaultValue_);
}
template <>
void Preference<float>::Set(const float& value) const {
    Preferences::SetFloat(key_, value);
}

template <>
int32_t Preference<int32_t>::Get() const {
    return Preferences::Int(key_, defaultValue_);
}
template <>
void Preference<int32_t>::Set(const int32_t& value) const {
    Preferences::SetInt(key_, value);
}

template <>
bool Preference<bool>::Get() const {
    return Preferences::Int(key_, defaultValue_ ? 1 : 0) == 1;
}
template <>
void Preference<bool>::Set(const bool& value) const {
    Preferences::SetInt(key_, value ? 1 : 0);
}

/// As digits, which a float would not hold.
template <>
int64_t Preference<int64_t>::Get() const {
    return Text::Read<int64_t>(Preferences::Text(key_)).value_or(defaultValue_);
}
template <>
void Preference<int64_t>::Set(const int64_t& value) const {
    Preferences::SetText(key_, Text::Of(value));
}

/// As milliseconds since 1970 UTC.
template <>
Date Preference<Date>::Get() const {
    auto ms = Text::Read<int64_t>(Preferences::Text(key_));
    return ms ? Date::Local(*ms) : defaultValue_;
}
template <>
void Preference<Date>::Set(const Date& value) const {
    Preferences::SetText(key_, Text::Of(value.Ms()));
}
