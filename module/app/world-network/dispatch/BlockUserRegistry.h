#pragma once

#include <set>
#include <string>
#include <vector>

namespace VezeZurozu::Net {

/// Whom the user blocks, as loaded before the first room. Main thread.
class BlockUserRegistry {
public:
    /// False before the first list and after a `Reset`, which keeps the list.
    static bool Initialized();
    static void Set(const std::vector<std::string>& userIds);
    static void Reset();
    static bool IsBlocked(const std::string& userId);
};

}  // namespace VezeZurozu::Net
