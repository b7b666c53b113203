/*
 * Runs the home scene: it clears old recorder files, draws the avatar's room behind everything
 * else and answers links to the host "HOME". The main avatar's context is shown just while this
 * component is enabled. A link that needs a login waits for the sign-up prompt and is opened again
 * afterwards.
 */
#include "module/app/shell/HomeController.h"

#include "engine/base/Record.h"
#include "engine/graphics/Backdrop.h"
#include "engine/scene/SceneObject.h"
#include "module/KIVRA/recorder/OldFiles.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/HttpUtility.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/app/application/Links.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloURLSchemes.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/creator/KondriQRLoginController.h"

ENGINE_COMPONENT(HomeController, "HomeController", eye)

namespace {
const QuveloURLSchemeHost links(typeid(HomeController), "HOME",
                                {{"/STUDIO", &HomeController::OnStudioLogin, true}});
}

void HomeController::OnCreate() {
    // Some stay here for days.
    KIVRA::DeleteOldFiles();
    // OnCreate runs once, so the closing of the last popup serves as a repeated occasion to clean
    // up.
    Popup::onLastPopupClosed().Add(*this, KIVRA::DeleteOldFiles);
    if (!eye) return;
    // A function and not a texture, because the room's renderer may not exist yet; there is no
    // texture to draw then.
    auto room = []() -> engine::Texture* {
        auto* renderer = MainAvatar::MainRoomRenderer();
        return renderer ? renderer->Texture().Get() : nullptr;
    };
    eye->Add(engine::CommandMoment::BeforeOpaque,
             std::make_shared<engine::CommandList>(
                 engine::CommandList{"Room", {engine::Backdrop{room}}}));
}

// Whoever can't play is refused either way, but NativeProxyBlockUser opens only for a blocked
// user.
bool HomeController::OnCanOpenWithUrl(const engine::Url&, bool) {
    if (NativeProxyBlockUser::CanPlay()) return true;
    if (NativeProxyBlockUser::IsBlocked()) NativeProxyBlockUser::Open();
    return false;
}

// True means that the link has to wait. It is opened once the prompt closes with the user logged
// in; if the prompt closes without a login, the link is dropped.
bool HomeController::OnLoginRequired(const engine::Url& url, bool) {
    if (QuveloUserInfo::Instance().IsLoggedIn()) return false;
    // Of several links the last one counts.
    signUp_.End();
    auto& prompt = RegistrationRecommendController::OpenDefault(url.Text(), "", false);
    signUp_ = prompt.OnPopupClosing.Add(*this, [this, link = url.Text()] {
        signUp_.End();
        if (QuveloUserInfo::Instance().IsLoggedIn()) Links::OpenWithUrl(link, true);
    });
    return true;
}

bool HomeController::OnStudioLogin(const engine::Url& url, bool) {
    auto* login = TemplateFactory::Instantiate<KondriQRLoginController>();
    if (!login) return false;
    auto values = HttpUtility::GetQueryStrings(url);
    login->url = values["url"];
    login->api = values["api"];
    login->udid = values["udid"];
    // Any other type leaves the platform as the controller came with it.
    if (values["type"] == "studio") login->platformType = QuveloCreatorPlatformType::studio;
    login->Open();
    return true;
}

void HomeController::OnEnable() { MainAvatar::ShowMainContext(true); }
void HomeController::OnDisable() { MainAvatar::ShowMainContext(false); }

// Searches upwards on first use and keeps what it finds; after a search in vain the next call
// tries again. The leading :: is needed because this method hides the class of the same name.
HomeController* HomeChildController::HomeController() {
    if (!homeController_) homeController_ = Object().GetAbove<::HomeController>();
    return homeController_.Get();
}
