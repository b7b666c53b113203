#pragma once

#include <string>

/// While it lives, friends see that the user does this ("inapp", "scratch"); of several the last one counts.
class OnlineStatusScope {
public:
    explicit OnlineStatusScope(const std::string& status);
    ~OnlineStatusScope();
    OnlineStatusScope(const OnlineStatusScope&) = delete;
};
