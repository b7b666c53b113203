#pragma once

#include "engine/base/Math.h"

namespace KIVRA::AR {

/// What the phone's motion sensors tell the recognition library.
struct DeviceSensor {
    /// In metres per second squared, away from the ground.
    static engine::Vector3 GetRawGravityVector();
    static engine::Vector3 GetRawUserAcceleration();
    static engine::Vector3 GetRawRotationRate();
    /// As the screen is turned, and its picture. Of length 1 at rest. A phone that doesn't tell is held upright.
    static engine::Vector3 GetGravityVector();
};

}  // namespace KIVRA::AR
