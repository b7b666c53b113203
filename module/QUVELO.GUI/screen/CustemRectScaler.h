#pragma once

#include "engine/base/Ref.h"
#include "engine/scene/Component.h"

namespace engine {
class Camera;
}

/// Makes a layout smaller for a camera that draws into a small picture.
class CustemRectScaler : public engine::Component {
public:
    int32_t minTargetSize = 720;
    engine::Ref<engine::Camera> targetCamera;
    void OnEnable() override;
};
