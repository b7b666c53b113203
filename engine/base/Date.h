#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// A length of time in steps of 100 ns. Its parts all have the sign of the whole.
class TimeSpan {
public:
    constexpr TimeSpan() = default;
    static constexpr TimeSpan OfTicks(int64_t ticks) {
        TimeSpan span;
        span.ticks_ = ticks;
        return span;
    }
    static constexpr TimeSpan OfMs(int64_t ms) { return OfTicks(ms * 10'000); }
    /// To the millisecond.
    static TimeSpan OfSeconds(double seconds);
    static TimeSpan OfDays(double days) { return OfSeconds(days * 86'400); }

    constexpr int64_t Ticks() const { return ticks_; }
    constexpr int Days() const { return int(ticks_ / (86'400 * second)); }
    constexpr int Hours() const { return int(ticks_ / (3'600 * second) % 24); }
    constexpr int Minutes() const { return int(ticks_ / (60 * second) % 60); }
    constexpr int Seconds() const { return int(ticks_ / second % 60); }
    constexpr double TotalSeconds() const { return double(ticks_) / double(second); }
    constexpr double TotalDays() const { return TotalSeconds() / 86'400; }

    /// d h m s f with any other character as it is, like "hh:mm:ss.ff"; a pattern shows no sign.
    /// Without one "1.02:03:04.5000000", the days and the fraction only when there are some.
    std::string Text(std::string_view pattern = {}) const;

    friend constexpr TimeSpan operator+(TimeSpan a, TimeSpan b) {
        return OfTicks(a.ticks_ + b.ticks_);
    }
    friend constexpr TimeSpan operator-(TimeSpan a, TimeSpan b) {
        return OfTicks(a.ticks_ - b.ticks_);
    }
    friend constexpr TimeSpan operator-(TimeSpan a) { return OfTicks(-a.ticks_); }
    friend constexpr auto operator<=>(TimeSpan a, TimeSpan b) = default;

private:
    static constexpr int64_t second = 10'000'000;
    int64_t ticks_ = 0;
};

/// What a clock shows, in UTC or in the device's zone, from year 1 to 9999. Any thread.
class Date {
public:
    enum class Zone : uint8_t { Local, Utc };

    /// Midnight of the first day of year 1.
    Date() = default;
    /// Throws std::invalid_argument when the calendar has no such moment.
    Date(int year, int month, int day, int hour = 0, int minute = 0, int second = 0,
         Zone zone = Zone::Local);
    /// Of milliseconds since 1970 UTC.
    static Date Utc(int64_t ms);
    static Date Local(int64_t ms);
    static Date OfTicks(int64_t ticks, Zone zone);
    static Date Now();
    static Date UtcNow();

    /// ISO 8601: a date, or date and time. With a stated zone the answer is in UTC, else local.
    static std::optional<Date> Read(std::string_view text);
    /// Exactly as the pattern says; see `Text`.
    static std::optional<Date> Read(std::string_view text, std::string_view pattern,
                                    Zone zone = Zone::Local);
    /// yyyy MM dd HH hh mm ss f tt ("AM"), F (fraction, if any), K (zone); one letter for one digit
    /// where that will do. Quotes and a backslash keep letters as they are.
    std::string Text(std::string_view pattern = "MM/dd/yyyy HH:mm:ss") const;

    int Year() const;
    int Month() const;
    int Day() const;
    int Hour() const { return SinceMidnight().Hours(); }
    int Minute() const { return SinceMidnight().Minutes(); }
    int Second() const { return SinceMidnight().Seconds(); }
    /// Sunday is 0.
    int DayOfWeek() const;
    TimeSpan SinceMidnight() const;
    Date Midnight() const { return *this - SinceMidnight(); }

    Zone In() const { return zone_; }
    Date ToUtc() const;
    Date ToLocal() const;
    /// Milliseconds since 1970 UTC.
    int64_t Ms() const;
    /// What the clock shows, in steps of 100 ns since year 1.
    int64_t Ticks() const { return ticks_; }

    friend Date operator+(Date date, TimeSpan span) {
        return OfTicks(date.ticks_ + span.Ticks(), date.zone_);
    }
    friend Date operator-(Date date, TimeSpan span) { return date + -span; }
    /// Dates in one zone are compared by their clocks, others by the moment.
    friend TimeSpan operator-(Date a, Date b);
    friend std::strong_ordering operator<=>(Date a, Date b) { return a - b <=> TimeSpan(); }
    friend bool operator==(Date a, Date b) { return a - b == TimeSpan(); }

    /// The device's zone, like "Asia/Seoul"; the system's own unless set.
    static void SetZone(std::string_view name);
    static std::string ZoneName();

private:
    int64_t ticks_ = 0;
    Zone zone_ = Zone::Local;
};

}  // namespace engine
