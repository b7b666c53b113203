/*
 * Turns the thumb, or the way on foot, into a vehicle's direction, speed and heading, and finds
 * the state that fits its velocity. Steer carries its share of speed from frame to frame; Boost
 * only notes a time, from which later calls work out the extra speed.
 */
#include "module/app/world/vehicle/Driving.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace QuveloWorld {

using engine::Vector3;

namespace {

/// Seconds in which a boost comes, and goes.
constexpr float boostRamp = 0.5F;

/// From each value on, so much.
struct Step {
    float above;
    float share;
};
float ShareOf(float value, std::span<const Step> steps) {
    for (const Step& step : steps) {
        // The first match wins, so the steps must run from high to low.
        if (std::abs(value) > step.above) return std::copysign(step.share, value);
    }
    return 0;
}

}  // namespace

Way Driving::Steer(const WorldVehicleObjectSetting& vehicle, engine::Vector2 thumb,
                   const Way& onFoot, float heading) {
    if (!vehicle.isInputRotate) {
        return {onFoot.direction, onFoot.speed * vehicle.magnification, onFoot.heading};
    }
    constexpr float pushed = 0.2F;
    // The settings count frames of a sixtieth of a second; slow phones drive as fast and turn as sharply.
    constexpr float rate = 60;
    float frames = rate * float(engine::Time::Delta());
    float slower = vehicle.decreaseSpeedPerFrame * frames;
    if (std::abs(thumb.y) > pushed) {
        speedPercent_ += std::copysign(vehicle.accSpeedPerFrame * frames, thumb.y);
    } else if (std::abs(speedPercent_) < 2 * slower) {
        // Less than two steps from 0 it stops at once, so the subtraction below cannot swing past
        // 0.
        speedPercent_ = 0;
    } else {
        speedPercent_ -= std::copysign(slower, speedPercent_);
    }
    // The clamp also takes off the last frame's boost: at full speed with a factor of 1.5, the
    // stored 1.5 goes back to 1 before it is multiplied again.
    speedPercent_ =
        std::clamp(speedPercent_, vehicle.backMagnification, 1.0F) * BoostValue(vehicle);

    static constexpr Step bySpeed[] = {{0.5F, 1}, {0.25F, 0.5F}, {0.1F, 0.2F}, {0.01F, 0.05F}};
    static constexpr Step byThumb[] = {{0.5F, 1}, {0.3F, 0.5F}, {0.15F, 0.25F}};
    // Backwards it turns the other way.
    float turn = ShareOf(speedPercent_, bySpeed) * ShareOf(thumb.x, byThumb);
    heading += turn * vehicle.rotateAnglePerFrame * frames;
    return {engine::FromAngles({0, heading, 0}) * Vector3(0, 0, 1),
            speedPercent_ * vehicle.magnification, heading};
}

bool Driving::IsBoosting(const WorldVehicleObjectSetting& vehicle) const {
    return engine::Time::Now() - boostedAt_ < double(std::max(vehicle.boostDuration, boostRamp));
}

float Driving::BoostValue(const WorldVehicleObjectSetting& vehicle) const {
    if (!IsBoosting(vehicle)) return 1;
    auto since = float(engine::Time::Now() - boostedAt_);
    // With a duration of 2 and a magnification of 1.5 the result is 1.0625 after 0.25 seconds, 1.5
    // from 0.5 to 1.5, and 1.25 at 1.75. A boost no longer than the ramp starts at its full value
    // and only falls.
    float left = std::max(vehicle.boostDuration, boostRamp) - since;
    float share =
        left <= boostRamp ? left / boostRamp : std::min(std::pow(since / boostRamp, 3.0F), 1.0F);
    return 1 + (vehicle.boostMagnification - 1) * share;
}

VehicleStateController::STATE FindDrivingState(const WorldVehicleObjectSetting& vehicle, float pace,
                                               Vector3 before, Vector3 now, Vector3 ahead) {
    using enum VehicleStateController::STATE;
    constexpr float equal = 0.001F;
    before.y = now.y = 0;
    float speed = glm::dot(ahead, now);
    float top = pace * vehicle.magnification;
    float braking = top * (vehicle.decreaseSpeedPerFrame - vehicle.backMagnification);
    if (speed + equal < 0) return Back;
    if (speed < glm::dot(ahead, before) - braking + equal) return Back;
    if (speed >= top + equal) return Boost;
    if (speed <= top * vehicle.backMagnification - equal) return Boost;
    if (speed >= top - equal) return MaxSpeed;
    // Move needs a change in speed; a steady one below the top gives Idle.
    return std::abs(glm::length(before) - glm::length(now)) >= equal ? Move : Idle;
}

}  // namespace QuveloWorld
