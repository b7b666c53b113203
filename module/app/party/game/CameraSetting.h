#pragma once

#include "engine/graphics/Camera.h"

namespace QuveloParty {

/// Beside a camera: all that the base's screen shows across, or from bottom to top, is seen on every screen.
class CameraAspectFitter : public engine::Component {
public:
    enum class FitMode : int32_t { HorizontalFit, VerticalFit };

    /// The screen for which the angle was chosen.
    float baseWidth = 750;
    float baseHeight = 1334;
    /// Degrees from the bottom to the top of that screen.
    float targetFov = 60;
    FitMode fitMode = FitMode::HorizontalFit;
    /// Of the angle, while a phone is held wide: there is room enough beside what matters.
    float wideShare = 1;

    void OnEnable() override { Fit(); }
    void OnFrame() override { Fit(); }

private:
    void Fit();
};

/// Where a game's camera stands.
struct CameraSetting {
    engine::Vector3 localPosistion;
    /// Degrees.
    engine::Vector3 localRotation;
    float fov = 60;

    void ApplyTo(engine::Camera& camera) const;
};

/// What the camera sees now, on white: the middle of the screen, as wide as the picture while the phone is held
/// upright, else as high.
engine::Shared<engine::Texture> CroppedCapture(engine::Camera& camera, int width, int height);

}  // namespace QuveloParty
