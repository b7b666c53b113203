#pragma once

namespace engine {

/// Whether somebody does something with the application. While nobody does, it may do less. Any thread.
class Attention {
public:
    /// The user, the shell when it wants something, or whoever needs each picture.
    static void Called();
    /// Seconds since then.
    static double Rest();
};

}  // namespace engine
