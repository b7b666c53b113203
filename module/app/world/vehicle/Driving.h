#pragma once

#include "engine/base/Time.h"
#include "module/app/world/movement/Movement.h"
#include "module/app/world/vehicle/VehicleSettings.h"
#include "module/app/world/vehicle/VehicleStateController.h"

namespace QuveloWorld {

/// How the user's thumb drives a vehicle.
class Driving {
public:
    /// Each frame.
    Way Steer(const WorldVehicleObjectSetting& vehicle, engine::Vector2 thumb, const Way& onFoot,
              float heading);

    /// For as long as the vehicle's boosts last; not while one does.
    void Boost() { boostedAt_ = engine::Time::Now(); }
    bool IsBoosting(const WorldVehicleObjectSetting& vehicle) const;
    /// A share of its full speed; below 0 backwards.
    float speedPercent() const { return speedPercent_; }

private:
    /// 1 without a boost.
    float BoostValue(const WorldVehicleObjectSetting& vehicle) const;

    float speedPercent_ = 0;
    double boostedAt_ = -1e9;
};

/// What a vehicle is doing, by its velocity over the ground before and now. `pace`: metres per second that its driver
/// would run without it.
VehicleStateController::STATE FindDrivingState(const WorldVehicleObjectSetting& vehicle, float pace,
                                               engine::Vector3 before, engine::Vector3 now,
                                               engine::Vector3 ahead);

}  // namespace QuveloWorld
