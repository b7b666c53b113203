#pragma once

#include <string>
#include <vector>

#include "engine/base/Event.h"

namespace VezeZurozu::Net {

struct BlockedUser {
    std::string userId;
    std::string name;
    /// The address of the picture.
    std::string profilePic;
    /// Of an official account.
    std::string badge;

    bool operator==(const BlockedUser&) const = default;
};

/// Whom the user blocks, as loaded before the first room and changed since. Main thread.
class BlockUserRegistry {
public:
    static constexpr size_t MaxBlockCount = 1000;

    /// False before the first list and after a `Reset`, which keeps the list.
    static bool Initialized();
    static void Reset();
    /// The newest first.
    static void Set(std::vector<BlockedUser> users);
    static const std::vector<BlockedUser>& GetBlockUsers();
    static void Add(BlockedUser user);
    static void Remove(const std::string& userId);
    static bool IsBlocked(const std::string& userId);
    static bool IsFull();
    /// Somebody is blocked now, or isn't any more.
    static engine::Event<const std::string&, bool>& Changed();
};

}  // namespace VezeZurozu::Net
