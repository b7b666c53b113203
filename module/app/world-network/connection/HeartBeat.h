#pragma once

#include <atomic>
#include <functional>
#include <limits>
#include <string>

#include "module/app/world-protocol/Forward.h"

namespace VezeZurozu::Net {

class ServerTime;

/// Watches one stream: when the next ping is due, and whether the server has been silent for too long.
/// Every event counts as a sign of life. All for the main thread but `Receive`.
class HeartBeat {
public:
    /// In seconds of real time.
    struct Times {
        double ping = 2;
        /// Silence allowed while the application runs, and across a pause.
        double play = 5;
        double pause = 60;
    };
    /// Takes short records for the server; main thread.
    using Log = std::function<void(const std::string& id, int value)>;

    HeartBeat(const Times& times, Log log) : times_(times), log_(std::move(log)) {}

    /// The stream is open: twice the usual silence is allowed until the first event.
    void ResetPong();
    void StopPong();
    void StopPing() { pingDeadline_ = stopped; }

    /// On the reading thread, with a heartbeat event, which then carries the time of its arrival.
    void Receive(qwpb::DivisionEvent& event, const ServerTime& serverTime);
    /// The same event in its turn.
    void Process(const qwpb::DivisionEvent& event);
    void ExtendTimeout();

    /// Whether the server has been silent too long, told once. The time that the frame took to handle its
    /// events is no silence; heartbeats that wait in the queue put it off.
    bool CheckOnPlay(double frameTook);
    /// Whether it was while the application was paused.
    bool CheckOnPause() const;
    /// Whether a ping is due; the next one is later then.
    bool TakePing();

private:
    static constexpr double stopped = std::numeric_limits<double>::max();
    void TellDelay(const std::string& id, double delay, double now, double sent) const;

    Times times_;
    Log log_;
    double pingDeadline_ = -stopped;
    double pongDeadlinePlay_ = stopped;
    double pongDeadlinePause_ = stopped;
    /// Heartbeats received and not yet processed.
    std::atomic<int> waiting_ = 0;
    /// Late ones: on the reading thread's side and on ours.
    int receivedLate_ = 0;
    int processedLate_ = 0;
};

}  // namespace VezeZurozu::Net
