/*
 * Keeps the room's lines in order of arrival and raises an event when lines come or go. Blocking a
 * user takes that user's chat out, and a report carries one line with the talk around it. Lines
 * are shared, so one that has left the log can still be held by a pending report.
 */
#include "module/app/world/chat/ChatLog.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/app/world-network/errors/NetworkErrorsBase.h"
#include "module/app/world/chat/ReportContext.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::ChatLog, "QuveloWorld.ChatLog")

namespace QuveloWorld {

namespace {
bool IsOthers(const WorldChatLog& line) {
    return line.type == WorldChatLog::Type::FollowingChat ||
           line.type == WorldChatLog::Type::OtherChat;
}
}  // namespace

void ChatLog::Init() {
    BlockUserRegistry::Changed().Add(*this, [this](const std::string& user, bool isBlocked) {
        if (!isBlocked) return;
        size_t gone = std::erase_if(lines_, [&user](const Line& line) {
            // Join and system lines stay, even if they carry the user's id.
            return IsOthers(*line) &&
                   engine::Text::Equal(line->userId, user, engine::LetterCase::Any);
        });
        if (gone > 0) changed.Raise();
    });
}

void ChatLog::AddMessage(WorldChatLog line) {
    lines_.push_back(std::make_shared<Entry>(Entry{std::move(line)}));
    changed.Raise();
}

void ChatLog::Report(const Line& line) {
    // Found by pointer, not by text: a line that has been removed meanwhile is not reported.
    auto found = std::ranges::find(lines_, line);
    if (found == lines_.end() || !IsOthers(*line)) return;
    if (line->reported) {
        WorldSystemPopup::Ask({.text = "QW_Popup_AlreadyBanned"});
        return;
    }
    auto* reports = Find<IReports>();
    if (!reports) return;
    auto* names = Find<NetworkErrorsBase::IHandlers>();
    constexpr int whole = 0;
    std::string name = names ? names->GetUserName(line->userId, false, whole) : line->name;
    // Gives nothing for joins and system news, so that the context can pass over them.
    auto chat = [this](size_t place) -> std::optional<UserReportData::Chat> {
        const WorldChatLog& each = *lines_[place];
        bool isSaid =
            each.type != WorldChatLog::Type::Join && each.type != WorldChatLog::Type::System;
        if (!isSaid) return std::nullopt;
        return UserReportData::Chat{{each.userId, each.name}, each.message};
    };
    // A line whose callback gets false counts as reported; true leaves the mark unset.
    reports->Report({.kind = UserReportData::Kind::Chat,
                     .suspect = {line->userId, name},
                     .contents = line->message,
                     .chats = ReportContext(size_t(found - lines_.begin()), lines_.size(), chat)},
                    [line](bool isBlocked) { line->reported = !isBlocked; });
}

}  // namespace QuveloWorld
