#pragma once

#include <cstdint>
#include <memory>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace engine {

class Collider;

namespace detail {
struct RigidBody;
/// The bodies' part of a fixed step.
void RunBodies();
}  // namespace detail

/// What falls, is pushed and is stopped by solid shapes: its object, with the shapes on it and below
/// it. A position written to the object moves it at once and keeps its velocity. Switched off it stands
/// still like what has no body.
class Body : public Component {
public:
    /// Along or about the world's axes.
    enum Freeze : uint8_t {
        PositionX = 2,
        PositionY = 4,
        PositionZ = 8,
        RotationX = 16,
        RotationY = 32,
        RotationZ = 64,
        Rotation = 112,
    };
    bool gravity = true;
    /// Nothing moves it but its owner; others are stopped by it.
    bool kinematic = false;
    /// The share of its velocity that it loses in a second.
    float drag = 0;
    float mass = 1;
    /// Of `Freeze`.
    uint8_t frozen = 0;

    /// The one last written, or what the last step left of it.
    Vector3 Velocity() const { return velocity_; }
    void SetVelocity(Vector3 velocity) { velocity_ = velocity; }
    /// Added to the velocity in the next step.
    void Push(Vector3 change) { pushed_ += change; }

    /// Metres per second squared, for all.
    static Vector3& Gravity();

    Body();
    ~Body() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class PhysicsWorld;

    Vector3 velocity_;
    Vector3 pushed_;
    std::unique_ptr<detail::RigidBody> rigid_;
};

/// A component that hears of shapes which pass into its object's or out of them: after each fixed step,
/// if one of the two is a trigger and one belongs to a body. A shape that was switched off tells the other
/// side, one that was destroyed nobody.
class OverlapListener {
public:
    virtual ~OverlapListener() = default;
    virtual void OnOverlapBegin(Collider& /*other*/) {}
    virtual void OnOverlapEnd(Collider& /*other*/) {}
};

/// A component that hears when its object's solid shapes meet others, of which a body is stopped. On edges
/// and seams contacts come and go: to know what somebody stands on, cast downwards.
class ContactListener {
public:
    virtual ~ContactListener() = default;
    virtual void OnContactBegin(Collider& /*other*/) {}
};

}  // namespace engine
