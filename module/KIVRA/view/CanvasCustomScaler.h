#pragma once

#include "engine/graphics/Camera.h"

namespace KIVRA {

/// Fills the view of the camera above it with a canvas that has as many units as the screen has pixels, however far the
/// camera zooms and whatever it draws into.
class CanvasCustomScaler : public engine::Component {
public:
    engine::Ref<engine::Camera> targetCamera;
    /// Metres behind the nearest that it sees.
    float depth = 0.05F;
    /// Units from its bottom to its top; the screen's pixels unless set.
    float height = 0;

    void OnCreate() override;
};

}  // namespace KIVRA
