/*
 * Confirms a sign-in: a click sends the user's token to an address joined from url, api and udid,
 * then the outcome is shown and the popup closes. Address decides for both ways in: when it gives
 * none, opening leads straight to the failure message and a click does nothing. Otherwise the
 * click starts Login, which passes the code in the answer on to ShowResult.
 */
#include "module/app/creator/KondriQRLoginController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloRequestInfo.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/popup/MessageBox.h"

ENGINE_RECORD(KondriQRLoginController::Resources, titleSprite, titleSpriteChina, titleKey, bodyKey,
              successKey)
ENGINE_COMPONENT(KondriQRLoginController, "KondriQRLoginController", m_titleImage, m_titleText,
                 m_bodyText, m_kondriRes, m_studioRes, m_errorMsgKey, m_expireMsgKey)
ENGINE_CALLS(KondriQRLoginController, OnLoginButtonClicked)

using Settings = QuveloRuntimeSettings;

std::optional<std::string> KondriQRLoginController::Address(const std::string& url,
                                                            const std::string& api,
                                                            const std::string& udid) {
    if (udid.empty() || api.empty()) return std::nullopt;
    const std::string place = url + api;
    // Different programs find different hosts in addresses with these.
    if (place.find_first_of("@\\ \t\r\n") != place.npos || url.find_first_of("?#") != url.npos)
        return std::nullopt;
    // Escaped, so that the id stays one segment of the path: "pc/1" becomes "pc%2F1".
    std::string address = place + "/" + engine::Url::Escape(udid);
    auto parsed = engine::Url::Parse(address);
    if (!parsed || parsed->Scheme() != "https") return std::nullopt;
    // The dot matters: for the domain "quvelo.example" the host "login.quvelo.example" passes, but
    // "evilquvelo.example" and the bare domain don't.
    bool isKnown = std::ranges::any_of(
        Settings::Active().creatorLoginDomains,
        [&](const std::string& domain) { return parsed->Host().ends_with("." + domain); });
    return isKnown ? std::optional(address) : std::nullopt;
}

const KondriQRLoginController::Resources& KondriQRLoginController::Texts() const {
    return platformType == QuveloCreatorPlatformType::studio ? m_studioRes : m_kondriRes;
}

void KondriQRLoginController::OnOpening() {
    const Resources& texts = Texts();
    bool isChina = Settings::Active().IsChina();
    if (m_titleImage) m_titleImage->texture = isChina ? texts.titleSpriteChina : texts.titleSprite;
    if (m_titleText) m_titleText->text = Localization::Get(texts.titleKey);
    if (m_bodyText) m_bodyText->text = Localization::Get(texts.bodyKey);
    PopupBase::OnOpening();
    if (!Address(url, api, udid)) Start(ShowResult(Failed));
}

void KondriQRLoginController::OnLoginButtonClicked() {
    auto address = Address(url, api, udid);
    // The flag is only set once there is an address, and nothing resets it, so a second click ends
    // here even after a failure.
    if (!address || std::exchange(m_isClicked, true)) return;
    Start(Login(*address));
}

engine::Routine KondriQRLoginController::Login(std::string address) {
    // Stays when no response comes, the body isn't JSON or it has no code.
    int32_t code = Failed;
    {
        Loading::LoadingScope loading = Loading::Create();
        engine::HttpRequest request =
            Quvelo::Services::CreateWebRequest({.parameters = {{"SERVICE", "KONDRI"}},
                                                .host = Quvelo::Services::ServiceHost::Service,
                                                .isForm = true});
        // Replaces the address that came from the host above; the parameters stay in the form's
        // body.
        request.url = address;
        request.headers.Set("Authorization", "Bearer \"" + Settings::AuthToken() + "\"");
        auto response = co_await engine::Http::Send(std::move(request));
        auto answer = engine::Json::Parse(response ? response->body : "");
        if (answer) code = int32_t((*answer)["code"].AsInt(Failed));
    }
    co_await ShowResult(code);
}

engine::Routine KondriQRLoginController::ShowResult(int32_t code) {
    const std::string& key = code == Success   ? Texts().successKey
                             : code == Expired ? m_expireMsgKey
                                               : m_errorMsgKey;
    co_await MessageBox::Ask("", Localization::Get(key), Localization::OK());
    Close();
}
