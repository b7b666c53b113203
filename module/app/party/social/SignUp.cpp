/*
 * Installs the hook by which the lobby connector learns whether the user must register first, and
 * takes it away in Term. For a guest the hook answers true and shows a toast with the reason.
 */
#include "module/app/party/social/SignUp.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/world-network/lobby/WorldConnector.h"

ENGINE_COMPONENT(QuveloParty::SignUp, "QuveloParty.SignUp")

namespace QuveloParty {

using World::Connector;

void SignUp::Init() {
    Connector* lobby = Connector::instance();
    if (!lobby) return;
    // The hook is kept by the connector, hence the checked reference: once this feature is gone
    // the answer is false.
    lobby->NeedRegistration = [self = engine::Ref(this)] {
        if (!self || QuveloUserInfo::Instance().IsLoggedIn()) return false;
        constexpr double toastTime = 2.4;
        // A guest is refused here too, but silently: after a toast at 10.0 s, a try at 11.0 shows
        // nothing and one at 12.5 shows it again.
        if (engine::Time::Now() < self->silentUntil_) return true;
        self->silentUntil_ = engine::Time::Now() + toastTime;
        Toast::Show(Toast::Type::Warning, Localization::Get("SIGNUP_SUBTITLE_USE_SOCIAL"));
        return true;
    };
}

void SignUp::Term() {
    if (Connector* lobby = Connector::instance()) lobby->NeedRegistration = nullptr;
}

}  // namespace QuveloParty
