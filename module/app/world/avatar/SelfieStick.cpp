/*
 * Shows a pooled stick in the right hand of other players' avatars while a motion value is 1. The
 * watch on that value starts when an avatar is bound and belongs to a scope that is restarted when
 * it is unbound.
 */
#include "module/app/world/avatar/SelfieStick.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/world-network/connection/Account.h"

ENGINE_COMPONENT(QuveloWorld::SelfieStick, "QuveloWorld.SelfieStick")

namespace QuveloWorld {

void SelfieStick::OnAvatarBound(AvatarContainer&) {
    engine::Ref<AvatarMotions> motions(Object().Get<AvatarMotions>());
    if (!motions) return;
    // Once the motions are gone, the condition is simply false.
    engine::Watch(
        avatar_, [motions] { return motions && motions->Number("BlendRightHand") == 1; },
        [this](bool isShown) { Show(isShown); });
}

void SelfieStick::OnAvatarUnbound(AvatarContainer&) {
    avatar_.Restart();
    stick_.Clear();
}

void SelfieStick::Show(bool isShown) {
    // Cleared first, so that each early return below leaves the hand empty.
    stick_.Clear();
    auto* container = Object().Get<AvatarContainer>();
    engine::SceneObject* hand = container->GetBoneTransform(engine::HumanBone::RightHand);
    // The user looks out of the phone at its end: it would stand before the own face.
    if (!isShown || !hand || Account::IsMe(Object().name)) return;
    stick_.Show("SelfieStick_Shot", *hand, [hand](auto& stick) { stick.SetLayers(hand->Layer()); });
}

}  // namespace QuveloWorld
