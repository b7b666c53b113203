#pragma once

#include <cstdint>
#include <string>

namespace VezeZurozu::Net {

/// A line of the room's log.
struct ChatLogLine {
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

/// The feature that keeps the log.
class IChatLog {
public:
    virtual ~IChatLog() = default;
    virtual void AddMessage(ChatLogLine line) = 0;
    /// What somebody in the room has said.
    void AddChat(const std::string& user, const std::string& message);
};

}  // namespace VezeZurozu::Net

namespace QuveloWorld {
using WorldChatLog = VezeZurozu::Net::ChatLogLine;
}
namespace QuveloParty {
using GameChatLog = VezeZurozu::Net::ChatLogLine;
}
