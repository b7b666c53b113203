/*
 * Keeps two sorts of time. The frame clock stands still between calls of BeginFrame, so code
 * within one frame sees the same values. The live clocks, real seconds and UTC milliseconds,
 * follow the device until TakeInHand; from then on they stand until Advance or SetUtcMs moves
 * them, and Restart lets them run again.
 */
#include "engine/base/Time.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <ctime>

namespace engine {

float Time::scale = 1;
float Time::fixedStep = 0.02f;

namespace {

// A longer frame counts as this long: after a stall of 2 seconds both frame times move on by a
// third of a second.
constexpr double longestFrame = 1.0 / 3;

struct FrameClock {
    double now = 0;
    double unscaledNow = 0;
    float delta = 0;
    float unscaledDelta = 0;
    float smoothDelta = 0;
    uint64_t frame = 0;
};
// Neither atomic nor locked, so it must not be read on another thread while BeginFrame writes it.
FrameClock frameClock;

/// Live clocks, read by any thread. In hand (tests), time is what was set and advanced.
std::atomic<bool> inHand = false;
std::atomic<double> realInHand = 0;
std::atomic<int64_t> utcInHand = 0;
std::atomic<int64_t> utcOffset = 0;

/// Seconds; also those that the device sleeps, which the steady clock leaves out.
double Monotonic() {
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}
std::atomic<double> began = Monotonic();

int64_t SystemUtcMs() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

}  // namespace

double Time::Now() { return frameClock.now; }
float Time::Delta() { return frameClock.delta; }
float Time::SmoothDelta() { return frameClock.smoothDelta; }
double Time::UnscaledNow() { return frameClock.unscaledNow; }
float Time::UnscaledDelta() { return frameClock.unscaledDelta; }
uint64_t Time::Frame() { return frameClock.frame; }

double Time::Real() { return inHand ? realInHand.load() : Monotonic() - began; }

int64_t Time::UtcMs() { return inHand ? utcInHand.load() : SystemUtcMs() + utcOffset; }

namespace detail {

void Clocks::Restart() {
    frameClock = {};
    Time::scale = 1;
    Time::fixedStep = 0.02f;
    inHand = false;
    realInHand = 0;
    utcOffset = 0;
    // Real counts from here, so it begins again near 0.
    began = Monotonic();
}

void Clocks::BeginFrame(double seconds) {
    FrameClock& clock = frameClock;
    double passed = std::clamp(seconds, 0.0, longestFrame);
    ++clock.frame;
    clock.unscaledDelta = float(passed);
    clock.delta = float(passed * Time::scale);
    clock.unscaledNow += passed;
    clock.now += passed * Time::scale;
    // Moves a fifth of the way to the new delta: from 0.02 a frame of 0.03 gives 0.022. The first
    // frame has nothing to start from and takes its delta whole.
    clock.smoothDelta = clock.frame == 1
                            ? clock.delta
                            : clock.smoothDelta + 0.2f * (clock.delta - clock.smoothDelta);
}

void Clocks::TakeInHand(int64_t utcMs) {
    realInHand = 0;
    utcInHand = utcMs;
    // Set last, so a thread that sees it also finds the values stored above.
    inHand = true;
}

bool Clocks::InHand() { return inHand; }

void Clocks::Advance(double seconds) {
    // Whole milliseconds of the sum, so that many small steps lose nothing.
    double before = realInHand;
    double after = before + seconds;
    // Two steps of 0.0006 seconds add 0 and then 1 - 0 = 1 millisecond; cut off singly, both would
    // add 0.
    utcInHand += int64_t(after * 1000) - int64_t(before * 1000);
    realInHand = after;
}

void Clocks::SetUtcMs(int64_t utcMs) {
    if (inHand) {
        utcInHand = utcMs;
    } else {
        // Keeps the distance to the device's clock, so UTC runs on from the given time.
        utcOffset = utcMs - SystemUtcMs();
    }
}

}  // namespace detail

}  // namespace engine
