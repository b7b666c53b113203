/*
 * Sets pictures, places, texts and visibility from the region, the application's version and the
 * current user. Nothing here listens for later changes, so settings and user data must be in place
 * before these components are made.
 */
#include "module/app/shell/Decorations.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"

ENGINE_COMPONENT(QuveloApplicationLogo, "QuveloApplicationLogo", color, touchable, globalLogo,
                 chinaLogo)
ENGINE_COMPONENT(QuveloApplicationLogoPosition, "QuveloApplicationLogoPosition", quveloPosition,
                 dovdovPosition)
ENGINE_COMPONENT(VersionShow, "VersionShow", minVersion)
ENGINE_COMPONENT(QuveloWatermark, "QuveloWatermark", codeText, icon)
ENGINE_COMPONENT(HashCodeWatermark, "HashCodeWatermark", hashCodeText)
ENGINE_COMPONENT(LoginUserOnly, "LoginUserOnly")
ENGINE_COMPONENT(GuestUserOnly, "GuestUserOnly")

namespace {

/// "" when the user has none.
std::string PublicId() {
    // Blanks are cut off, so an id made of spaces counts as none.
    return std::string(engine::Text::Trim(QuveloUserInfo::Instance().quveloId));
}

}  // namespace

void QuveloApplicationLogo::OnCreate() {
    texture = QuveloRuntimeSettings::Active().IsChina() ? chinaLogo : globalLogo;
    if (texture) Rect().SetSize({texture->Width(), texture->Height()});
}

void QuveloApplicationLogoPosition::OnStart() {
    const auto& place = QuveloRuntimeSettings::Active().IsChina() ? dovdovPosition : quveloPosition;
    // Copies a local position, so the marker has to share this object's parent, or a like one, to
    // match on the screen.
    if (place) Object().SetLocalPosition(place->LocalPosition());
}

void VersionShow::OnCreate() {
    // The version itself counts as reached: at 1.10.0, a minVersion of "1.10.0" or "1.9.5" shows
    // the object and "1.10.1" hides it.
    Object().SetActive(!minVersion.empty() && !QuveloService::IsNewerThanApp(minVersion));
}

void QuveloWatermark::OnCreate() {
    std::string id = PublicId();
    // The icon may be left unset, but codeText may not.
    if (icon) icon->Object().SetActive(id.empty());
    codeText->text = id.empty() ? QuveloUserInfo::Instance().hashCode : "@" + id;
}

void HashCodeWatermark::OnCreate() {
    std::string id = PublicId();
    hashCodeText->text = id.empty() ? QuveloUserInfo::Instance().hashCode : id;
}

void LoginUserOnly::OnCreate() { Object().SetActive(QuveloUserInfo::Instance().IsLoggedIn()); }
void GuestUserOnly::OnCreate() { Object().SetActive(!QuveloUserInfo::Instance().IsLoggedIn()); }
