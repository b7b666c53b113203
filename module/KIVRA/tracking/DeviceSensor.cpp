#include "module/KIVRA/tracking/DeviceSensor.h"

#include "engine/device/Motion.h"

namespace KIVRA::AR {

using engine::Motion;
using engine::Vector3;

Vector3 DeviceSensor::GetRawGravityVector() { return Motion::Now().gravity * -9.80665F; }
Vector3 DeviceSensor::GetRawUserAcceleration() { return Motion::Now().acceleration; }
Vector3 DeviceSensor::GetRawRotationRate() { return Motion::Now().turning; }

Vector3 DeviceSensor::GetGravityVector() {
    Vector3 gravity = Motion::Now().gravity;
    if (glm::dot(gravity, gravity) < 1e-12F) return {0, -1, 0};
    return {gravity.x, gravity.y, -gravity.z};
}

}  // namespace KIVRA::AR
