#pragma once

#include <atomic>
#include <mutex>

namespace VezeZurozu::Net {

/// Tells the server's time from when its first events came. Any thread.
class ServerTime {
public:
    static constexpr int AVERAGE_COUNT = 20;

    /// One more sample, unless there are enough: when the server sent it, in seconds since 1970.
    void SetCurrentTime(double timestamp);
    /// Seconds since 1970 by the server's clock; the device's clock before the first sample.
    double Now() const { return LocalNow() - latency_; }
    /// What an event takes to come, and how far the two clocks differ.
    double latency() const { return latency_; }

    static double LocalNow();

private:
    std::atomic<double> latency_ = 0;
    std::atomic<int> count_ = 0;
    std::mutex lock_;
    /// Under the lock.
    double sum_ = 0;
};

}  // namespace VezeZurozu::Net
