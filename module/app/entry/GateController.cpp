/*
 * Keeps an invited user on a waiting screen until there is an avatar, then opens the link that was
 * kept behind the gate. A watch on the session state drives it: an avatar leads on at once, while
 * a sign-up alone leads on only if the button was pressed before. Taking the figure opens nothing
 * itself; the watch notices the new avatar and goes on from there.
 */
#include "module/app/entry/GateController.h"

#include "engine/base/Record.h"
#include "engine/device/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/EntryFeatures.h"
#include "module/app/application/Links.h"
#include "module/app/application/QuveloURLSchemes.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/links/QuveloURLSchemeDefinitions.h"
#include "module/app/popup/Popup.h"

ENGINE_COMPONENT(GateController, "GateController", text, buttonText)
ENGINE_CALLS(GateController, OnEnter)

using Definitions = QuveloURLSchemeDefinitions;

bool GateController::IsSignedUp() {
    return QuveloUserInfo::IsActived() && QuveloUserInfo::Instance().IsLoggedIn();
}

void GateController::OnStart() {
    text->text = Localization::Get("GATE_FRIENDS_WAIT");
    buttonText->text = Localization::Get("GATE_ENTER");
    // The account may come long after the question.
    engine::Watch(
        *this,
        [] {
            return std::pair(IsSignedUp(), QuveloUserInfo::IsActived() &&
                                               QuveloUserInfo::Instance().HasCharacter());
        },
        [this](std::pair<bool, bool> now) {
            auto [isSignedUp, hasAvatar] = now;
            if (hasAvatar) return Go();
            if (isSignedUp && wantsIn_) OnEnter();
        });
}

void GateController::OnDestroy() { Definitions::BehindGate().clear(); }

void GateController::OnFrame() {
    if (!Popup::ActivePopup() && engine::Input::TakeBackKey())
        Links::OpenWithUrl(std::string(QuveloURLSchemes::Home), true);
}

void GateController::Go() {
    // The exchange empties the slot in the same step, so a link is used once. Without one the way
    // leads home.
    const std::string link = std::exchange(Definitions::BehindGate(), "");
    Links::OpenWithUrl(link.empty() ? std::string(QuveloURLSchemes::Home) : link, true);
}

void GateController::OnEnter() {
    // Stays set, so that the watch calls this again after the sign-up and no second press is
    // needed.
    wantsIn_ = true;
    if (!IsSignedUp()) {
        RegistrationRecommendController::OpenDefault(Definitions::BehindGate(), "", false);
    } else if (taking_.Done()) {
        // One request at a time: a press while the former routine runs does nothing, and after a
        // failure the next press starts a new one.
        taking_ = Start(TakeFigure());
    }
}

engine::Routine GateController::TakeFigure() {
    if (!co_await EntryFeatures::Now().createAvatar())
        Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK_OCCURED"));
}
