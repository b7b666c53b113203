/*
 * Draws an object `offset` units towards the main camera in every late frame. OnCreate keeps the
 * camera's object and the local starting position, and OnLateFrame works from these.
 */
#include "module/QUVELO.Common/camera/ParticleCameraOffset.h"
#include "module/QUVELO.Common/camera/ParticleSyncedMaterialPropertyAnimation.h"

#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/SceneObject.h"

using VezeZurozu::Net::ParticleCameraOffset;
using VezeZurozu::Net::ParticleSyncedMaterialPropertyAnimation;

ENGINE_COMPONENT(ParticleCameraOffset, "VezeZurozu.Net.ParticleCameraOffset", offset)

namespace VezeZurozu::Net {

void ParticleCameraOffset::OnCreate() {
    // With no offset there would be nothing to do each frame, so the component ends itself.
    if (offset == 0) return engine::Destroy(*this);
    targetCamera_ = GetTargetCameraTransform();
    originPos_ = Object().LocalPosition();
}

engine::SceneObject* ParticleCameraOffset::GetTargetCameraTransform() const {
    engine::Camera* camera = engine::Camera::Main();
    return camera ? &camera->Object() : nullptr;
}

void ParticleCameraOffset::OnLateFrame() {
    if (!targetCamera_) return;
    engine::SceneObject* parent = Object().Parent();
    // Starts from the kept position, not the current one, or the pull would add up frame after
    // frame.
    engine::Vector3 base = parent ? parent->Position() + originPos_ : originPos_;
    engine::Vector3 away = base - targetCamera_->Position();
    // With the camera exactly at the base there is no direction to normalize, so the object stays
    // put.
    if (glm::length(away) > 0) Object().SetPosition(base - glm::normalize(away) * offset);
}

}  // namespace VezeZurozu::Net
