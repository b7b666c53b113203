/*
 * Measures work by the processor time of the thread that called `Begin`. A second thread sleeps
 * until the limit, then calls `stop_` about every 5 ms, and after one more second of the worker's
 * time interrupts it through `ScriptStack` instead. `stop_` runs under `lock_`, so once `End` has
 * returned, none comes for that work.
 */
#include "engine/script/ScriptTime.h"

#include <time.h>

#include <chrono>

#include "engine/script/ScriptStack.h"

namespace engine {

namespace {

double Seconds(clockid_t clock) {
    timespec now{};
    clock_gettime(clock, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

}  // namespace

// `thread_` is the last member, so all that `Watch` uses is set up before it starts.
ScriptTime::ScriptTime(std::function<void()> stop)
    : stop_(std::move(stop)), thread_([this] { Watch(); }) {}

ScriptTime::~ScriptTime() {
    {
        std::lock_guard guard(lock_);
        ends_ = true;
    }
    wake_.notify_one();
    thread_.join();
}

void ScriptTime::Begin(double most) {
    std::lock_guard guard(lock_);
    worker_ = pthread_self();
    pthread_getcpuclockid(worker_, &clock_);
    begun_ = Seconds(clock_);
    most_ = most;
    working_ = true;
    stopped_ = false;
    endless_ = false;
    // If it isn't asleep, it is in a timed wait and finds the new work by itself.
    if (asleep_) wake_.notify_one();
}

ScriptTime::Work ScriptTime::End() {
    std::lock_guard guard(lock_);
    working_ = false;
    return {Seconds(clock_) - begun_, stopped_};
}

void ScriptTime::Watch() {
    using std::chrono::duration;
    constexpr double patience = 1;
    constexpr std::chrono::milliseconds betweenQuestions(5), betweenInterruptions(1);
    std::unique_lock guard(lock_);
    const auto isOver = [this] { return ends_ || !working_; };
    while (!ends_) {
        if (!working_) {
            // Woken a last time after a call, it sleeps until the next one.
            asleep_ = true;
            wake_.wait(guard, [this] { return ends_ || working_; });
            asleep_ = false;
            continue;
        }
        const double left = most_ - (Seconds(clock_) - begun_);
        if (left > 0) {
            // `End` doesn't cut this wait short. A thread's processor time never outruns real
            // time, so it isn't too long.
            wake_.wait_for(guard, duration<double>(left), [this] { return ends_; });
        } else if (left > -patience) {
            stopped_ = true;
            stop_();
            wake_.wait_for(guard, betweenQuestions, isOver);
        } else {
            // Who leaves may hold what `stop_` would wait for.
            endless_ = true;
            ScriptStack::Interrupt(worker_);
            wake_.wait_for(guard, betweenInterruptions, isOver);
        }
    }
}

}  // namespace engine
