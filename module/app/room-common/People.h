#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"

namespace VezeZurozu::Net {

// Features of worlds and parties about other people. Whom the user blocks is asked of `BlockUserRegistry`.

/// Whom the user follows. Ids are compared without regard to case.
class IFollowings {
public:
    virtual ~IFollowings() = default;
    virtual bool IsFollowing(std::string_view user) const = 0;
    /// As the service knows a followed user; "" for others.
    virtual std::string NameOf(std::string_view user) const = 0;
    /// Asks nobody: whoever has heard it from the service tells it here.
    virtual void SetFollowing(const std::string& user, bool follows) = 0;

    engine::Event<const std::string&, bool> onFollowingChanged;
};

/// Blocks people. What it has changed stands in `BlockUserRegistry`, which tells everybody.
class IBlocks {
public:
    /// `No` where the user has just said so: rows of the block list, "report and block", the card's button of a
    /// blocked user.
    enum class Asks : bool { No, Yes };
    using Done = std::function<void()>;

    virtual ~IBlocks() = default;
    /// Name and picture are looked up for who is or was in the room. `done` once the service has agreed; nothing after
    /// a no or a failure, which is told to the user. `toast` is the key of what the user reads then.
    virtual void Block(BlockedUser user, Asks asks, Done done = {},
                       std::string toast = "QW_Toast_BanUser") = 0;
    virtual void Unblock(const std::string& user, Asks asks, Done done = {}) = 0;
};

/// Runs `action` at once, or after a blocked user was unblocked for it. `IBlocks::Unblock` asks.
void AfterUnblocking(const std::string& user, std::function<void()> action);

/// Knows the pictures of those in the room.
class IThumbnails {
public:
    virtual ~IThumbnails() = default;
    /// An address; "" for a stranger.
    virtual std::string ThumbnailOf(std::string_view user) const = 0;
};

/// What somebody is reported for, or a map.
struct UserReportData {
    /// Numbered as the services do.
    enum class Kind : uint8_t { Chat, OneToOne, Map, Notice };
    struct User {
        std::string id;
        std::string name;
    };
    struct Chat {
        User user;
        std::string message;
    };

    Kind kind = Kind::Chat;
    /// Of a map: who has made it.
    User suspect;
    /// What was said.
    std::string contents;
    /// What was said before and after it, the oldest first.
    std::vector<Chat> chats;
    std::string mapCode;
    std::string mapId;
};

/// Lets the user say what is wrong, and sends it.
class IReports {
public:
    virtual ~IReports() = default;
    /// `done` once it was sent, with whether the user is blocked now too.
    virtual void Report(UserReportData report, std::function<void(bool blocked)> done = {}) = 0;
};

}  // namespace VezeZurozu::Net
