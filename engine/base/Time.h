#pragma once

#include <cstdint>

namespace engine {

/// The clocks. Frame clocks have one value for the whole frame and are the main thread's.
/// Moments are double, steps are float: subtract moments first, then cast.
class Time {
public:
    /// Game time: scaled, still during a pause; a frame counts at most a third of a second.
    static double Now();
    static float Delta();
    static float SmoothDelta();
    static double UnscaledNow();
    static float UnscaledDelta();
    static uint64_t Frame();

    /// Seconds since the start; runs on during a pause and while the device sleeps. Any thread.
    static double Real();
    /// Milliseconds since 1970 UTC. Any thread.
    static int64_t UtcMs();

    static float scale;
    /// Length of a fixed step in seconds.
    static float fixedStep;
};

namespace detail {
/// What drives the clocks. The World's frame loop and tests call these.
struct Clocks {
    static void Restart();
    /// Begins the next frame; `seconds` have passed since the last one.
    static void BeginFrame(double seconds);
    /// From now on `Real` and `UtcMs` stand still but for `Advance`.
    static void TakeInHand(int64_t utcMs);
    static bool InHand();
    static void Advance(double seconds);
    static void SetUtcMs(int64_t utcMs);
};
}  // namespace detail

}  // namespace engine
