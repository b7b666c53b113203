#pragma once

#include <optional>
#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"

namespace KIVRA {

/// Places things in the AR camera's view: on the floor, where a little below the screen's middle points to; or, in
/// sessions without a floor, before the camera.
class ARObjectPlacementManager : public engine::Component {
public:
    /// After the phone has its place.
    static constexpr int Order = 110;

    engine::Ref<engine::Camera> arCamera;
    /// What things stand below, in sessions with and without a floor.
    engine::Ref<engine::SceneObject> slamParent;
    engine::Ref<engine::SceneObject> ui3DParent;
    /// Shows where the next thing will stand.
    engine::Ref<engine::SceneObject> aim;
    /// Of the soft shade below what stands on the floor.
    engine::Shared<engine::Material> shadowReceiveMaterial;

    /// While the floor is seen.
    bool IsDrawAim = false;
    /// Shares of the picture with something over them: no face comes to lie below.
    std::vector<engine::Rect> covered;
    /// Shares of the picture with faces that it shows: nobody comes to stand before them.
    std::vector<engine::Rect> faces;

    /// Whether it stands on the floor. Avatars stand beside each other. A booth keeps its place in the world,
    /// and `Reset` leaves it.
    bool AddObject(engine::SceneObject& object, bool isBooth);
    /// It has its place, and makes no room for others any more.
    void KeepPlace(const engine::SceneObject& object);
    /// `Reset` leaves it from then on.
    void DeleteSceneObjectFromAddedList(const engine::SceneObject& object);
    /// Destroys what was added; false when there was nothing.
    virtual bool Reset();

    /// Where a point of the screen lies on the floor, and how things stand there to face the camera. False: nowhere,
    /// and neither is written.
    bool Screen2ARPlane(engine::Vector2 point, engine::Vector3& position,
                        engine::Quaternion& rotation) const;
    /// Where the user has moved something to, in place of what the screen points to.
    void SetTrackableTargetingPosition(bool useTargeting, engine::Vector3 target);
    engine::Vector3 GetTrackableTargetPosition() const { return target_.value_or(aimPosition_); }

    /// The screen points to a floor.
    bool GetSlamTrackingStatus() const { return isAimedPlain_; }
    /// Hides what was added while the floor is lost.
    void SetActiveSlamContents(bool isSlamTracking);

    void OnFrame() override;
    void OnDisable() override { isAimedPlain_ = false; }

private:
    void UpdateAimPosition();
    void PlaceOnFloor(engine::SceneObject& object);
    /// What stands farther away is larger, so that it looks the same.
    float ScaleThere() const;
    /// Nobody's head is cut off.
    void FitBelowEdge(engine::SceneObject& object) const;
    void PlaceBeforeCamera(engine::SceneObject& object) const;
    void LineUp(const engine::SceneObject& newcomer);
    engine::Routine AddShadow(engine::Ref<engine::SceneObject> object);

    struct Added {
        engine::Ref<engine::SceneObject> object;
        /// Where it would stand alone, and where it was put; so with its size.
        engine::Vector3 start;
        engine::Vector3 place;
        engine::Vector3 startScale;
        engine::Vector3 scale;
        /// By the user, or by a stored edit.
        bool isKept = false;
    };
    std::vector<Added> added_;
    std::optional<engine::Vector3> target_;
    engine::Vector3 aimPosition_;
    engine::Quaternion aimRotation_{1, 0, 0, 0};
    bool isAimedPlain_ = false;
    bool areContentsSeen_ = true;
};

}  // namespace KIVRA
