#pragma once

#include <string>

/// Short messages to the user from code that knows no screens. Whoever can show them installs itself.
struct Notices {
    using Show = void (*)(const std::string& message);
    static inline Show error = [](const std::string&) {};
    static inline Show debug = [](const std::string&) {};
};
