#include "engine/script/ScriptTime.h"

#include <pthread.h>
#include <time.h>

#include <chrono>

namespace engine {

namespace {

double Seconds(clockid_t clock) {
    timespec now{};
    clock_gettime(clock, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

}  // namespace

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
    pthread_getcpuclockid(pthread_self(), &clock_);
    begun_ = Seconds(clock_);
    most_ = most;
    working_ = true;
    stopped_ = false;
    if (asleep_) wake_.notify_one();
}

ScriptTime::Work ScriptTime::End() {
    std::lock_guard guard(lock_);
    working_ = false;
    return {Seconds(clock_) - begun_, stopped_};
}

void ScriptTime::Watch() {
    std::unique_lock guard(lock_);
    while (!ends_) {
        if (!working_ || stopped_) {
            // Woken a last time after a call, it sleeps until the next one.
            asleep_ = true;
            wake_.wait(guard, [this] { return ends_ || (working_ && !stopped_); });
            asleep_ = false;
            continue;
        }
        const double left = most_ - (Seconds(clock_) - begun_);
        if (left <= 0) {
            stopped_ = true;
            stop_();
            continue;
        }
        wake_.wait_for(guard, std::chrono::duration<double>(left), [this] { return ends_; });
    }
}

}  // namespace engine
