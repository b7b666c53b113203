#pragma once

#include <string>

namespace VezeZurozu::Net {

/// Lengths of time as games show them, from seconds: to the millisecond, then cut.
class TimeText {
public:
    enum class Hundredths : bool { No, Yes };
    /// "05:07.31", "100:00".
    static std::string Minutes(double seconds, Hundredths hundredths = Hundredths::No);
    /// 99 minutes at most; the seconds go on.
    static std::string Clock(double seconds, Hundredths hundredths = Hundredths::No);
    /// "25:01:01".
    static std::string Hours(double seconds);
    /// "06:15": besides whole days.
    static std::string HoursOfDay(double seconds);
};

}  // namespace VezeZurozu::Net
