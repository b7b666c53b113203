#pragma once

#include <array>
#include <optional>

#include "engine/graphics/Camera.h"
#include "engine/scene/SceneObject.h"
#include "module/app/world/camera/CameraView.h"

namespace Quvelo {
class QuveloContext;
}

namespace QuveloWorld {

/// The world's one camera. It follows the user's avatar, or whatever the newest `CameraView` wants, and keeps out of
/// walls. The user turns it by its methods; it reads no touches itself.
class ThirdPersonCamera : public engine::Component {
public:
    static constexpr int Order = 100;

    /// Null outside of worlds.
    static ThirdPersonCamera* instance();
    engine::Camera& Camera() const { return *Object().Get<engine::Camera>(); }

    /// As the user set it.
    VIEW_MODE cameraMode() const { return mode_; }
    void ChangeCameraMode(VIEW_MODE mode);
    /// Between behind the avatar and through its eyes.
    void ToggleCameraMode();
    /// Only its turn.
    engine::Quaternion GetCameraDirection() const { return engine::FromAngles({0, yaw_, 0}); }

    /// By a drag of that many units.
    void RotateCamera(float x, float y);
    /// Degrees; wrapped and kept within the view's limits.
    void SetCameraRotation(float x, float y);
    float rotateX() const { return yaw_; }
    float rotateY() const { return pitch_; }
    void Zoom(float metres);
    void ShakeCamera(float x, float y) { shake_ = {x, y}; }
    /// There at once.
    void ForceUpdate();
    /// Glides to the usual place behind the avatar, from where it is.
    void BeginIntro();
    /// Where the eyes and the other bones are that the views look at.
    void MeasureHeights(Quvelo::QuveloContext& avatar);

    void OnCreate() override;
    void OnLateFrame() override;

private:
    /// What counts now, of the views and the user's settings.
    struct Wish {
        engine::SceneObject* target = nullptr;
        VIEW_MODE mode{};
        const CameraValues* values = nullptr;
        float distance = 0;
        float height = 0;
        float rightOffset = 0;
        float yaw = 0;
        float pitch = 0;
        float smooth = 12;
    };
    Wish FindWish() const;
    const CameraViews& Views() const;
    float Height(VIEW_MODE mode) const;
    /// The wished distance, or as much of it as is free.
    float FreeDistance(engine::Vector3 pivot, engine::Vector3 direction, float distance) const;
    void Place(const Wish& wish, float seconds);
    void ShowOwnAvatar(const Wish& wish, float distance);

    WorldCameraProperties properties_;
    /// By view: how high the bone is that it looks at.
    std::array<std::optional<float>, 3> heights_;
    VIEW_MODE mode_ = VIEW_MODE::TPS;
    float yaw_ = 0;
    float pitch_ = 12;
    /// Of the view from behind, while another one is on.
    engine::Vector2 behind_{0, 12};
    /// As the user has pinched it; none: the view's own.
    std::optional<float> zoom_;
    engine::Vector2 shake_;

    // As it is now, on its way to what is wished for.
    engine::Quaternion turn_{};
    float distance_ = 5;
    std::optional<float> free_;
    engine::Vector2 intro_;
};

/// Keeps its object turned like the camera: billboards, name plates.
class RotationSyncWithCamera : public engine::Component {
public:
    static constexpr int Order = 200;
    void OnLateFrame() override;
};

}  // namespace QuveloWorld
