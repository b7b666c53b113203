#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace Quvelo {

/// Measures until it is disposed, at its end at the latest, then writes one line:
/// "Init : 1234ms (5.68s) + #321" (label, elapsed, engine time, frame). Whatever the debug mode.
class StopwatchLogger {
public:
    using Logger = std::function<void(std::string_view line)>;

    explicit StopwatchLogger(std::string log, bool writeLog = true);
    /// Writes to the engine's log when no logger is given.
    StopwatchLogger(std::string log, Logger customLogger);
    ~StopwatchLogger();
    StopwatchLogger(const StopwatchLogger&) = delete;
    StopwatchLogger& operator=(const StopwatchLogger&) = delete;

    /// Stands still once disposed.
    int64_t ElapsedMilliseconds() const;
    void Dispose();

private:
    std::string log_;
    Logger logger_;
    double began_;
    double ended_ = -1;
};

}  // namespace Quvelo
