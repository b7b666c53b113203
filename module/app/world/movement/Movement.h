#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Math.h"

namespace QuveloWorld {

enum class MOVE_STATE : int32_t { IDLE, WALK, RUN };
/// As devices tell each other.
enum class JUMP_STATE : int32_t {
    NONE,
    TRY_JUMP,
    TRY_ROCKET_JUMP,
    TRY_SUPER_JUMP,
    JUMPING = 100,
    ROCKET_JUMPING,
    SUPER_JUMPING,
    FALL = 200,
    PARACHUTE,
    LAND = 300
};
constexpr bool IsInAir(JUMP_STATE state) {
    return state >= JUMP_STATE::JUMPING && state < JUMP_STATE::LAND;
}
/// Asked for, not begun yet.
constexpr bool IsTried(JUMP_STATE state) {
    return state > JUMP_STATE::NONE && state < JUMP_STATE::JUMPING;
}
enum class MOVE_AREA : int32_t { GROUND, WATER, SNOW };

/// Factors of what a character can do.
struct MovementModifier {
    float speed = 1;
    float jump = 1;
    float drag = 1;
    /// From which height and time on it falls. Only the avatar's size sets that.
    float fall = 1;

    MovementModifier& operator*=(const MovementModifier& other) {
        speed *= other.speed;
        jump *= other.jump;
        drag *= other.drag;
        fall *= other.fall;
        return *this;
    }
};

/// How one moves where nothing changes it. Metres and seconds.
struct MovementParameters {
    float acceleration = 4.5F;
    float minimumMoveSpeed = 0;
    float jumpForce = 2.7F;
    float dragInFall = 1;
    float delayAfterLanding = 1;
    float minimumDistanceForFall = 1;
    float durationRequiredToFall = 1.2F;
    /// Added to the velocity: wind, a stream.
    engine::Vector3 environmentForce;
    /// How fast the avatar's motions play.
    struct Pace {
        float walk = 1, run = 1, jumpIdle = 1, jumpMove = 1, fall = 1, land = 1;
    };
    Pace pace;
};

/// Where a character would go.
struct Way {
    engine::Vector3 direction;
    /// Times `acceleration`.
    float speed = 0;
    /// Degrees.
    float heading = 0;
};

/// What a character goes with in place of its feet: a component beside it.
class IMount {
public:
    virtual ~IMount() = default;
    /// Where the user's thumb leads it, as each frame asks anew; `onFoot` is where one would walk.
    virtual Way Steer(engine::Vector2 thumb, const Way& onFoot) = 0;
    /// How it goes from now on, as far as its user's device has told.
    virtual void OnMoved(engine::Vector3 velocity, float heading) = 0;
    /// Of the common pool; "" for the usual one.
    virtual std::string LandingEffect() const = 0;
};

/// A place where one moves otherwise.
class IMovementPlace {
public:
    virtual ~IMovementPlace() = default;
    virtual MovementParameters Parameters() const = 0;
    /// Of several the highest counts; below 0 none.
    virtual int Priority() const = 0;
};

}  // namespace QuveloWorld
