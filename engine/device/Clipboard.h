#pragma once

#include <string>

#include "engine/base/Event.h"

namespace engine {

/// What the user has copied, to be pasted elsewhere.
class Clipboard {
public:
    static void Copy(const std::string& text) { Copied().Raise(text); }
    /// For the host, which gives it to the system, and for tests.
    static Event<const std::string&>& Copied();
};

}  // namespace engine
