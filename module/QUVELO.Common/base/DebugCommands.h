#pragma once

#include <string_view>
#include <utility>

namespace VezeZurozu::Net {

/// Where world code asks for developer commands and tuning values. Inert: no input is a command, and
/// every value is the caller's own. Code outside of the module calls it.
class DebugCommands {
public:
    static bool Parse(std::string_view /*input*/) { return false; }
    static bool IsActivated() { return false; }
    template <typename T>
    static T Run(std::string_view /*command*/, T defaultValue) {
        return defaultValue;
    }
};

}  // namespace VezeZurozu::Net
