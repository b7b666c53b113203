/*
 * Keeps walls passable by switching their colliders off at creation, until AllOn closes those that
 * list a category and AllOff opens them all again.
 */
#include "module/app/world/vehicle/VehicleBlockCollider.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Common/base/Debug.h"

ENGINE_COMPONENT(QuveloWorld::VehicleBlockCollider, "QuveloWorld.VehicleBlockCollider", categories)

namespace QuveloWorld {

void VehicleBlockCollider::OnCreate() {
    collider_ = Object().Get<engine::Collider>();
    // Without a collider the wall stays in the scene and is only reported; AllOn and AllOff pass
    // over it.
    if (collider_) return collider_->SetEnabled(false);
    VezeZurozu::Net::Debug::LogError("VehicleBlockCollider has not any collider " +
                                     Object().Path());
}

void VehicleBlockCollider::AllOn(CATEGORY category) {
    // This only adds walls: those closed for an earlier category stay closed until AllOff.
    for (const auto* wall : engine::Scenes::All<VehicleBlockCollider>()) {
        bool stops = std::ranges::find(wall->categories, category) != wall->categories.end();
        if (stops && wall->collider_) wall->collider_->SetEnabled(true);
    }
}

void VehicleBlockCollider::AllOff() {
    for (const auto* wall : engine::Scenes::All<VehicleBlockCollider>()) {
        if (wall->collider_) wall->collider_->SetEnabled(false);
    }
}

}  // namespace QuveloWorld
