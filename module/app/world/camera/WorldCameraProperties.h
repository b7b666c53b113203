#pragma once

#include <cstdint>
#include <optional>

namespace QuveloWorld {

/// From behind, through the avatar's eyes, or at its face.
enum class VIEW_MODE : int32_t { TPS, FPS, SELF };

/// How the camera behaves in one view. Angles are degrees, downwards positive.
struct CameraValues {
    /// The number of a bone; the camera looks at its height.
    int32_t heightBone = 10;
    float rightOffset = 0;
    float defaultDistance = 2.5F;
    float smoothFollow = 10;
    /// Degrees for each unit of a drag: 100 pixels, or 50 on a phone that is held upright.
    float xMouseSensitivity = 30;
    float yMouseSensitivity = 30;
    float yAngleMinLimit = -40;
    float yAngleMaxLimit = 80;
};

/// The three views of a phone that is held one way.
struct CameraViews {
    float maxDistance = 8;
    float maxDistanceSelfie = 3;
    float additionalDistance = 0;
    float additionalDistanceSelfie = 0;
    float initialAngleY = 12;
    float selfieStickAngleY = 0;
    CameraValues first{.defaultDistance = 0};
    CameraValues third;
    CameraValues selfie{.defaultDistance = 1.2F};

    const CameraValues& Of(VIEW_MODE mode) const {
        return mode == VIEW_MODE::FPS ? first : mode == VIEW_MODE::SELF ? selfie : third;
    }
};

/// The camera's tuning, which comes with the content catalogue.
struct WorldCameraProperties {
    CameraViews landscape;
    CameraViews portrait{.maxDistance = 10, .third = {.defaultDistance = 3.5F}};

    /// Of the stage in use; the usual ones without a catalogue.
    static WorldCameraProperties Load();
};

}  // namespace QuveloWorld
