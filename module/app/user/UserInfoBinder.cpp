/*
 * Fills the label or picture on its own object with one field of the signed-in user, chosen by
 * userField when the component starts. Most fields are watched, so a later change of the user's
 * record reaches the screen; two are written a single time. An object without a fitting widget is
 * left as it is.
 */
#include "module/app/user/UserInfoBinder.h"

#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/QUVELO.GUI/widgets/ObservableUIExtension.h"

ENGINE_ENUM(UserInfoBinder::Type, ProfileImage, Coin, Vokk, HashCode, SupportCode, AppVersion,
            UserName, StatusMessage)
ENGINE_COMPONENT(UserInfoBinder, "UserInfoBinder", userField)

namespace {

const QuveloUserInfo& User() { return QuveloUserInfo::Instance(); }

void ShowPicture(engine::SceneObject& object) {
    auto* graphic = object.Get<engine::Graphic>();
    bool takesPictures =
        dynamic_cast<RoundedRectangle*>(graphic) || dynamic_cast<engine::Picture*>(graphic);
    // Of the graphics, only these two kinds are given an image; on any other the binder does
    // nothing.
    if (!takesPictures) return;
    ObservableUIExtension::ObserveImageFromURL(*graphic, [] { return User().profilePic; });
}

}  // namespace

void UserInfoBinder::OnStart() {
    // Comes before the search for a label, which a picture does not have.
    if (userField == Type::ProfileImage) return ShowPicture(Object());
    auto* label = Object().Get<engine::Label>();
    if (!label) return;
    // Takes a pointer to a member, so that numbers and texts share one way of watching and
    // formatting.
    auto follow = [this, label](auto field) {
        engine::Watch(
            *this, [field] { return User().*field; },
            [text = engine::Ref(*label)](const auto& now) {
                // The watch belongs to the binder, so the label is checked each time in case it
                // has gone first.
                if (text) text->text = engine::Format("{0}", now);
            });
    };
    switch (userField) {
        case Type::Coin: return follow(&QuveloUserInfo::coin);
        case Type::Vokk: return follow(&QuveloUserInfo::vokk);
        case Type::HashCode: return follow(&QuveloUserInfo::hashCode);
        case Type::UserName: return follow(&QuveloUserInfo::name);
        case Type::StatusMessage: return follow(&QuveloUserInfo::statusMessage);
        case Type::SupportCode: label->text = User().userId; return;
        case Type::AppVersion: label->text = engine::Device::Now().appVersion; return;
        // Handled at the top; named here so that the switch covers each enumerator.
        case Type::ProfileImage: break;
    }
}
