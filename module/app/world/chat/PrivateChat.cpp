/*
 * Holds the lines of a private talk from its start to its end, and opens and closes the talk's
 * screen along with it. The room's chat passes through OnChat, which keeps only the two who talk,
 * and then Add; news goes to Add directly. Report finds a line among those held and hands it on
 * with the lines around it.
 */
#include "module/app/world/chat/PrivateChat.h"

#include <algorithm>
#include <utility>

#include "engine/base/Date.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/app/room-common/ReportContext.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/errors/NetworkErrorsBase.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world/chat/WorldChatOnoToOneController.h"
#include "module/app/world/room/IOneToOne.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::PrivateChat, "QuveloWorld.PrivateChat")

namespace QuveloWorld {

namespace {
/// The services and the list of blocked people have it so.
std::string WholeName(const std::string& user) {
    auto* names = RoomController::Find<VezeZurozu::Net::NetworkErrorsBase::IHandlers>();
    return names ? names->GetUserName(user, false, 0) : GetUserName(user);
}
}  // namespace

void PrivateChat::Init() {
    auto* talk = Find<IOneToOne>();
    if (!talk) return;
    talk->onStarted.Add(*this, [this] {
        // Before the screen opens, so that it finds nothing of an earlier talk. Clearing doesn't
        // raise changed.
        lines_.clear();
        auto* screen =
            WorldBasePopup::Create<WorldChatOnoToOneController>(WorldBasePopup::LAYER::CONTENTS);
        if (screen) screen->Open();
    });
    talk->onEnded.Add(*this, [this] {
        lines_.clear();
        WorldBasePopup::CloseActive<WorldChatOnoToOneController>();
    });
    if (!Dispatcher()) return;
    Channel<World::ChatEvent>()->handler.Add(
        *this,
        [this](const std::string& user, const std::string& message) { OnChat(user, message); });
}

void PrivateChat::OnChat(const std::string& user, const std::string& message) {
    auto* talk = Find<IOneToOne>();
    // Outside a talk the room's chat is none of this class's business.
    if (!talk || talk->Partner().empty()) return;
    // Letter case is ignored, so "bob" is the partner "Bob". A third person such as "eve" fails
    // both checks and is dropped.
    bool isPartner = engine::Text::Equal(user, talk->Partner(), engine::LetterCase::Any);
    if (isPartner || Account::IsMe(user))
        Add({.userId = user, .message = message, .isOwn = !isPartner});
}

void PrivateChat::Add(Message message) {
    // Set here for every line, whatever time the caller has put in.
    message.ReceivedTime = engine::Date::Now().Text("HH:mm");
    lines_.push_back(std::make_shared<Message>(std::move(message)));
    changed.Raise();
}

void PrivateChat::Report(const Line& line) {
    // Compares pointers, not texts: a line of a talk that has ended is no longer found, and
    // nothing happens. News has no user and is refused as well.
    auto found = std::ranges::find(lines_, line);
    if (found == lines_.end() || line->isOwn || line->userId.empty()) return;
    if (line->reported) {
        WorldSystemPopup::Ask({.text = "QW_Popup_AlreadyBanned"});
        return;
    }
    auto* reports = Find<IReports>();
    if (!reports) return;
    // Gives the line at a place in lines_, or nothing for news, which nobody has said.
    auto chat = [this](size_t place) -> std::optional<UserReportData::Chat> {
        const Message& each = *lines_[place];
        if (each.userId.empty()) return std::nullopt;
        return UserReportData::Chat{{each.userId, WholeName(each.userId)}, each.message};
    };
    // The callback holds the line itself, so an answer that comes after the talk has ended and
    // lines_ is empty can still mark it.
    reports->Report({.kind = UserReportData::Kind::OneToOne,
                     .suspect = {line->userId, WholeName(line->userId)},
                     .contents = line->message,
                     .chats = ReportContext(size_t(found - lines_.begin()), lines_.size(), chat)},
                    // Whoever is blocked is gone from the talk, too.
                    [line](bool isBlocked) { line->reported = !isBlocked; });
}

}  // namespace QuveloWorld
