#pragma once

#include <string>
#include <vector>

/// What the user is doing, as the world server tells friends: "scratch" inside "inapp" and so on.
/// Main thread.
class OnlineStatus {
public:
    /// Begins a status; "" ends the latest one. Returns the text to send, "" when none is left.
    const std::string& Set(std::string text);
    const std::string& Current() const;
    void Clear() { texts_.clear(); }

private:
    std::vector<std::string> texts_;
};
