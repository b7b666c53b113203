/*
 * Keeps timers and watches in two lists and asks them whenever RunTimers or RunWatches is called.
 * After and Every add a Timer, AddWatch adds a Watcher; RunAll walks a list, passes over what
 * began in the same frame, calls what still listens and drops what has ended once the walk is
 * over.
 */
#include "engine/scene/Waits.h"

#include <vector>

#include "engine/base/Log.h"
#include "engine/scene/Describe.h"

namespace engine {

namespace {

/// Something asked in every frame; `function` is not used, the identity and the owner are.
struct Timer : detail::Listener {
    double due;
    std::optional<double> period;
    // Time of the last call, or of the beginning; Fire hands over the difference to now.
    double last;
    uint64_t since;
    std::function<void(float)> call;
};
struct Watcher : detail::Listener {
    uint64_t since;
    std::function<bool()> ask;
};

struct Waits {
    std::vector<std::shared_ptr<Timer>> timers;
    std::vector<std::shared_ptr<Watcher>> watchers;
};
Global<Waits> waits;

Connection AddTimer(const Tracked& owner, double first, std::optional<double> period,
                    std::function<void(float)> call) {
    auto timer = std::make_shared<Timer>();
    timer->owner = owner.Place();
    timer->last = Time::Now();
    timer->due = Time::Now() + first;
    timer->period = period;
    timer->since = Time::Frame();
    timer->call = std::move(call);
    waits->timers.push_back(timer);
    return std::shared_ptr<detail::Listener>(timer);
}

void Fire(Timer& timer) {
    double now = Time::Now();
    float passed = float(now - timer.last);
    timer.last = now;
    if (!timer.period) {
        // Set before the call, so a timer that fires once has ended even if its function throws.
        timer.ended = true;
    } else {
        // Once a frame at most: what was missed is not made up for.
        timer.due = std::max(timer.due + *timer.period, now);
    }
    timer.call(passed);
}

/// Calls `step` for those that began in an earlier frame and still count; a failing one is asked again.
template <typename T, typename Step>
void RunAll(std::vector<std::shared_ptr<T>>& list, Step step) {
    bool anyEnded = false;
    // A step may add entries. They go to the end, beyond this count, and the list may move as it
    // grows, hence the index; `entry` stays valid because it lives behind its shared pointer.
    size_t count = list.size();
    for (size_t i = 0; i < count; ++i) {
        T& entry = *list[i];
        if (entry.since == Time::Frame()) continue;
        if (entry.Listens()) {
            try {
                step(entry);
            } catch (...) {
                Log::Error("a timer or watch of " + detail::Describe(entry.owner.Find()) +
                           " failed: " + detail::Describe(std::current_exception()));
            }
        }
        // Asked after the step, since the step itself may have ended the entry.
        anyEnded |= !list[i]->Listens();
    }
    if (anyEnded) std::erase_if(list, [](const auto& entry) { return !entry->Listens(); });
}

}  // namespace

Connection After(const Tracked& owner, double seconds, std::function<void()> call) {
    return AddTimer(owner, seconds, std::nullopt, [call = std::move(call)](float) { call(); });
}

Connection Every(const Tracked& owner, double period, std::function<void(float)> call,
                 std::optional<double> first) {
    return AddTimer(owner, first.value_or(period), period, std::move(call));
}

namespace detail {

Connection AddWatch(const Tracked& owner, std::function<bool()> ended) {
    auto watcher = std::make_shared<Watcher>();
    watcher->owner = owner.Place();
    watcher->since = Time::Frame();
    watcher->ask = std::move(ended);
    waits->watchers.push_back(watcher);
    return std::shared_ptr<Listener>(watcher);
}

void RunTimers() {
    if (!waits) return;
    RunAll(waits->timers, [](Timer& timer) {
        if (Time::Now() >= timer.due) Fire(timer);
    });
}

void RunWatches() {
    if (!waits) return;
    RunAll(waits->watchers, [](Watcher& watcher) {
        if (watcher.ask()) watcher.ended = true;
    });
}

}  // namespace detail

}  // namespace engine
