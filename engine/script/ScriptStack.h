#pragma once

#include <pthread.h>

#include <atomic>
#include <csignal>
#include <functional>

namespace engine {

/// Runs work on a stack of its own, from which it may leave for good: for a library that must not return when it has
/// failed, or doesn't return for years. Main thread only, but for `Interrupt`.
class ScriptStack {
public:
    /// False when the work has left. Then whatever stood on its stack stays as it was, for ever. It may not throw.
    static bool Run(const std::function<void()>& work, const std::atomic<bool>& isEndless);
    /// Out of the innermost `Run`; returns only when there is none.
    static void Leave();

    /// Names the library by a function of it, before the first `Interrupt`.
    static void SetLibrary(const void* function);
    /// From another thread: the innermost work leaves if it is endless, and at this moment in the library's own code.
    /// Elsewhere, in `malloc` or in ours, somebody may hold a lock or be half done: so this is said again and again.
    static void Interrupt(pthread_t thread);

    /// While it lives, no `Interrupt` ends this work: for what the library calls, and what locks more than its own.
    class Stay {
    public:
        Stay() { staying_ = staying_ + 1; }
        ~Stay() { staying_ = staying_ - 1; }
        Stay(const Stay&) = delete;
    };

private:
    static void OnSignal(int signal, siginfo_t* info, void* context);

    /// One outside of all work. Read by the signal's handler, on the same thread.
    static inline volatile std::sig_atomic_t staying_ = 1;
};

}  // namespace engine
