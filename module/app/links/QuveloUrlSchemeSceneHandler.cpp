/*
 * Matches links to the methods listed for a scene controller, first by host, then by path, in the
 * list's order. A scene's start tries the pending link and clears it only when it was taken.
 */
#include "module/app/links/QuveloUrlSchemeSceneHandler.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Input.h"
#include "engine/scene/Waits.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/QuveloURLSchemes.h"
#include "module/app/links/QuveloURLSchemeDefinitions.h"

using engine::LetterCase;
using engine::Text;
using engine::Url;

void QuveloUrlSchemeSceneHandler::OnStart() {
    std::optional<Url>& pending = QuveloURLSchemeDefinitions::activeURLScheme();
    // The handler works on a copy, which stays whole even if a method changes the pending link
    // meanwhile.
    if (pending && OnOpenWithUrl(Url(*pending), false)) pending.reset();
}

bool QuveloUrlSchemeSceneHandler::OnOpenWithUrl(const Url& url, bool isSameScene) {
    // The default UrlSchemeHost() is empty and would equal a link without a host, so those are
    // refused first.
    if (url.Host().empty() || !Text::Equal(url.Host(), UrlSchemeHost(), LetterCase::Any))
        return false;
    for (const QuveloURLSchemeHandlerMethod& method :
         QuveloURLSchemeHost::HandlersOf(typeid(*this))) {
        if (!method.Fits(url.Path())) continue;
        if (method.loginRequired && OnLoginRequired(url, isSameScene)) return true;
        // No answer passes the link on to the next fitting method; false ends the search just as
        // true does.
        if (std::optional<bool> answer = method.call(*this, url, isSameScene)) return *answer;
    }
    return false;
}

void QuveloSceneBehaviour::OnStart() {
    QuveloUrlSchemeSceneHandler::OnStart();
    engine::Watch(
        *this, engine::Input::BackKey,
        [this](bool isDown) {
            if (isDown) OnBackKeyDown();
        },
        engine::First::Skip);
}

void QuveloSceneBehaviour::OnBackKeyDown() { engine::Log::Warning("OnBackKeyDown"); }
QuveloApplication* QuveloSceneBehaviour::Application() { return QuveloApplication::Instance(); }
