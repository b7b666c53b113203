#pragma once

#include <optional>

#include "engine/base/Date.h"
#include "engine/base/Time.h"

/// Runs from the first time that somebody looks.
class Countdown {
public:
    /// Below zero when it is over.
    engine::TimeSpan Left(int seconds) {
        if (!end_) end_ = engine::Time::Real() + seconds;
        return engine::TimeSpan::OfSeconds(*end_ - engine::Time::Real());
    }

private:
    std::optional<double> end_;
};
