/*
 * Holds the room's chat lines in the order of their arrival and raises `changed` when some are
 * added or removed. `AddChat` sorts a message by its sender before it is stored. Blocking somebody
 * takes that person's chat out of the list, and `Report` passes a line on together with the talk
 * around it.
 */
#include "module/app/room-common/ChatLog.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/app/room-common/ReportContext.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/errors/NetworkErrorsBase.h"

ENGINE_COMPONENT(VezeZurozu::Net::ChatLog, "VezeZurozu.Net.ChatLog")

namespace VezeZurozu::Net {

namespace {
bool IsOthers(const ChatLogLine& line) {
    return line.type == ChatLogLine::Type::FollowingChat ||
           line.type == ChatLogLine::Type::OtherChat;
}
}  // namespace

void IChatLog::AddChat(const std::string& user, const std::string& message) {
    auto* followings = RoomController::Find<IFollowings>();
    bool isMe = Account::IsMe(user);
    bool isFollowed = followings && followings->IsFollowing(user);
    // The user's own id wins over a following. The name is looked up now and kept with the line.
    AddMessage({.type = isMe         ? ChatLogLine::Type::MyChat
                        : isFollowed ? ChatLogLine::Type::FollowingChat
                                     : ChatLogLine::Type::OtherChat,
                .colorType = ChatLogLine::MessageColor::Message,
                .message = message,
                .userId = user,
                .name = GetUserName(user),
                .isLocal = isMe});
}

void ChatLog::Init() {
    BlockUserRegistry::Changed().Add(*this, [this](const std::string& user, bool isBlocked) {
        if (!isBlocked) return;
        // Join and system lines of the blocked person stay, and so does the user's own chat.
        // Unblocking brings nothing back.
        size_t gone = std::erase_if(lines_, [&user](const Line& line) {
            return IsOthers(*line) &&
                   engine::Text::Equal(line->userId, user, engine::LetterCase::Any);
        });
        if (gone > 0) changed.Raise();
    });
}

void ChatLog::AddMessage(ChatLogLine line) {
    lines_.push_back(std::make_shared<Entry>(Entry{std::move(line)}));
    changed.Raise();
}

void ChatLog::Report(const Line& line) {
    // Compares pointers, not contents: a line that was removed by a block while still on show is
    // no longer found and is ignored.
    auto found = std::ranges::find(lines_, line);
    if (found == lines_.end() || !IsOthers(*line)) return;
    auto* screen = Find<NetworkErrorsBase::IHandlers>();
    if (line->reported) {
        if (screen) {
            screen->OnSystemPopup(
                {.text = "QW_Popup_AlreadyBanned", .confirm = "QW_COMMON_CONFIRM_OK"});
        }
        return;
    }
    auto* reports = Find<IReports>();
    if (!reports) return;
    constexpr int whole = 0;
    std::string name = screen ? screen->GetUserName(line->userId, false, whole) : line->name;
    // Gets an index into `lines_` and answers with nothing for lines that nobody said, such as
    // joins.
    auto chat = [this](size_t place) -> std::optional<UserReportData::Chat> {
        const ChatLogLine& each = *lines_[place];
        bool isSaid =
            each.type != ChatLogLine::Type::Join && each.type != ChatLogLine::Type::System;
        if (!isSaid) return std::nullopt;
        return UserReportData::Chat{{each.userId, each.name}, each.message};
    };
    // The callback shares ownership of the line, so it can be marked even if it has left the log
    // by then. If the answer is that the person was blocked, it stays unmarked.
    reports->Report({.kind = UserReportData::Kind::Chat,
                     .suspect = {line->userId, name},
                     .contents = line->message,
                     .chats = ReportContext(size_t(found - lines_.begin()), lines_.size(), chat)},
                    [line](bool isBlocked) { line->reported = !isBlocked; });
}

}  // namespace VezeZurozu::Net
