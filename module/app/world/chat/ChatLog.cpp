#include "module/app/world/chat/ChatLog.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/app/world-network/errors/NetworkErrorsBase.h"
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

std::vector<UserReportData::Chat> ChatLog::Around(size_t place) const {
    constexpr size_t most = 10;
    std::vector<UserReportData::Chat> chats;
    auto add = [&](size_t i) {
        const WorldChatLog& line = *lines_[i];
        bool isChat =
            line.type != WorldChatLog::Type::Join && line.type != WorldChatLog::Type::System;
        if (isChat) chats.push_back({{line.userId, line.name}, line.message});
    };
    for (size_t i = place; i-- > 0 && chats.size() < most;) add(i);
    std::ranges::reverse(chats);
    add(place);
    size_t before = chats.size();
    for (size_t i = place + 1; i < lines_.size() && chats.size() < before + most; ++i) add(i);
    return chats;
}

void ChatLog::Report(const Line& line) {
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
    reports->Report({.kind = UserReportData::Kind::Chat,
                     .suspect = {line->userId, name},
                     .contents = line->message,
                     .chats = Around(size_t(found - lines_.begin()))},
                    [line](bool isBlocked) { line->reported = !isBlocked; });
}

}  // namespace QuveloWorld
