/*
 * Takes the engine's real time at construction and again at disposal, then hands one formatted
 * line to the logger. A negative ended_ means that it is still running.
 */
#include "module/QUVELO.Common/base/StopwatchLogger.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"

namespace Quvelo {

// An empty Logger makes the other constructor fall back to the engine's log; the lambda swallows
// the line.
StopwatchLogger::StopwatchLogger(std::string log, bool writeLog)
    : StopwatchLogger(std::move(log), writeLog ? Logger() : Logger([](std::string_view) {})) {}

StopwatchLogger::StopwatchLogger(std::string log, Logger customLogger)
    : log_(std::move(log)),
      logger_(customLogger ? std::move(customLogger) : Logger(engine::Log::Info)),
      began_(engine::Time::Real()) {}

StopwatchLogger::~StopwatchLogger() {
    // Disposed by hand, it has already written its line.
    if (ended_ < 0) Dispose();
}

int64_t StopwatchLogger::ElapsedMilliseconds() const {
    // The cast cuts off decimals, so the small addition keeps 677.9999999 from becoming 677.
    return int64_t(((ended_ < 0 ? engine::Time::Real() : ended_) - began_) * 1000 + 1e-6);
}

void StopwatchLogger::Dispose() {
    if (ended_ < 0) ended_ = engine::Time::Real();
    logger_(engine::Format("{0} : {1}ms ({2:F2}s) + #{3}", log_, ElapsedMilliseconds(),
                           engine::Time::Real(), engine::Time::Frame()));
}

}  // namespace Quvelo
