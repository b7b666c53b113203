#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Date.h"

/// Phrases for times, from the text tables.
class DateTimeExtension {
public:
    static engine::Date FromUnixTime(int64_t ms) { return engine::Date::Utc(ms); }
    /// Whole seconds since 1970 of what the clock shows, whatever its zone.
    static int64_t ToUnixTimeStamp(engine::Date time);
    /// How long ago a UTC date was.
    static std::string ToRelativeString(engine::Date utc);
    static std::string ToExpireDateString(engine::TimeSpan left);
    static std::string ToExpireDateShortString(engine::TimeSpan left);
    static std::string ToADExpireDateString(engine::TimeSpan left);
    /// "PM 03:20", so long after midnight.
    static std::string ToLocalTimeString(engine::TimeSpan sinceMidnight);
    static int TotalYears(engine::TimeSpan span);
    /// Beyond the whole years, 0 to 11.
    static int TotalMonth(engine::TimeSpan span);
    static int GetAge(engine::Date dateOfBirth);
    static bool IsPaymentAgreementRequiredAge(engine::Date dateOfBirth);
};
