#include "module/app/world/camera/WorldCamera.h"

#include "engine/base/Record.h"
#include "engine/physics/Body.h"
#include "engine/scene/Scenes.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/people/IRoomUsers.h"
#include "module/app/world/state/WorldFlags.h"

ENGINE_COMPONENT(QuveloWorld::WorldCamera, "QuveloWorld.WorldCamera")

namespace QuveloWorld {

void WorldCamera::Init() {
    touches_ = engine::Scenes::First<VezeZurozu::Net::TouchArea>();
    if (touches_) {
        touches_->OnHit.Add(*this, [this](engine::Collider* character) { OnHit(character); });
    }
}

void WorldCamera::OnAvatar(PlayerInfo& player) {
    auto* camera = ThirdPersonCamera::instance();
    if (!camera || !player.IsLocal()) return;
    auto* container = player.Get<VezeZurozu::Net::AvatarContainer>();
    if (container && container->context()) camera->MeasureHeights(*container->context());
    if (std::exchange(hasBegun_, true)) return;
    // One sees oneself first.
    camera->SetCameraRotation(player.object->Angles().y + 180, 0);
    camera->ForceUpdate();
}

void WorldCamera::OnLateFrame() {
    auto* camera = ThirdPersonCamera::instance();
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    if (!camera || !user) return;
    if (!hasWalked_ && glm::length(user->input()) > 0.01F) {
        hasWalked_ = true;
        camera->BeginIntro();
    }
    FollowGround();
    if (!touches_) return;
    float pixels = WorldFlags::Is(isPortraitMode) ? 50 : 100;
    engine::Vector2 drag = touches_->deltaPos / pixels * 10.0F;
    if (drag != engine::Vector2()) camera->RotateCamera(drag.x, drag.y);
    if (touches_->deltaDistance != 0) camera->Zoom(touches_->deltaDistance / 100);
}

void WorldCamera::FollowGround() {
    auto* user = WorldPlayerRegistry::Local<CharacterMovementBase>();
    engine::SceneObject* ground = user ? user->Ground() : nullptr;
    float heading = ground ? ground->Angles().y : 0;
    bool isSame = ground && ground_.Get() == ground;
    if (isSame && heading != groundHeading_) {
        auto* camera = ThirdPersonCamera::instance();
        camera->SetCameraRotation(camera->rotateX() + heading - groundHeading_, camera->rotateY());
    }
    ground_ = ground;
    groundHeading_ = heading;
}

void WorldCamera::OnHit(engine::Collider* character) const {
    if (!character || WorldFlags::IsBusy() || WorldFlags::Is(isMannequinMode)) return;
    const std::string& account = character->Body()->Object().name;
    auto* profiles = Find<IProfiles>();
    if (profiles && WorldPlayerRegistry::Get(account)) profiles->OpenUser(account);
}

}  // namespace QuveloWorld
