/*
 * Puts an offer to register in front of whatever needs an account. While this feature lives, the
 * lobby's hook asks it; for a user who isn't logged in the hook answers true and starts the offer,
 * two popups in a row. If both are confirmed, a registration is reserved and the room is left.
 */
#include "module/app/world/people/SignUp.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::SignUp, "QuveloWorld.SignUp")

namespace QuveloWorld {

using World::Connector;

void SignUp::Init() {
    Connector* lobby = Connector::instance();
    if (!lobby) return;
    // Holds only a reference that is checked on each call, so after this object is gone the hook
    // answers false.
    lobby->NeedRegistration = [self = engine::Ref(this)] {
        if (!self || QuveloUserInfo::Instance().IsLoggedIn()) return false;
        if (!self->isOffering_) self->Start(self->Offer());
        return true;
    };
}

void SignUp::Term() {
    if (Connector* lobby = Connector::instance()) lobby->NeedRegistration = nullptr;
}

engine::Routine SignUp::Offer() {
    isOffering_ = true;
    bool wants = co_await WorldSystemPopup::Ask({.text = "SIGNUP_SUBTITLE_USE_SOCIAL",
                                                 .confirm = "QW_Signup_Suggest_UI_Button_Check",
                                                 .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    if (wants) {
        wants = co_await WorldSystemPopup::Ask(
            {.text = "QW_Popup_LobbyExit_Info", .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    }
    // Cleared before the refusal returns, else one "no" would keep the offer from ever being made
    // again.
    isOffering_ = false;
    if (!wants) co_return;
    Connector::ReserveRegistration();
    if (auto* room = Find<IWorldRoom>()) room->ExitRoom();
}

}  // namespace QuveloWorld
