#pragma once

#include "module/app/world/camera/CameraView.h"

namespace QuveloWorld {

enum class ROTATE_MODE : int32_t {
    /// As the user turns it.
    CURRENT,
    /// As the user's character, and so much more.
    TARGET,
    VALUE
};

/// Holds the world's camera for what maps do: its distance, its turn, or both. One stands in the scene.
class FixedCameraController : public CameraView {
public:
    /// After whoever turns characters, before the camera.
    static constexpr int Order = 95;

    /// Null when the scene has none.
    static FixedCameraController* instance();
    /// Lets go of what isn't asked for.
    void Enable(bool fixZoom, bool fixRotation);

    // What it holds while it is asked to.
    float fixZoomValue = 0;
    ROTATE_MODE xAngle{};
    float xAngleValue = 0;
    /// The value counts for a second.
    bool xAngleValueApplyDeltaTime = false;
    ROTATE_MODE yAngle{};
    float yAngleValue = 0;
    bool yAngleValueApplyDeltaTime = false;
    float smoothValue = 12;

    void OnCreate() override;
    void OnLateFrame() override { Hold(); }

private:
    void Hold();

    bool fixZoom_ = false;
    bool fixRotation_ = false;
};

}  // namespace QuveloWorld
