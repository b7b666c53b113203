#include "module/QUVELO.Common/camera/ParticleCameraOffset.h"

#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/SceneObject.h"

using VezeZurozu::Net::ParticleCameraOffset;
using VezeZurozu::Net::ParticleSyncedMaterialPropertyAnimation;

ENGINE_COMPONENT(ParticleCameraOffset, "VezeZurozu.Net.ParticleCameraOffset", offset)
ENGINE_RECORD(ParticleSyncedMaterialPropertyAnimation::Data, propertyName, curve)
ENGINE_COMPONENT(ParticleSyncedMaterialPropertyAnimation,
                 "VezeZurozu.Net.ParticleSyncedMaterialPropertyAnimation", animationData)

namespace VezeZurozu::Net {

void ParticleCameraOffset::OnCreate() {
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
    engine::Vector3 base = parent ? parent->Position() + originPos_ : originPos_;
    engine::Vector3 away = base - targetCamera_->Position();
    if (glm::length(away) > 0) Object().SetPosition(base - glm::normalize(away) * offset);
}

void ParticleSyncedMaterialPropertyAnimation::OnCreate() {
    particles_ = Object().Get<engine::Particles>();
    if (!particles_ || !particles_->material || animationData.empty())
        return engine::Destroy(*this);
    // Others may wear the same material.
    particles_->material = particles_->material->Copy();
    for (const Data& each : animationData) driven_.emplace_back(each.propertyName, each.curve);
    Apply(0);
}

void ParticleSyncedMaterialPropertyAnimation::OnFrame() {
    if (particles_) Apply(particles_->Time() / particles_->duration);
}

void ParticleSyncedMaterialPropertyAnimation::Apply(float share) const {
    for (const auto& [property, curve] : driven_) {
        particles_->material->SetNumber(property, curve.At(share));
    }
}

}  // namespace VezeZurozu::Net
