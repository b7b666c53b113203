/*
 * Enters a body in the current physics world when it is enabled, takes it out when it is disabled,
 * and holds the gravity that all bodies share.
 */
#include "engine/physics/Body.h"

#include "engine/base/Record.h"
#include "engine/physics/PhysicsWorld.h"

ENGINE_COMPONENT(engine::Body, "engine.Body", gravity, kinematic, drag, mass, frozen)

namespace engine {

namespace {
struct GravityValue {
    Vector3 value{0, -9.81F, 0};
};
Global<GravityValue> gravity;
}  // namespace

Vector3& Body::Gravity() { return engine::gravity->value; }

Body::Body() = default;
Body::~Body() = default;
void Body::OnEnable() { PhysicsWorld::Now().Add(*this); }
void Body::OnDisable() { PhysicsWorld::Now().Remove(*this); }

}  // namespace engine
