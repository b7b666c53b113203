#include "module/app/room-common/TimeText.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace VezeZurozu::Net {

namespace {

int64_t Milliseconds(double seconds) {
    return std::isfinite(seconds) ? std::max<int64_t>(0, std::llround(seconds * 1000)) : 0;
}

std::string Two(int64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); }

}  // namespace

std::string TimeText::Minutes(double seconds, Hundredths hundredths) {
    int64_t time = Milliseconds(seconds);
    std::string text = Two(time / 60000) + ":" + Two(time / 1000 % 60);
    return hundredths == Hundredths::Yes ? text + "." + Two(time / 10 % 100) : text;
}

std::string TimeText::Clock(double seconds, Hundredths hundredths) {
    constexpr double most = 99 * 60 + 59.99;
    return Minutes(std::min(seconds, most), hundredths);
}

std::string TimeText::Hours(double seconds) {
    int64_t time = Milliseconds(seconds) / 1000;
    return Two(time / 3600) + ":" + Two(time / 60 % 60) + ":" + Two(time % 60);
}

std::string TimeText::HoursOfDay(double seconds) {
    int64_t time = Milliseconds(seconds) / 1000;
    return Two(time / 3600 % 24) + ":" + Two(time / 60 % 60);
}

}  // namespace VezeZurozu::Net
