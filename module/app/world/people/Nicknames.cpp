/*
 * Carries a nickname from the proposal to the agreement, with a PeerQuestion for each side. The
 * one who proposes goes through Propose, AskFor and Send and then waits in waiting_; the one who
 * is asked waits in question_ within AnswerTo. Events from the other side end these waits through
 * OnAnswer and OnCancel. The name tags change on acceptance and on DeleteNickNameEvent, while the
 * chat log follows ChangeNickNameEvent.
 */
#include "module/app/world/people/Nicknames.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/IChatLog.h"
#include "module/app/room-common/People.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/chat/AskText.h"
#include "module/app/world/chat/NameTags.h"
#include "module/app/world/screen/FreeScreen.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::Nicknames, "QuveloWorld.Nicknames")

namespace QuveloWorld {

using MasterData::WorldLocalization;
using Answered = qwpb::DEAnswerMakeNickName;

namespace {
template <typename... Args>
void Tell(const std::string& key, const Args&... parameters) {
    WorldToast::Show(TOAST_PRESET::NORMAL, key, parameters...);
}

// Without name tags, or without one for this user, nothing happens, so callers needn't check.
void ShowOverHead(const std::string& user, const std::string& nickname) {
    auto* names = RoomController::Find<NameTags>();
    if (NameTag* tag = names ? names->Get(user) : nullptr) tag->SetNickName(nickname);
}
}  // namespace

void Nicknames::Init() {
    // The channels below are used unchecked, which rests on this return.
    if (!Dispatcher()) return;
    Channel<World::MakeNickNameEvent>()->handler.Add(
        *this, [this](const std::string& user, const std::string& nickname) {
            // Runs as a routine of its own, because it waits for the user while the handler has to
            // return.
            Start(AnswerTo(user, nickname));
        });
    Channel<World::CancelMakeNickNameEvent>()->handler.Add(
        *this, [this](const std::string& user, auto) { OnCancel(user); });
    Channel<World::AnswerMakeNickNameEvent>()->handler.Add(
        *this, [this](const std::string& user, auto answer, const std::string& nickname) {
            OnAnswer(user, answer, nickname);
        });
    Channel<ChangeNickNameEvent>()->handler.Add(
        *this, [this](const std::string& user, const GivenNickName& given) {
            OnChange(user, given.maker, given.name);
        });
    Channel<World::DeleteNickNameEvent>()->handler.Add(
        *this, [](const std::string& user) { ShowOverHead(user, ""); });
}

// --- The user proposes -----------------------------------------------------------------------------

void Nicknames::Propose(const std::string& user) {
    // Unblocking may end after this feature is gone, hence a reference that is checked and not a
    // bare this.
    VezeZurozu::Net::AfterUnblocking(user, [self = engine::Ref(this), user] {
        if (self) self->Start(self->AskFor(user));
    });
}

engine::Routine Nicknames::AskFor(std::string user) {
    constexpr int longest = 7;
    std::optional<std::string> nickname = co_await AskText(
        {.placeholder = WorldLocalization::Get("QW_Popup_Nickname_Input"), .limit = longest});
    auto* server = Static<World::RpcManager>::Instance();
    // Trimmed before the test for emptiness: "  " becomes "" and ends here, while " Bee " goes on
    // as "Bee".
    if (nickname) *nickname = engine::Text::Trim(*nickname);
    if (!nickname || nickname->empty() || !server) co_return;
    // The other person hears of the name only after this check has succeeded. The routine ends
    // without waiting for it, so the callback keeps its own copies of user and name.
    server->CheckProhibited(std::vector{*nickname})
        .Then(
            *this, [this, user, name = *nickname](const auto&) { Start(Send(user, name)); },
            OnRpcException(user));
}

engine::Routine Nicknames::Send(std::string user, std::string nickname) {
    // One at a time.
    if (waiting_.IsAsking()) co_return Tell(proposal_);
    // Set only after the check above, since a second attempt shows the text of the proposal that
    // is still open.
    proposal_ = WorldLocalization::Get("QW_Popup_Requesting_Nickname", GetUserName(user), nickname);
    auto end = co_await waiting_.AskOther(
        {.user = user,
         .ask = PeerQuestion::Telling(
             [user, nickname] { return World::MakeNickNameEvent::Send(user, nickname); }),
         .takeBack = PeerQuestion::Telling(
             [user] { return World::CancelMakeNickNameEvent::Send(user, qwpb::CR_Cancel); })},
        {.text = proposal_, .cancel = WorldLocalization::Cancel()});
    // Only the time-out is told here. A refusal gets its toast in OnAnswer, a withdrawal in
    // OnCancel.
    if (end == PeerQuestion::End::TimedOut) Tell("QW_Toast_ToRequest_Nickname_TimeOut");
}

// Any answer ends the wait. Acceptance then changes the tag and refusal shows a toast; other
// values do neither.
void Nicknames::OnAnswer(const std::string& user, int32_t answer, const std::string& nickname) {
    waiting_.TakeBack();
    if (answer == Answered::EO_Accept) ShowOverHead(user, nickname);
    if (answer == Answered::EO_Decline)
        Tell("QW_Toast_Refused_Nickname", GetUserName(user), nickname);
}

// --- Somebody proposes -----------------------------------------------------------------------------

engine::Routine Nicknames::AnswerTo(std::string user, std::string nickname) {
    using End = PeerQuestion::End;
    // Makes a call to be sent later: answer(false) is handed to the question as its refusal, while
    // answer(true) is sent below, after the user has agreed.
    auto answer = [](bool accepts) {
        return [accepts] { return World::AnswerMakeNickNameEvent::Send(accepts); };
    };
    End end = co_await question_.AskUser(
        {.user = user, .refuse = PeerQuestion::Telling(answer(false))},
        {.text = WorldLocalization::Get("QW_Popup_Requested_Nickname_Info", GetUserName(user),
                                        nickname),
         .confirm = WorldLocalization::OK(),
         .cancel = WorldLocalization::Get("QW_Button_Refuse")});
    if (end == End::TimedOut) Tell("QW_Toast_Requested_Nickname_TimeOut", GetUserName(user));
    if (end == End::Refused) Tell("QW_Toast_ToRefuse_Nickname");
    // Every other end stops here, so the acceptance goes out for End::Agreed alone.
    if (end != End::Agreed) co_return;
    answer(true)().Then(
        *this,
        [user, nickname](const auto&) {
            // The user's own tag changes only once the acceptance has gone through. On the side of
            // the one who proposed, OnAnswer does the same.
            ShowOverHead(Account::id(), nickname);
            Tell("QW_Toast_Use_Nickname", GetUserName(user), nickname);
        },
        OnRpcException());
}

/// Both sides hear it.
void Nicknames::OnCancel(const std::string& user) {
    // The event names the one who proposed. If that is the user, it is waiting_ that ends,
    // otherwise question_.
    if (Account::IsMe(user)) {
        waiting_.TakeBack();
        return Tell("QW_Toast_Cancle_Nickname");
    }
    // A cancel from anybody but the one whose question is open must not close it: with ann's open,
    // one from bob is passed over.
    if (user != question_.asker()) return;
    question_.TakeBack();
    Tell("QW_Toast_Cancled_Nickname", GetUserName(user));
}

// --- The room reads it -----------------------------------------------------------------------------

void Nicknames::OnChange(const std::string& user, const std::string& maker,
                         const std::string& nickname) {
    if (nickname.empty()) return;
    // The one who gave the name comes first in the text, then the one who bears it.
    std::string text = WorldLocalization::Get("QW_ChattingLog_Use_Nickname", GetUserName(maker),
                                              GetUserName(user), nickname);
    // The notice comes in addition: the log gets its line whether the screen is quiet or not.
    if (FreeScreen::IsQuiet()) WorldNotice::Show(text);
    if (auto* log = Find<IChatLog>()) {
        log->AddMessage({.type = WorldChatLog::Type::System,
                         .colorType = WorldChatLog::MessageColor::Nick,
                         .message = text,
                         .isLocal = true});
    }
}

engine::Routine Nicknames::AskToClear() {
    bool agreed = co_await WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT",
                                                  .text = "QW_Popup_Nickname_Clear",
                                                  .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    if (!agreed) co_return;
    // The tag isn't touched here; that is left to the DeleteNickNameEvent handler in Init.
    World::DeleteNickNameEvent::Send().Then(
        *this, [](const auto&) { Tell("QW_Toast_Nickname_Clear"); }, OnRpcException(Account::id()));
}

}  // namespace QuveloWorld
