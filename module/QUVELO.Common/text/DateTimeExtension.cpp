/*
 * Turns dates and spans into phrases from the text tables, and works out whole years, months and
 * ages. The phrase methods try units from large to small and pass the parts of the span to the
 * text of the first that fits.
 */
#include "module/QUVELO.Common/text/DateTimeExtension.h"

#include <cmath>

#include "module/QUVELO.Common/text/Localization.h"

using engine::Date;
using engine::TimeSpan;

int64_t DateTimeExtension::ToUnixTimeStamp(Date time) {
    // Relabels the clock reading as UTC without converting it: 09:00 on 1 January 1970 gives
    // 32,400 in whatever zone it was.
    return int64_t((Date::OfTicks(time.Ticks(), Date::Zone::Utc) - Date::Utc(0)).TotalSeconds());
}

std::string DateTimeExtension::ToRelativeString(Date utc) {
    TimeSpan ago = Date::UtcNow() - Date::OfTicks(utc.Ticks(), Date::Zone::Utc);
    // The size alone picks the unit; the limits are a minute, an hour, a day and 30 days. 5,400
    // seconds lie below a day and show 1 hour.
    double seconds = std::abs(ago.TotalSeconds());
    if (seconds < 60) return Localization::Get("COMMON_SECOND", ago.Seconds());
    if (seconds < 3'600) return Localization::Get("COMMON_MINUTE", ago.Minutes());
    if (seconds < 86'400) return Localization::Get("COMMON_HOUR", ago.Hours());
    if (seconds < 2'592'000) return Localization::Get("COMMON_DAY", ago.Days());
    return Localization::Get("COMMON_LONGTIME");
}

std::string DateTimeExtension::ToExpireDateString(TimeSpan left) {
    int days = left.Days();
    int hours = left.Hours();
    int minutes = left.Minutes();
    // 26 and a half hours give 1 day and 2 hours; the minutes are dropped.
    if (days >= 1) return Localization::Get("COMMON_RESTTIME_DAYHR", days, hours);
    if (days == 0 && hours >= 1) return Localization::Get("COMMON_RESTTIME_HRMIN", hours, minutes);
    if (days == 0 && hours == 0 && minutes >= 1) {
        return Localization::Get("COMMON_RESTTIME_MINSEC_LEFT", minutes, left.Seconds());
    }
    return Localization::Get("COMMON_RESTTIME_SEC_LEFT", left.Seconds());
}

std::string DateTimeExtension::ToExpireDateShortString(TimeSpan left) {
    if (left.Days() >= 1) return Localization::Get("SHOP_COLOR_PICKER_DATE", left.Days());
    if (left.Days() == 0 && left.Hours() >= 1) {
        return Localization::Get("SHOP_COLOR_PICKER_HOUR", left.Hours());
    }
    // Less than a minute shows as 0 minutes.
    return Localization::Get("SHOP_COLOR_PICKER_MINUTE", left.Minutes());
}

std::string DateTimeExtension::ToADExpireDateString(TimeSpan left) {
    // The last pause of a day begins with a whole hour, which the texts have no place for.
    int minutes = int(left.TotalSeconds() / 60);
    // Counts minutes across hours: 3,605 seconds give 60 minutes and 5 seconds.
    if (minutes >= 1) return Localization::Get("SCRATCH_NEXT_AD", minutes, left.Seconds());
    return Localization::Get("SCRATCH_NEXT_AD_SEC_ONLY", left.Seconds());
}

std::string DateTimeExtension::ToLocalTimeString(TimeSpan sinceMidnight) {
    return (Date() + sinceMidnight).Text("tt hh:mm");
}

// The empty date is the first day of year 1, hence the minus 1 here and for the month. 400 days
// lead to 5 February of year 2: 1 year and 1 month.
int DateTimeExtension::TotalYears(TimeSpan span) { return (Date() + span).Year() - 1; }
int DateTimeExtension::TotalMonth(TimeSpan span) { return (Date() + span).Month() - 1; }

int DateTimeExtension::GetAge(Date dateOfBirth) {
    // Dates become numbers like 20240614, and dividing their difference by 10,000 leaves full
    // years. Born 20000615, one has 239,999 on 20240614, so 23, and 240,000 a day later, so 24.
    auto digits = [](Date date) { return (date.Year() * 100 + date.Month()) * 100 + date.Day(); };
    return (digits(Date::Now()) - digits(dateOfBirth)) / 10'000;
}

bool DateTimeExtension::IsPaymentAgreementRequiredAge(Date dateOfBirth) {
    constexpr int fullAge = 19;
    // At 18 it is still required, from the 19th birthday on no longer.
    return GetAge(dateOfBirth) < fullAge;
}
