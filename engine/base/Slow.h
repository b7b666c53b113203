#pragma once

#include <cstdint>
#include <functional>

namespace engine {

/// Makes what comes from outside as late as on a slow phone: a way to try the product, no part of it.
class Slow {
public:
    enum class Kind : uint8_t { Content, Service, Server };
    /// The seconds that each takes at least, until the World ends. With 0 all come at once, also those that still wait.
    static void Set(Kind kind, double seconds);
    /// Runs the function now, or on the main thread when its time has come; those of a kind in their order. Any thread.
    static void Bring(Kind kind, std::function<void()> function);
};

namespace detail {
/// Drops what still waits; at the World's end.
void EndSlow();
}  // namespace detail

}  // namespace engine
