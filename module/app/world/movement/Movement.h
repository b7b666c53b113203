#pragma once

#include <cstdint>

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
};

/// A place where one moves otherwise.
class IMovementPlace {
public:
    virtual ~IMovementPlace() = default;
    virtual MovementParameters Parameters() const = 0;
};

}  // namespace QuveloWorld
