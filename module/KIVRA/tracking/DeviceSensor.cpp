/*
 * Reads the phone's latest motion at each call and keeps nothing; only GetGravityVector turns it
 * to the screen.
 */
#include "module/KIVRA/tracking/DeviceSensor.h"

#include "engine/device/Motion.h"

namespace KIVRA::AR {

using engine::Motion;
using engine::Vector3;

namespace {

/// From the phone's axes to those of the screen, on which the camera's picture stands upright.
Vector3 OnScreen(Vector3 felt) {
    using enum engine::Orientation;
    // In LandscapeLeft a pull of (-1, 0, 0) becomes (0, -1, 0), down on the screen.
    switch (engine::Screen::Orientation()) {
        case PortraitUpsideDown: return {-felt.x, -felt.y, felt.z};
        case LandscapeLeft: return {-felt.y, felt.x, felt.z};
        case LandscapeRight: return {felt.y, -felt.x, felt.z};
        default: return felt;
    }
}

}  // namespace

// From multiples of g, and reversed: (0, -1, 0) gives (0, 9.80665, 0).
Vector3 DeviceSensor::GetRawGravityVector() { return Motion::Now().gravity * -9.80665F; }
Vector3 DeviceSensor::GetRawUserAcceleration() { return Motion::Now().acceleration; }
Vector3 DeviceSensor::GetRawRotationRate() { return Motion::Now().turning; }

Vector3 DeviceSensor::GetGravityVector() {
    Vector3 gravity = OnScreen(Motion::Now().gravity);
    // Almost no length means no reading, and no direction to use.
    if (glm::dot(gravity, gravity) < 1e-12F) return {0, -1, 0};
    return {gravity.x, gravity.y, -gravity.z};
}

}  // namespace KIVRA::AR
