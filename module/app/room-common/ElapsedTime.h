/*
 * Adds up the time of several runs: `before_` holds the finished ones, `began_` the start of the
 * current one.
 */
#pragma once

#include "engine/base/Time.h"

namespace VezeZurozu::Net {

/// Real seconds; runs on while the application is paused.
class ElapsedTime {
public:
    void Start() {
        if (!isRunning_) began_ = engine::Time::Real();
        isRunning_ = true;
    }
    void Stop() {
        // Must come before `isRunning_` falls, or the current run would be lost. A second `Stop`
        // changes nothing.
        before_ = Total();
        isRunning_ = false;
    }
    /// Stops at 0.
    void Reset() { *this = {}; }
    void Restart() {
        Reset();
        Start();
    }
    bool IsRunning() const { return isRunning_; }
    float Seconds() const { return float(Total()); }

private:
    double Total() const { return before_ + (isRunning_ ? engine::Time::Real() - began_ : 0); }

    double before_ = 0;
    double began_ = 0;
    bool isRunning_ = false;
};

}  // namespace VezeZurozu::Net
