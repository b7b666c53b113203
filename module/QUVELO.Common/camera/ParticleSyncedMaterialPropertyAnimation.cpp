/*
 * Sets numbers of a particle effect's material from curves, in step with the effect's time.
 * OnCreate swaps in a copy of the material, turns the records into driven pairs and applies the
 * start; OnFrame then applies the share reached.
 */
#include "module/QUVELO.Common/camera/ParticleSyncedMaterialPropertyAnimation.h"

#include "engine/base/Record.h"
#include "engine/graphics/Particles.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

using VezeZurozu::Net::ParticleSyncedMaterialPropertyAnimation;

ENGINE_RECORD(ParticleSyncedMaterialPropertyAnimation::Data, propertyName, curve)
ENGINE_COMPONENT(ParticleSyncedMaterialPropertyAnimation,
                 "VezeZurozu.Net.ParticleSyncedMaterialPropertyAnimation", animationData)

namespace VezeZurozu::Net {

// With no particles, material or records there is nothing to drive, and the component destroys
// itself.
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
    // At 1.5 of a duration of 6 the curves are read at 0.25.
    if (particles_) Apply(particles_->Time() / particles_->duration);
}

void ParticleSyncedMaterialPropertyAnimation::Apply(float share) const {
    for (const auto& [property, curve] : driven_) {
        particles_->material->SetNumber(property, curve.At(share));
    }
}

}  // namespace VezeZurozu::Net
