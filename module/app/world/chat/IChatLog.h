#pragma once

#include <cstdint>
#include <string>

namespace QuveloWorld {

/// A line of the room's log.
struct WorldChatLog {
    enum class Type : int32_t { MyChat, FollowingChat, OtherChat, Join, System };
    enum class MessageColor : int32_t {
        FollowingChat,
        OtherChat,
        Join,
        System,
        Nick,
        Message,
        Treasure
    };

    Type type{};
    MessageColor colorType{};
    std::string message;
    std::string userId;
    std::string name;
    bool isLocal = false;
    bool reported = false;
};

/// The feature that keeps the log; both layouts show the same list.
class IChatLog {
public:
    virtual ~IChatLog() = default;
    virtual void AddMessage(WorldChatLog line) = 0;
};

}  // namespace QuveloWorld
