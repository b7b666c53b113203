#pragma once

#include <optional>

/// When to ask again for what couldn't be had: after pauses that grow, and at once when the network comes back.
class Retry {
public:
    /// For waits, too. Once over, it starts anew with a longer pause.
    bool Waiting();

private:
    double pause_ = 2;
    std::optional<double> until_;
    bool wasOffline_ = false;
};
