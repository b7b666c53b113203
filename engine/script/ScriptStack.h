#pragma once

#include <functional>

namespace engine {

/// Runs work on a stack of its own, from which it may leave for good: for a library that must not return when it has
/// failed. Main thread only.
class ScriptStack {
public:
    /// False when the work has left. Then whatever stood on its stack stays as it was, for ever. It may not throw.
    static bool Run(const std::function<void()>& work);
    /// Out of the innermost `Run`; returns only when there is none.
    static void Leave();
};

}  // namespace engine
