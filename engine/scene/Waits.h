#pragma once

#include <functional>
#include <optional>
#include <type_traits>
#include <utility>

#include "engine/base/Event.h"
#include "engine/base/Time.h"
#include "engine/scene/Routine.h"

namespace engine {

// What a routine can await, besides routines, handles, answers and any object with `bool Waiting()`.

struct NextFrame {
    bool asked = false;
    bool Waiting() { return !std::exchange(asked, true); }
};
/// Goes on in the next fixed step, before the simulation.
struct FixedStep : NextFrame {
    static constexpr WaitStep step = WaitStep::FixedStep;
};
/// Goes on when this frame's picture is complete.
struct EndOfFrame : NextFrame {
    static constexpr WaitStep step = WaitStep::EndOfFrame;
};

/// Game time, and in any case until the next frame. Awaited again, it starts anew.
class Seconds {
public:
    explicit Seconds(double seconds) : seconds_(seconds) {}
    bool Waiting() { return Lasts(Time::Now()); }

protected:
    bool Lasts(double now) {
        if (!until_) {
            until_ = now + seconds_;
            return true;
        }
        if (now < *until_) return true;
        until_.reset();
        return false;
    }

private:
    double seconds_;
    std::optional<double> until_;
};
/// Runs on during a pause and at any time scale.
class RealSeconds : public Seconds {
public:
    using Seconds::Seconds;
    bool Waiting() { return Lasts(Time::Real()); }
};

template <typename Test>
struct While {
    explicit While(Test test) : test(std::move(test)) {}
    bool Waiting() { return test(); }
    Test test;
};
template <typename Test>
struct Until {
    explicit Until(Test test) : test(std::move(test)) {}
    bool Waiting() { return !test(); }
    Test test;
};

/// Calls once, at the earliest in the next frame, after the `OnStart`s of that frame; in game time.
Connection After(const Tracked& owner, double seconds, std::function<void()> call);
/// Calls with the seconds that really passed, at most once a frame; period 0 is every frame.
Connection Every(const Tracked& owner, double period, std::function<void(float seconds)> call,
                 std::optional<double> first = std::nullopt);

enum class First : bool { Tell, Skip };

namespace detail {
/// `changed` tells whether the value differs from the last one; asked once a frame.
Connection AddWatch(const Tracked& owner, std::function<bool()> ended);
}  // namespace detail

/// Hands over the first value in this call, then each different one. Compare plain values, build texts
/// in `changed`.
template <typename Read, typename Changed>
Connection Watch(const Tracked& owner, Read read, Changed changed, First first = First::Tell) {
    auto last = read();
    if (first == First::Tell) changed(last);
    return detail::AddWatch(owner, [read = std::move(read), changed = std::move(changed),
                                    last = std::move(last)]() mutable {
        auto value = read();
        if (value == last) return false;
        last = std::move(value);
        changed(last);
        return false;
    });
}

/// Ends with the first value that passes the test, which may be the present one.
template <typename Read, typename Test, typename Call>
Connection WatchOnce(const Tracked& owner, Read read, Test test, Call call) {
    auto ask = [read = std::move(read), test = std::move(test), call = std::move(call)]() mutable {
        auto value = read();
        if (!test(value)) return false;
        call(value);
        return true;
    };
    if (ask()) return {};
    return detail::AddWatch(owner, std::move(ask));
}

namespace detail {
/// Timers, then watches, in the order begun.
void RunTimers();
void RunWatches();
}  // namespace detail

}  // namespace engine
