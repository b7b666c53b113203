#pragma once

#include <pthread.h>

#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

namespace engine {

/// Stops work that takes too long, and ends it when it doesn't stop. It counts the time that the working thread really
/// had, so a busy machine stops nobody. Its own thread sleeps on between calls: waking it for each would cost 5 µs.
class ScriptTime {
public:
    /// `stop` is called on another thread, between `Begin` and `End`: again and again, since work that was stopped may
    /// go on with something else.
    explicit ScriptTime(std::function<void()> stop);
    ~ScriptTime();

    void Begin(double most);
    struct Work {
        double seconds = 0;
        bool stopped = false;
    };
    Work End();
    /// Asking hasn't helped for a second: from now on the thread is interrupted, and nobody is asked any more.
    const std::atomic<bool>& IsEndless() const { return endless_; }

private:
    void Watch();

    const std::function<void()> stop_;
    std::mutex lock_;
    std::condition_variable wake_;
    bool working_ = false;
    bool stopped_ = false;
    std::atomic<bool> endless_ = false;
    bool ends_ = false;
    bool asleep_ = false;
    double begun_ = 0;
    double most_ = 0;
    clockid_t clock_ = 0;
    pthread_t worker_ = 0;
    std::thread thread_;
};

}  // namespace engine
