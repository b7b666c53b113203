#include "module/app/world/hud/ErrorScreen.h"

#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world/people/WorldBlockUserManagePopup.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::RoomController;
using VezeZurozu::Net::Strings;

namespace {

engine::Routine ShowPopup(ErrorScreen::Popup popup) {
    bool agreed = co_await WorldSystemPopup::Ask({.title = popup.title,
                                                  .text = popup.text,
                                                  .confirm = popup.confirm,
                                                  .cancel = popup.cancel});
    const auto& next = agreed ? popup.onOK : popup.onCancel;
    if (next) next();
}

}  // namespace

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
    auto* feature = dynamic_cast<engine::Component*>(this);
    if (feature) engine::Dispatcher::Start(ShowPopup(std::move(popup)), *feature);
}

VezeZurozu::Net::NetworkErrorsBase::HandlingParam ErrorScreen::ListIsFull() {
    return {.mode = VezeZurozu::Net::NetworkErrorsBase::UI::OKCancelCustomTitle,
            .title = "QW_ALERT_WAIT",
            .text = "QW_Popup_BanUser_Full",
            .onOK = WorldBlockUserManagePopup::Show};
}

}  // namespace QuveloWorld
