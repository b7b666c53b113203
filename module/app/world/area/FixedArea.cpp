/*
 * Moves the sphere against the object's own movement in each late frame, so that it stays put in
 * the world.
 */
#include "module/app/world/area/FixedArea.h"

#include "engine/base/Record.h"
#include "module/app/world/area/WorldObjectArea.h"

ENGINE_COMPONENT(QuveloWorld::FixedArea, "QuveloWorld.FixedArea")

namespace QuveloWorld {

void FixedArea::OnCreate() {
    auto* shape = Object().Get<engine::Collider>();
    if (!shape || shape->kind != engine::Collider::Kind::Sphere) return;
    sphere_ = shape;
    placed_ = Object().Position();
    center_ = shape->center;
}

void FixedArea::OnLateFrame() {
    if (!sphere_) return;
    engine::Vector3 way = Object().PointToLocal(placed_);
    // Starts from the saved centre each time, or the shifts would add up from frame to frame.
    sphere_->center = center_ + way;
    auto* area = Object().Get<WorldObjectArea>();
    if (area) area->SetStrayed(glm::length(way) >= sphere_->radius);
}

}  // namespace QuveloWorld
