#pragma once

#include "engine/graphics/Camera.h"

namespace QuveloWorld {

/// The sky of the rescue courses. Weak devices see less far there; it stands where that ends, around the camera.
class CourseSky : public engine::Component {
public:
    static float CAMERA_FAR();

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    engine::Ref<engine::Camera> camera_;
    float cachedCameraFarVal_ = 0;
};

}  // namespace QuveloWorld
