/*
 * Writes lengths of time as text. Seconds are rounded once to whole milliseconds, and integer
 * division then cuts out each part.
 */
#include "module/app/room-common/TimeText.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace VezeZurozu::Net {

namespace {

int64_t Milliseconds(double seconds) {
    // Infinite, undefined and negative lengths all become 0.
    return std::isfinite(seconds) ? std::max<int64_t>(0, std::llround(seconds * 1000)) : 0;
}

std::string Two(int64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); }

std::string MinutesAndSeconds(int64_t time, int64_t mostMinutes, TimeText::Hundredths hundredths) {
    // For 307320 ms the minutes are 5, the seconds 307 % 60 = 7 and the hundredths 30732 % 100 =
    // 32: "05:07.32".
    std::string text = Two(std::min(time / 60000, mostMinutes)) + ":" + Two(time / 1000 % 60);
    return hundredths == TimeText::Hundredths::Yes ? text + "." + Two(time / 10 % 100) : text;
}

}  // namespace

std::string TimeText::Minutes(double seconds, Hundredths hundredths) {
    return MinutesAndSeconds(Milliseconds(seconds), std::numeric_limits<int64_t>::max(),
                             hundredths);
}

std::string TimeText::Clock(double seconds, Hundredths hundredths) {
    return MinutesAndSeconds(Milliseconds(seconds), 99, hundredths);
}

std::string TimeText::Hours(double seconds) {
    int64_t time = Milliseconds(seconds) / 1000;
    return Two(time / 3600) + ":" + Two(time / 60 % 60) + ":" + Two(time % 60);
}

std::string TimeText::HoursOfDay(double seconds) {
    int64_t time = Milliseconds(seconds) / 1000;
    // 108900 seconds are 30 hours and 15 minutes; 30 % 24 leaves 6, so "06:15".
    return Two(time / 3600 % 24) + ":" + Two(time / 60 % 60);
}

}  // namespace VezeZurozu::Net
