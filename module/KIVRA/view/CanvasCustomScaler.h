#pragma once

#include "engine/graphics/Camera.h"

namespace KIVRA {

/// Scales its object so that the view of the camera above it is so many units high there, however far it zooms.
class CanvasCustomScaler : public engine::Component {
public:
    engine::Ref<engine::Camera> targetCamera;
    /// The screen's pixels unless set.
    float height = 0;

    void OnStart() override;
};

}  // namespace KIVRA
