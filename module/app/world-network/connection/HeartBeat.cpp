/*
 * Measures silence on a stream with deadlines in real time. A heartbeat passes through Receive on
 * the reading thread, which stamps and counts it, and later through Process, which moves the
 * deadlines on and counts it off. CheckOnPlay uses that count to tell a silent server from a queue
 * that is behind.
 */
#include "module/app/world-network/connection/HeartBeat.h"

#include "engine/base/Answer.h"
#include "engine/base/Format.h"
#include "engine/base/Time.h"
#include "module/QUVELO.Common/content/Velnar.h"
#include "module/app/world-network/connection/NetworkErrorCodes.h"
#include "module/app/world-network/connection/ServerTime.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net {

namespace {

/// One in a hundred is told, from the second on, so that a slow connection doesn't flood the logs.
bool IsTold(int& late) { return late++ % 100 == 1; }

// A stopped deadline stays stopped, so an event that comes late can't start the watch again;
// ResetPong does that.
void Extend(double& deadline, double stopped, double seconds) {
    if (deadline != stopped) deadline = engine::Time::Real() + seconds;
}

}  // namespace

void HeartBeat::ResetPong() {
    pongDeadlinePlay_ = engine::Time::Real() + 2 * times_.play;
    pongDeadlinePause_ = engine::Time::Real() + 2 * times_.pause;
}

void HeartBeat::StopPong() { pongDeadlinePlay_ = pongDeadlinePause_ = stopped; }

void HeartBeat::Receive(qwpb::DivisionEvent& event, const ServerTime& serverTime) {
    double now = serverTime.Now();
    double delay = now - event.ts();
    if (delay >= times_.play && IsTold(receivedLate_)) {
        TellDelay("HB_RECEIVE_DELAY", delay, now, event.ts());
    }
    // From here on the event carries its arrival, so Process measures only the wait in the queue.
    // The sending time has to be read before this.
    event.set_ts(ServerTime::LocalNow());
    ++waiting_;
}

void HeartBeat::Process(const qwpb::DivisionEvent& event) {
    ExtendTimeout();
    double now = ServerTime::LocalNow();
    double delay = now - event.ts();
    if (delay >= times_.play && IsTold(processedLate_)) {
        TellDelay("HB_PROCESS_DELAY", delay, now, event.ts());
    }
    // Must match one Receive each: a count that stays above zero would keep CheckOnPlay from ever
    // reporting silence.
    --waiting_;
}

void HeartBeat::TellDelay(const std::string& id, double delay, double now, double sent) const {
    const char* clock = id == "HB_RECEIVE_DELAY" ? "SVR" : "NOW";
    // Receive runs on the reading thread but the log belongs to the main one, so everything needed
    // is copied into the posted function.
    engine::Post([log = log_, id, clock, delay, now, sent, count = waiting_.load()] {
        log(id, static_cast<int>(delay));
        VELNAR::Send("Info: " + id, engine::Format("DELAY={0:F3},{1}={2:F2},HB={3:F2},HB_CNT={4}",
                                                   delay, clock, now, sent, count));
    });
}

void HeartBeat::ExtendTimeout() {
    Extend(pongDeadlinePlay_, stopped, times_.play);
    Extend(pongDeadlinePause_, stopped, times_.pause);
}

bool HeartBeat::CheckOnPlay(double frameTook) {
    // With a deadline of 100, a time of 103 and a frame of 4 seconds this is -1: not overdue. A
    // frame of 1 second gives 2.
    double overdue = engine::Time::Real() - pongDeadlinePlay_ - frameTook;
    if (!(overdue > 0)) return false;
    int waiting = waiting_;
    if (waiting > 0) {
        pongDeadlinePlay_ = engine::Time::Real() + times_.play;
        log_("HB_EXTENDED", waiting);
        return false;
    }
    // Stopping the deadlines is what makes the silence told once.
    StopPong();
    log_(std::string(NetworkErrorCodes::STREAMEXPIREDPLAY), static_cast<int>(overdue));
    return true;
}

bool HeartBeat::CheckOnPause() const { return pongDeadlinePause_ < engine::Time::Real(); }

bool HeartBeat::TakePing() {
    if (!(pingDeadline_ < engine::Time::Real())) return false;
    // Counted from now and not from the missed deadline, so a long frame isn't followed by a burst
    // of pings.
    pingDeadline_ = engine::Time::Real() + times_.ping;
    return true;
}

}  // namespace VezeZurozu::Net
