#pragma once

#include <array>
#include <optional>
#include <utility>
#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/scene/SceneObject.h"
#include "module/app/world/camera/CameraView.h"

namespace Quvelo {
class QuveloContext;
}

namespace QuveloWorld {

/// The world's one camera. It follows the user's avatar, or whatever the newest `CameraView` wants, and keeps out of
/// walls. The user turns it by its methods; it reads no touches itself.
class ThirdPersonCamera : public engine::Component, public engine::CameraListener {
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
    /// As it is now, which a panel or a gesture may have changed.
    VIEW_MODE viewMode() const { return FindWish().mode; }
    /// Carried along, so that it turns with what lies below the user by itself.
    bool IsRiding() const { return FindWish().rides; }
    /// Only its turn: where "ahead" is.
    engine::Quaternion GetCameraDirection() const {
        return engine::FromAngles({0, FindWish().yaw, 0});
    }

    /// By a drag of that many units.
    void RotateCamera(float x, float y);
    /// Degrees; wrapped and kept within the view's limits.
    void SetCameraRotation(float x, float y);
    float rotateX() const { return yaw_; }
    float rotateY() const { return pitch_; }
    void Zoom(float metres);
    /// Those who check maps see them from far off, and from right above.
    void SetReviewerMode();
    void ShakeCamera(float x, float y) { shake_ = {x, y}; }
    /// There at once.
    void ForceUpdate();
    /// The user has come: from behind one sees oneself first, through the eyes what lies ahead.
    void Greet(const engine::SceneObject& user);
    /// Glides to the usual place behind the avatar, from where it is.
    void BeginIntro();
    /// Where the eyes and the other bones are that the views look at. Small ones hold the camera nearer to their face.
    void MeasureHeights(Quvelo::QuveloContext& avatar);

    void OnCreate() override;
    void OnLateFrame() override;
    void OnBeforeDraw(engine::Camera& camera) override;
    void OnAfterDraw(engine::Camera& camera) override;

private:
    /// What counts now, of the views and the user's settings.
    struct Wish {
        engine::SceneObject* target = nullptr;
        VIEW_MODE mode{};
        const CameraValues* values = nullptr;
        float distance = 0;
        float height = 0;
        float rightOffset = 0;
        float aside = 0;
        float yaw = 0;
        float pitch = 0;
        float smooth = 12;
        float smoothFollow = 10;
        bool passesWalls = false;
        bool rides = false;
    };
    /// How high the bone is that a view looks at, by view.
    using Heights = std::array<std::optional<float>, 3>;

    Wish FindWish() const;
    /// Where the view looks when it begins.
    void Aim();
    const CameraViews& Views() const;
    float Height(VIEW_MODE mode) const;
    float MaxDistance() const;
    /// The steepest looks that views allow; empty ones are the mode's own.
    struct Steepest {
        std::optional<float> down;
        std::optional<float> up;
    };
    /// Wrapped, and kept within these limits.
    float Pitch(float degrees, VIEW_MODE mode, const Steepest& steepest) const;
    /// The wished distance, or as much of it as is free.
    float FreeDistance(engine::Vector3 pivot, engine::Vector3 direction, float distance) const;
    /// On courses one sees where one runs.
    void TurnAfterRunner(float seconds);
    void Place(const Wish& wish, float seconds);
    void Ride(const Wish& wish, float seconds);
    void ShowOwnAvatar(const Wish& wish, float distance);
    /// Only of the picture that is being drawn.
    void LeaveOut(const engine::SceneObject& player);

    WorldCameraProperties properties_;
    Heights wide_;
    Heights upright_;
    /// The avatar's height, compared with the usual one.
    float size_ = 1;
    VIEW_MODE mode_ = VIEW_MODE::TPS;
    float yaw_ = 0;
    float pitch_ = 12;
    /// Of the view from behind, while another one is on.
    engine::Vector2 behind_{0, 12};
    /// As the user has pinched it; none: the view's own.
    std::optional<float> zoom_;
    engine::Vector2 shake_;
    /// When a finger has last turned it.
    double turnedAt_ = 0;

    // As it is now, on its way to what is wished for.
    engine::Quaternion turn_{};
    float distance_ = 5;
    float aside_ = 0;
    std::optional<float> free_;
    engine::Vector2 intro_;

    /// Where the user looked when the ride began, and the turn within it.
    std::optional<engine::Vector2> rideFrom_;
    engine::Quaternion ride_{};

    /// It would be seen from within.
    bool hidesUser_ = false;
    /// What is left out of the picture that is being drawn, with its layer; and the camera's own layers.
    std::vector<std::pair<engine::Ref<engine::SceneObject>, int>> leftOut_;
    int layers_ = -1;
};

/// Keeps its object turned like the camera: billboards, name plates.
class RotationSyncWithCamera : public engine::Component {
public:
    static constexpr int Order = 200;

    /// 1, 2 and 4 for x, y and z: the others keep their angles.
    int freezeAxis = 7;

    void OnLateFrame() override;
};

}  // namespace QuveloWorld
