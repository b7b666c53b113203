#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

class Tracked;

enum class LogLevel : uint8_t { Info, Warning, Error };

struct LogLine {
    LogLevel level;
    std::string text;
};

/// The process's log. Any thread may write. It must never be given a secret.
class Log {
public:
    static void Info(std::string_view text) { Write(LogLevel::Info, text); }
    static void Warning(std::string_view text) { Write(LogLevel::Warning, text); }
    static void Error(std::string_view text) { Write(LogLevel::Error, text); }
    static void Write(LogLevel level, std::string_view text);

    /// Tells each line on the main thread: at once when it was written there, else with the posted
    /// work. What a listener itself writes is not told to listeners.
    static void Listen(const Tracked& owner, std::function<void(const LogLine&)> listener);

    /// Where lines go besides (the terminal unless set); called on the writing thread, one at a time.
    static void SetOutput(std::function<void(const LogLine&)> output);
};

}  // namespace engine
