/*
 * Ties a collider to the physics world: enabling it adds a shape there, disabling it removes that
 * shape, and its bounds are read from the shape after an update.
 */
#include "engine/physics/Collider.h"

#include "engine/base/Record.h"
#include "engine/graphics/Mesh.h"
#include "engine/physics/PhysicsWorld.h"

ENGINE_ENUM(engine::Collider::Kind, Box, Sphere, Capsule, Mesh)
ENGINE_ENUM(engine::Combine, Average, Minimum, Multiply, Maximum)
ENGINE_COMPONENT(engine::Collider, "engine.Collider", kind, center, size, radius, height, mesh,
                 trigger, friction, bounce, frictionRule, bounceRule)

namespace engine {

// Defined here because the `unique_ptr` needs the complete `ColliderShape`, which the header only
// declares.
Collider::Collider() = default;
Collider::~Collider() = default;
void Collider::OnEnable() { PhysicsWorld::Now().Add(*this); }
void Collider::OnDisable() { PhysicsWorld::Now().Remove(*this); }

engine::Body* Collider::Body() const { return Object().GetAbove<engine::Body>(); }

engine::Bounds Collider::Bounds() {
    // Without a shape there is just the centre, with no extent.
    if (!shape_) return {Object().PointToWorld(center), {}};
    // Fields are compared once a frame, so listing the shape makes later writes count now.
    PhysicsWorld::Now().List(*shape_);
    PhysicsWorld::Now().UpToDate();
    btVector3 least;
    btVector3 most;
    shape_->object.getCollisionShape()->getAabb(shape_->object.getWorldTransform(), least, most);
    return engine::Bounds::Of(detail::FromBullet(least), detail::FromBullet(most));
}

}  // namespace engine
