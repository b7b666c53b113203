/*
 * Turns 100 ns ticks since year 1 into calendar parts and text, reads them back, and moves them
 * between UTC and the local zone. A date's ticks are what its own zone's clock shows, so its parts
 * need no offset, while a change of zone adds or subtracts the one ICU gives. PiecesOf cuts a
 * pattern into pieces, which PieceText and TimeSpan::Text write out and DateReader matches against
 * a text. The local zone is shared by the whole process: setting it changes what local dates mean
 * from then on, without changing their ticks.
 */
#include "engine/base/Date.h"

#include <unicode/timezone.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <map>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <vector>

#include "engine/base/Format.h"
#include "engine/base/Time.h"

namespace engine {

namespace {

using std::chrono::sys_days;
using std::chrono::year_month_day;

constexpr int64_t ticksPerMs = 10'000;
constexpr int64_t ticksPerSecond = 10'000'000;
constexpr int64_t ticksPerDay = 86'400 * ticksPerSecond;
constexpr sys_days firstDay = std::chrono::year(1) / 1 / 1;
// The last tick of year 9999, one before year 10000 begins.
constexpr int64_t lastTick =
    (sys_days(std::chrono::year(10'000) / 1 / 1) - firstDay).count() * ticksPerDay - 1;
// The first day counts negative from 1970, hence the minus.
constexpr int64_t epoch = -firstDay.time_since_epoch().count() * ticksPerDay;  // 1970 in ticks

year_month_day CalendarOf(int64_t ticks) {
    return firstDay + std::chrono::days(ticks / ticksPerDay);
}

int64_t ToMs(int64_t ticks) {
    int64_t since = ticks - epoch;
    // Rounds down, also before 1970: one tick before it, -1 / 10'000 is 0 and the negative
    // remainder takes it to -1. Plain division would put that tick into millisecond 0.
    return since / ticksPerMs - (since % ticksPerMs < 0);
}

/// Zones once used are never freed: another thread may still read one.
struct Zones {
    std::mutex lock;
    std::map<std::string, std::unique_ptr<icu::TimeZone>, std::less<>> known;
    std::atomic<const icu::TimeZone*> current = nullptr;
};
Zones& TheZones() {
    // Left alive at exit, when other threads or static destructors may still ask for the zone.
    static auto* zones = new Zones();
    return *zones;
}

const icu::TimeZone& CurrentZone() {
    // The pointer is null until a zone is set, so the first question detects the system's.
    if (!TheZones().current) Date::SetZone("");
    return *TheZones().current;
}

/// How far the local clock is ahead at a moment, which is given by the local clock or by that of UTC.
int64_t TicksAhead(int64_t ticks, bool byLocalClock) {
    int32_t raw = 0;
    int32_t summer = 0;
    UErrorCode error = U_ZERO_ERROR;
    // ICU answers in milliseconds, the standard offset and the summer time apart; the sum is what
    // the clock shows. For local time it expects the clock's reading counted as if it were UTC,
    // which is what ToMs makes of local ticks.
    CurrentZone().getOffset(double(ToMs(ticks)), byLocalClock, raw, summer, error);
    return int64_t(raw + summer) * ticksPerMs;
}

/// A run of one letter that stands for a part of the time, or text.
struct Piece {
    char letter = 0;
    size_t count = 0;
    std::string text;
};

// Each round takes a quoted text or a run of one character. With the date letters, "yyyy-MM"
// becomes y four times, the text "-" and M twice. Characters outside `letters` become text, with
// letter 0.
std::vector<Piece> PiecesOf(std::string_view pattern, std::string_view letters) {
    std::vector<Piece> pieces;
    while (!pattern.empty()) {
        Piece piece;
        if (detail::TakeQuoted(pattern, piece.text)) {
            pieces.push_back(piece);
            continue;
        }
        // The point moves into the text of the F piece, so ".FFF" is one piece with letter F,
        // count 3 and text ".".
        if (pattern.starts_with(".F")) piece.text = ".";  // shows only with the fraction
        pattern.remove_prefix(piece.text.size());
        char c = pattern[0];
        piece.count = std::min(pattern.find_first_not_of(c), pattern.size());
        if (letters.contains(c)) {
            piece.letter = c;
        } else {
            piece.text = pattern.substr(0, piece.count);
        }
        pattern.remove_prefix(piece.count);
        pieces.push_back(piece);
    }
    return pieces;
}

// Drops the sign, since the parts of a negative span are negative too and the caller shows one
// sign at most. Pads with zeros but never cuts: -3 with 2 gives "03", 123 with 2 gives "123".
std::string Digits(int64_t number, size_t least) {
    std::string digits = std::to_string(std::abs(number));
    digits.insert(0, std::max(least, digits.size()) - digits.size(), '0');
    return digits;
}

std::string FractionText(const Piece& piece, int64_t ticks) {
    // Cuts rather than rounds, and 7 digits are all there are: half a second is 5'000'000 ticks,
    // so "ff" shows "50".
    std::string digits = Digits(ticks % ticksPerSecond, 7).substr(0, piece.count);
    if (piece.letter == 'f') return digits;
    // F drops the zeros at the end, and the point as well when no digit is left.
    digits.erase(digits.find_last_not_of('0') + 1);
    return digits.empty() ? "" : piece.text + digits;
}

std::string ZoneText(const Date& date) {
    if (date.In() == Date::Zone::Utc) return "Z";
    int64_t minutes = TicksAhead(date.Ticks(), true) / ticksPerSecond / 60;
    // Both parts lose their sign in Digits: -330 minutes gives "-", 5 and 30, so "-05:30".
    return (minutes < 0 ? "-" : "+") + Digits(minutes / 60, 2) + ":" + Digits(minutes % 60, 2);
}

std::string PieceText(const Piece& piece, const Date& date) {
    bool isName = piece.count > 2 && (piece.letter == 'M' || piece.letter == 'd');
    if (isName) throw FormatError("months and days have no names here, only numbers");
    switch (piece.letter) {
        case 'y': return Digits(piece.count < 3 ? date.Year() % 100 : date.Year(), piece.count);
        case 'M': return Digits(date.Month(), piece.count);
        case 'd': return Digits(date.Day(), piece.count);
        case 'H': return Digits(date.Hour(), piece.count);
        // The clock of twelve hours has no 0: hour 0 gives 11 % 12 + 1 = 12, hour 13 gives 24 % 12
        // + 1 = 1.
        case 'h': return Digits((date.Hour() + 11) % 12 + 1, piece.count);
        case 'm': return Digits(date.Minute(), piece.count);
        case 's': return Digits(date.Second(), piece.count);
        // A single t shows "A" or "P".
        case 't': return std::string(date.Hour() < 12 ? "AM" : "PM").substr(0, piece.count);
        case 'f':
        case 'F': return FractionText(piece, date.Ticks());
        case 'K': return ZoneText(date);
        default: return piece.text;
    }
}

/// Takes apart a text by a pattern.
class DateReader {
public:
    // Holds a view, so the text must outlive the reader. The fields keep what was read, so each
    // reader serves one reading.
    explicit DateReader(std::string_view text) : text_(text) {}

    std::optional<Date> Read(const std::vector<Piece>& pieces, Date::Zone zone) {
        for (const Piece& piece : pieces) {
            if (!Take(piece)) return std::nullopt;
        }
        // Parts that the pattern doesn't name keep their defaults, the first day of year 1 at
        // midnight.
        year_month_day day{std::chrono::year(year_), std::chrono::month(unsigned(month_)),
                           std::chrono::day(unsigned(day_))};
        // Text left over fails here. The ranges are checked before the constructor below, which
        // would throw instead of giving no answer.
        bool fits =
            text_.empty() && year_ > 0 && day.ok() && hour_ < 24 && minute_ < 60 && second_ < 60;
        if (!fits) return std::nullopt;
        // With a stated offset the parts are first taken as if in UTC, then the offset is
        // subtracted: 01:00 on March 1 at +05:30 becomes 19:30 UTC the day before. The sum is held
        // within the years 1 to 9999.
        Date date =
            Date(year_, month_, day_, hour_, minute_, second_, ahead_ ? Date::Zone::Utc : zone);
        return date + TimeSpan::OfTicks(fraction_ - ahead_.value_or(0) * 60 * ticksPerSecond);
    }

private:
    bool Take(const Piece& piece) {
        switch (piece.letter) {
            // Years are read with four digits only; another count of y matches nothing.
            case 'y': return piece.count == 4 && TakeNumber(year_, 4);
            case 'M': return TakeNumber(month_, piece.count);
            case 'd': return TakeNumber(day_, piece.count);
            case 'H': return TakeNumber(hour_, piece.count);
            case 'm': return TakeNumber(minute_, piece.count);
            case 's': return TakeNumber(second_, piece.count);
            case 'f': return TakeFraction(piece.count);
            case 'F':
                // Without the point the fraction is simply absent, which is fine; after a point at
                // least one digit must follow, so "09.Z" fails.
                if (!text_.starts_with(piece.text)) return true;
                text_.remove_prefix(piece.text.size());
                return TakeFraction(CountDigits());
            case 'K': return TakeZone();
            case 0: return TakeText(piece.text);
            // Reached by h and t, which can be written but not read.
            default: throw FormatError(std::string("no date is read by \"") + piece.letter + "\"");
        }
    }
    size_t CountDigits() const {
        return std::min(text_.find_first_not_of("0123456789"), text_.size());
    }
    bool TakeText(std::string_view expected) {
        bool found = text_.starts_with(expected);
        if (found) text_.remove_prefix(expected.size());
        return found;
    }
    /// Exactly so many digits; for 1 also two.
    bool TakeNumber(int& number, size_t count) {
        // "M" takes "3" as well as "12". Digits beyond the count stay for the next piece, so
        // "yyyyMMdd" works without separators.
        if (count == 1 && CountDigits() > 1) count = 2;
        if (CountDigits() < count) return false;
        number = std::stoi(std::string(text_.substr(0, count)));
        text_.remove_prefix(count);
        return true;
    }
    bool TakeFraction(size_t count) {
        if (count == 0 || CountDigits() < count) return false;
        // Digits after the seventh are consumed but dropped, and missing ones filled with zeros:
        // "5" becomes 5'000'000 ticks.
        std::string digits(text_.substr(0, std::min(count, size_t(7))));
        digits.resize(7, '0');
        fraction_ = std::stoi(digits);
        text_.remove_prefix(count);
        return true;
    }
    /// None, "Z", "+09", "+0900" or "+09:00".
    bool TakeZone() {
        // The offset stays unset, which is different from 0: the date is then in the zone the
        // caller asked for, not in UTC.
        if (text_.empty()) return true;
        if (TakeText("Z") || TakeText("z")) {
            ahead_ = 0;
            return true;
        }
        bool behind = TakeText("-");
        int hours = 0;
        int minutes = 0;
        if (!(behind || TakeText("+")) || !TakeNumber(hours, 2)) return false;
        // The colon may be missing, so the result doesn't matter.
        TakeText(":");
        // Whatever follows the hours must be minutes, so a numeric zone has to end the text.
        if (!text_.empty() && !TakeNumber(minutes, 2)) return false;
        ahead_ = (behind ? -1 : 1) * (hours * 60 + minutes);
        // The furthest offset accepted is 14:59, either way.
        return hours < 15 && minutes < 60;
    }

    std::string_view text_;
    int year_ = 1;
    int month_ = 1;
    int day_ = 1;
    int hour_ = 0;
    int minute_ = 0;
    int second_ = 0;
    int64_t fraction_ = 0;
    std::optional<int> ahead_;  // minutes
};

constexpr std::string_view dateLetters = "yMdHhmstfFK";

}  // namespace

TimeSpan TimeSpan::OfSeconds(double seconds) { return OfMs(std::llround(seconds * 1000)); }

std::string TimeSpan::Text(std::string_view pattern) const {
    if (pattern.empty()) {
        // The sign goes in front once, as the patterns show none; days and fraction come only when
        // they aren't 0.
        return std::string(ticks_ < 0 ? "-" : "") + (Days() ? Text("d.") : "") +
               Text(ticks_ % ticksPerSecond ? "hh:mm:ss.fffffff" : "hh:mm:ss");
    }
    std::string text;
    for (const Piece& piece : PiecesOf(pattern, "dhmsfF")) {
        switch (piece.letter) {
            case 'd': text += Digits(Days(), piece.count); break;
            case 'h': text += Digits(Hours(), piece.count); break;
            case 'm': text += Digits(Minutes(), piece.count); break;
            case 's': text += Digits(Seconds(), piece.count); break;
            case 0: text += piece.text; break;
            default: text += FractionText(piece, ticks_);
        }
    }
    return text;
}

Date::Date(int year, int month, int day, int hour, int minute, int second, Zone zone)
    : zone_(zone) {
    year_month_day date{std::chrono::year(year), std::chrono::month(unsigned(month)),
                        std::chrono::day(unsigned(day))};
    auto within = [](int part, int end) { return part >= 0 && part < end; };
    // Year 0 exists for std::chrono but not here, and a leap second, 60, is refused.
    if (!date.ok() || year < 1 || year > 9999 || !within(hour, 24) || !within(minute, 60) ||
        !within(second, 60)) {
        throw std::invalid_argument("the calendar has no such date");
    }
    int64_t seconds = (hour * 60 + minute) * 60 + second;
    ticks_ = (sys_days(date) - firstDay).count() * ticksPerDay + seconds * ticksPerSecond;
}

Date Date::OfTicks(int64_t ticks, Zone zone) {
    Date date;
    // Each date made from ticks passes here, so sums and zone changes that leave the range stop at
    // its ends instead of throwing.
    date.ticks_ = std::clamp(ticks, int64_t(0), lastTick);
    date.zone_ = zone;
    return date;
}

Date Date::Utc(int64_t ms) {
    // Clamped before the multiplication, which would overflow for the largest milliseconds.
    return OfTicks(std::clamp(ms, ToMs(0), ToMs(lastTick)) * ticksPerMs + epoch, Zone::Utc);
}
Date Date::Local(int64_t ms) { return Utc(ms).ToLocal(); }
Date Date::Now() { return Local(Time::UtcMs()); }
Date Date::UtcNow() { return Utc(Time::UtcMs()); }

std::optional<Date> Date::Read(std::string_view text) {
    std::string trimmed = engine::Text::Trim(text);
    // A space between date and time, at index 10 after "yyyy-MM-dd", is as good as the T.
    if (trimmed.size() > 10 && trimmed[10] == ' ') trimmed[10] = 'T';
    // Each pattern must use up the whole text, so at most one fits.
    for (auto pattern : {"yyyy-MM-dd", "yyyy-MM-ddTHH:mm:ss.FK", "yyyy-MM-ddTHH:mmK"}) {
        if (auto date = Read(trimmed, pattern)) return date;
    }
    return std::nullopt;
}

std::optional<Date> Date::Read(std::string_view text, std::string_view pattern, Zone zone) {
    return DateReader(text).Read(PiecesOf(pattern, dateLetters), zone);
}

std::string Date::Text(std::string_view pattern) const {
    std::string text;
    for (const Piece& piece : PiecesOf(pattern, dateLetters)) text += PieceText(piece, *this);
    return text;
}

int Date::Year() const { return int(CalendarOf(ticks_).year()); }
int Date::Month() const { return int(unsigned(CalendarOf(ticks_).month())); }
int Date::Day() const { return int(unsigned(CalendarOf(ticks_).day())); }
// The first day of year 1 was a Monday, so 0 days have to give 1.
int Date::DayOfWeek() const { return int((ticks_ / ticksPerDay + 1) % 7); }
TimeSpan Date::SinceMidnight() const { return TimeSpan::OfTicks(ticks_ % ticksPerDay); }

Date Date::ToUtc() const {
    // The offset is looked up by the local clock, as these ticks show it; ToLocal has UTC ticks
    // and looks it up by those.
    return zone_ == Zone::Utc ? *this : OfTicks(ticks_ - TicksAhead(ticks_, true), Zone::Utc);
}
Date Date::ToLocal() const {
    return zone_ == Zone::Local ? *this : OfTicks(ticks_ + TicksAhead(ticks_, false), Zone::Local);
}
int64_t Date::Ms() const { return ToMs(ToUtc().ticks_); }

TimeSpan operator-(Date a, Date b) {
    // By the clocks, 1:00 and 4:00 are three hours apart even on the day summer time begins, when
    // only two pass. Comparisons build on this difference.
    if (a.zone_ == b.zone_) return TimeSpan::OfTicks(a.ticks_ - b.ticks_);
    return TimeSpan::OfTicks(a.ToUtc().ticks_ - b.ToUtc().ticks_);
}

void Date::SetZone(std::string_view name) {
    Zones& zones = TheZones();
    std::lock_guard guard(zones.lock);
    // A new name leaves an empty slot that is filled below once. The system's zone, under "", is
    // therefore detected a single time and kept.
    auto& zone = zones.known[std::string(name)];
    if (!zone) {
        zone.reset(name.empty()
                       ? icu::TimeZone::detectHostTimeZone()
                       : icu::TimeZone::createTimeZone(icu::UnicodeString::fromUTF8(name)));
    }
    // Set only when the zone is complete, since readers follow the pointer without the lock.
    zones.current = zone.get();
}

std::string Date::ZoneName() {
    icu::UnicodeString id;
    std::string name;
    CurrentZone().getID(id).toUTF8String(name);
    return name;
}

}  // namespace engine
