#pragma once

#include <exception>
#include <string_view>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "module/QUVELO.Common/base/Environment.h"

namespace VezeZurozu::Net {

/// The log of the world, party and network code: silent at every level unless the runtime settings'
/// debug mode is on. Other code writes to engine::Log directly.
class Debug {
public:
    static void Log(std::string_view message) { Write(engine::LogLevel::Info, message); }
    static void LogWarning(std::string_view message) { Write(engine::LogLevel::Warning, message); }
    static void LogError(std::string_view message) { Write(engine::LogLevel::Error, message); }
    static void LogException(const std::exception& exception) { LogError(exception.what()); }

    template <typename... Args>
    static void LogFormat(std::string_view format, const Args&... args) {
        if (IsOn()) Log(engine::Format(format, args...));
    }
    template <typename... Args>
    static void LogWarningFormat(std::string_view format, const Args&... args) {
        if (IsOn()) LogWarning(engine::Format(format, args...));
    }
    template <typename... Args>
    static void LogErrorFormat(std::string_view format, const Args&... args) {
        if (IsOn()) LogError(engine::Format(format, args...));
    }

private:
    static bool IsOn() { return Environment::Now().debugMode(); }
    static void Write(engine::LogLevel level, std::string_view message) {
        if (IsOn()) engine::Log::Write(level, message);
    }
};

}  // namespace VezeZurozu::Net
