#pragma once

#include <cstdint>

#include "engine/graphics/Camera.h"
#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

/// From behind, through the avatar's eyes, or at its face.
enum class VIEW_MODE : int32_t { TPS, FPS, SELF };

/// The world's one camera, which the user turns.
class ThirdPersonCamera : public engine::Component {
public:
    static constexpr int Order = 100;

    /// Null outside of worlds.
    static ThirdPersonCamera* instance();
    engine::Camera& Camera() const { return *Object().Get<engine::Camera>(); }

    /// As the user set it.
    VIEW_MODE cameraMode() const { return mode_; }
    void ChangeCameraMode(VIEW_MODE mode) { mode_ = mode; }
    /// Only its turn.
    engine::Quaternion GetCameraDirection() const;
    /// There at once.
    void ForceUpdate();

    void OnLateFrame() override { ForceUpdate(); }

private:
    VIEW_MODE mode_ = VIEW_MODE::TPS;
    float turn_ = 0;
};

}  // namespace QuveloWorld
