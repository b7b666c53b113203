/*
 * Turns failures of the network into toasts, popups and names that a user can read. The table of
 * errors calls back through OnToast and OnSystemPopup, and each popup runs as a routine of its
 * own. These routines share asking_, whose use count tells AskAgain whether a popup is still open.
 * TellFailedCall decides for a single call whether to stay silent, show a toast or leave the words
 * to the table.
 */
#include "module/app/world/hud/ErrorScreen.h"

#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/app/room-common/FailedCall.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world/people/WorldBlockUserManagePopup.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

namespace QuveloWorld {

using HandlingParam = VezeZurozu::Net::NetworkErrorsBase::HandlingParam;
using MasterData::WorldLocalization;
using VezeZurozu::Net::RoomController;
using VezeZurozu::Net::Strings;

engine::Routine ErrorScreen::ShowPopup(Popup popup) {
    // This copy lives as long as the routine and so raises the use count that AskAgain watches. It
    // must stay until the chosen callback has run, although nothing reads it here.
    auto asked = asking_;
    using VezeZurozu::Net::IsRoomConnected;
    auto* made = WorldSystemPopup::Create({.title = popup.title,
                                           .text = popup.text,
                                           .confirm = popup.confirm,
                                           .cancel = popup.cancel});
    // A line that seemed to be lost may come back by itself.
    HandlingParam shown{.text = popup.text};
    // Watched only if the popup is about the line and the line is down right now. When the room is
    // connected again, the popup is taken away and neither callback runs.
    if (made && shown.IsOfTheLine() && !IsRoomConnected()) {
        engine::WatchOnce(*made, IsRoomConnected, std::identity(),
                          [made](bool) { made->TakeAway(); });
    }
    auto answer = made ? made->Open() : WorldBasePopup::End();
    bool agreed = co_await answer;
    // Either answer may lead out of the room.
    if (answer.isTakenAway()) co_return;
    const auto& next = agreed ? popup.onOK : popup.onCancel;
    if (next) next();
}

// Has two ways to end. If the table has a question for this status, the user's answer is the
// result. Otherwise the failure is told in the usual way, and the result is false once it has been
// read and its popups are done.
engine::RoutineOf<bool> ErrorScreen::AskAgain(engine::Ref<VezeZurozu::Net::NetworkErrorsBase> table,
                                              engine::RpcStatus status) {
    if (auto question = table->AskAboutLine(status)) {
        table->SendErrorFerrow(question->code, "EnterStream");
        bool goesOn =
            co_await WorldSystemPopup::Ask({.title = table->ServerErrorTitle(question->code),
                                            .text = question->text,
                                            .confirm = "QW_COMMON_CONFIRM_OK",
                                            .cancel = "QW_COMMON_CONFIRM_CANCLE"});
        co_return goesOn;
    }
    // It isn't the failure that was told just before, for which the user comes again.
    table->ResetLastError();
    table->HandleErrors(status, {.rpc = "EnterStream"});
    constexpr float toRead = 2;
    co_await engine::Seconds(toRead);
    // The member itself counts as one, so a count above 1 means that a ShowPopup still runs. With
    // two popups open the count is 3, and this waits for both.
    co_await engine::While([this] { return asking_.use_count() > 1; });
    co_return false;
}

// Tries the sources in order: the user's own account, the room's user, the member's metadata, then
// the list of followings. An empty name counts as none, so the result falls through to the default
// name. Shortening comes last and applies to whichever was found.
std::string ErrorScreen::GetUserName(const std::string& userId, bool shorten, int maxLength) {
    auto* users = RoomController::Find<IRoomUsers>();
    const WorldRoomUser* user = users ? users->GetRoomUser(userId) : nullptr;
    const VezeZurozu::Net::RoomMember* member = Member(userId);
    std::string name;
    if (VezeZurozu::Net::Account::IsMe(userId)) {
        name = QuveloUserInfo::Instance().NameWithoutEmoji();
    } else if (user) {
        name = user->userName;
    } else if (member && member->metadata) {
        name = Strings::EscapeLinebreak(member->metadata->Name);
    }
    auto* followings = RoomController::Find<VezeZurozu::Net::IFollowings>();
    if (name.empty() && followings) name = followings->NameOf(userId);
    if (name.empty()) name = WorldLocalization::Get("QW_DefaultName");
    return shorten ? Strings::GetShortenString(name, maxLength) : name;
}

void ErrorScreen::OnToast(std::string_view type, const std::string& key,
                          const std::vector<engine::FormatValue>& parameters) {
    WorldToast::Show(type == "error" ? TOAST_PRESET::ERROR : TOAST_PRESET::NORMAL,
                     WorldLocalization::GetWith(key, parameters));
}

void ErrorScreen::OnSystemPopup(Popup popup) {
    // This class is no component itself; the feature that derives from it has to be one. The
    // popup's routine is bound to that feature, and without one the popup is dropped.
    auto* feature = dynamic_cast<engine::Component*>(this);
    if (feature) engine::Dispatcher::Start(ShowPopup(std::move(popup)), *feature);
}

void ErrorScreen::TellFailedCall(VezeZurozu::Net::NetworkErrorsBase& table,
                                 const engine::RpcStatus& status, const std::string& rpc,
                                 const std::string& user) {
    auto end = EndOf(VezeZurozu::Net::CallFor::Wished, status, VezeZurozu::Net::IsRoomConnected());
    if (end == VezeZurozu::Net::CallEnd::Log) return;
    // Any other status goes to the table, which chooses the words. A missed deadline gets the
    // toast below and is also sent under the table's own code for it.
    if (status.code != engine::RpcStatus::DeadlineExceeded) {
        return table.HandleRefusal(status, {.userId = user, .rpc = rpc});
    }
    WorldToast::Show(TOAST_PRESET::ERROR,
                     WorldLocalization::Get("ALERT_NETWORK_RETRY") + "\n(90006)");
    table.SendErrorFerrow(VezeZurozu::Net::NetworkErrorsBase::DEADLINEEXCEED, rpc);
}

HandlingParam ErrorScreen::ListIsFull() {
    return {.mode = VezeZurozu::Net::NetworkErrorsBase::UI::OKCancelCustomTitle,
            .title = "QW_ALERT_WAIT",
            .text = "QW_Popup_BanUser_Full",
            .onOK = WorldBlockUserManagePopup::Show};
}

}  // namespace QuveloWorld
