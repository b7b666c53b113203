/*
 * Puts a probe before each step of the World's frame. The first probe of a frame reads all clocks,
 * each one notes the main thread's time, and EndFrame turns the differences into one JSON line. It
 * has to be called on the thread that runs the steps, as the thread clock is that of its caller.
 */
#include "host/FrameTimes.h"

#include <ctime>
#include <fstream>

#include "engine/base/Json.h"
#include "engine/base/Time.h"
#include "engine/world/World.h"

namespace {

double Milliseconds(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

/// Mesa gives its thread that name; the first one is the main context's.
clockid_t FindDriverClock() {
    int first = 0;
    for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
        std::ifstream file(thread.path() / "comm");
        std::string name;
        std::getline(file, name);
        int id = std::stoi(thread.path().filename());
        // The directory's order means nothing, so the lowest id is kept; 0 stands for none yet.
        if (name.ends_with(":gl0") && (first == 0 || id < first)) first = id;
    }
    // As the kernel counts the clocks of threads.
    constexpr int ofThread = 6;
    // The inverted id sits above three bits for the kind of clock: thread 1000 gives -8002.
    return first ? clockid_t(~unsigned(first) << 3 | ofThread) : 0;
}

/// 0 until it draws, or where it has no thread.
double DriverTime() {
    static clockid_t clock = 0;
    if (clock == 0) clock = FindDriverClock();
    return clock ? Milliseconds(clock) : 0;
}

// Rounds to the nearest tenth, for values from 0 up: 1.25 becomes 1.3.
double Tenths(double value) { return double(int64_t(value * 10 + 0.5)) / 10; }

}  // namespace

FrameTimes::Clocks FrameTimes::Clocks::Now() {
    return {Milliseconds(CLOCK_MONOTONIC), Milliseconds(CLOCK_THREAD_CPUTIME_ID), DriverTime(),
            Milliseconds(CLOCK_PROCESS_CPUTIME_ID)};
}

FrameTimes::FrameTimes(const std::filesystem::path& file) : file_(file) {
    // Steps returns a list of its own, so the probes added here don't get probes themselves.
    for (const std::string& name : engine::World::Steps()) {
        engine::World::InsertStep(name, "time of " + name, [this, name] {
            if (steps_.empty()) begin_ = Clocks::Now();
            steps_.push_back({name, Milliseconds(CLOCK_THREAD_CPUTIME_ID)});
        });
    }
}

void FrameTimes::EndFrame() {
    if (steps_.empty()) return;
    Clocks end = Clocks::Now();
    auto line = engine::Json::Object();
    line.Set("frame", int64_t(engine::Time::Frame()));
    line.Set("time", int64_t(engine::Time::Real() * 1000));
    line.Set("wall", Tenths(end.wall - begin_.wall));
    line.Set("main", Tenths(end.main - begin_.main));
    line.Set("driver", Tenths(end.driver - begin_.driver));
    line.Set("all", Tenths(end.all - begin_.all));
    auto steps = engine::Json::Object();
    for (size_t i = 0; i < steps_.size(); ++i) {
        // A step lasts until the next probe, the last one until the end: begins of 10 and 12 with
        // an end of 15 give 2 and 3.
        double next = i + 1 < steps_.size() ? steps_[i + 1].begin : end.main;
        double spent = Tenths(next - steps_[i].begin);
        if (spent >= 0.5) steps.Set(steps_[i].name, spent);
    }
    line.Set("steps", std::move(steps));
    steps_.clear();
    file_.Write(line.Write());
    file_.Check();
}
