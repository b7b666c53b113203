/*
 * Keeps a pooled spot on the ground below an avatar. Binding gets the spot and notes the figure
 * and its context; OnLateFrame then casts a ray down, and the height above the ground gives both
 * the shade and the size.
 */
#include "module/app/world/avatar/AvatarShadow.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/physics/Collider.h"
#include "module/app/room-common/GroundShade.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/room-common/SeenPlayers.h"
#include "module/app/world/movement/CharacterMovementBase.h"

ENGINE_COMPONENT(QuveloWorld::AvatarShadow, "QuveloWorld.AvatarShadow")

namespace QuveloWorld {

using engine::Vector3;

void AvatarShadow::OnAvatarBound(AvatarContainer& container) {
    figure_ = container.quvelo();
    avatar_ = container.context();
    shadow_.Show("WorldShadow", Object(),
                 [layer = container.quvelo()->Layer()](auto& shadow) { shadow.SetLayers(layer); });
}
void AvatarShadow::OnAvatarUnbound(AvatarContainer&) { shadow_.Clear(); }

void AvatarShadow::OnLateFrame() {
    engine::SceneObject* shadow = shadow_.Get();
    if (!shadow) return;
    std::erase_if(hiders_, [](const auto& source) { return !source; });
    constexpr float reach = 100;
    constexpr float gap = 0.01F;
    // A figure may stand apart from its player for a while.
    Vector3 feet = Object().Position();
    // Only x and z are the figure's; the height stays the player's.
    if (figure_) feet = {figure_->Position().x, feet.y, figure_->Position().z};
    const bool isSeen = hiders_.empty() && !VezeZurozu::Net::SeenPlayers::Await(Object());
    // The ray starts a little above the feet, so it still meets ground that they touch or sink
    // into slightly.
    auto ground = isSeen ? engine::Physics::Ray({feet + Vector3(0, 0.1F, 0), {0, -1, 0}}, reach,
                                                CharacterMovementBase::EnvironmentMask())
                         : std::nullopt;
    if (ground && avatar_) VezeZurozu::Net::ShadeGround(*avatar_, feet.y - ground->point.y);
    // 0.6 on the ground, 0.4 at one metre, nothing from three metres on. The upper limit matters
    // for feet below the ground.
    float size = ground ? std::clamp(0.6F - 0.2F * (feet.y - ground->point.y), 0.0F, 0.6F) : 0;
    if (shadow->Active() != (size > 0)) shadow->SetActive(size > 0);
    if (size <= 0) return;
    // A size above 0 means that ground was found. The gap keeps the spot from flickering within
    // the surface.
    shadow->SetPosition(ground->point + Vector3(0, gap, 0));
    shadow->SetLocalScale(Vector3(size));
}

}  // namespace QuveloWorld
