/*
 * Hands each written line first to one output, on the writing thread and under a lock, then to the
 * listeners on the main thread. Write calls Tell directly there and posts it from elsewhere. The
 * telling flag is used on the main thread only and so needs no lock.
 */
#include "engine/base/Log.h"

#include <cstdio>
#include <mutex>

#include "engine/base/Answer.h"
#include "engine/base/Event.h"

namespace engine {

namespace {

void PrintLine(const LogLine& line) {
    constexpr const char* marks[] = {"", "warning: ", "error: "};
    std::fprintf(stderr, "%s%s\n", marks[int(line.level)], line.text.c_str());
}

struct Output {
    std::mutex lock;
    std::function<void(const LogLine&)> write = PrintLine;
};

/// Never freed: other threads may log while the process ends.
Output& TheOutput() {
    static auto* output = new Output();
    return *output;
}

struct LogEvent {
    Event<const LogLine&> written;
    bool telling = false;
};
Global<LogEvent> logEvent;

void Tell(const LogLine& line) {
    if (!logEvent || logEvent->telling) return;
    logEvent->telling = true;
    // Caught here so that telling is set back; left true, it would silence the listeners for good.
    try {
        logEvent->written.Raise(line);
    } catch (const std::exception& error) {
        PrintLine({LogLevel::Error, std::string("a log listener failed: ") + error.what()});
    }
    logEvent->telling = false;
}

}  // namespace

void Log::Write(LogLevel level, std::string_view text) {
    LogLine line{level, std::string(text)};
    {
        // The lock is held during the call, so an output must not log or call SetOutput itself:
        // the mutex isn't recursive.
        std::lock_guard guard(TheOutput().lock);
        if (TheOutput().write) TheOutput().write(line);
    }
    if (OnMainThread()) return Tell(line);
    Post([line = std::move(line)] { Tell(line); });
}

void Log::Listen(const Tracked& owner, std::function<void(const LogLine&)> listener) {
    logEvent->written.Add(owner, std::move(listener));
}

void Log::SetOutput(std::function<void(const LogLine&)> output) {
    std::lock_guard guard(TheOutput().lock);
    TheOutput().write = output ? std::move(output) : PrintLine;
}

}  // namespace engine
