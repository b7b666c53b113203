#pragma once

#include <optional>

#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"
#include "module/app/world/camera/WorldCameraProperties.h"

namespace QuveloWorld {

/// The camera looks as a panel or an activity needs it while this is there, then glides back. Of several the newest
/// counts, value by value; empty values are the user's.
class CameraView : public engine::Component {
public:
    /// In place of the user's avatar.
    engine::Ref<engine::SceneObject> target;
    /// Compared with an avatar's: it is seen from so much further off, and higher.
    float targetSize = 1;
    std::optional<VIEW_MODE> mode;
    std::optional<float> distance;
    std::optional<float> height;
    /// In place of it: a share of the usual one.
    std::optional<float> heightRatio;
    std::optional<float> rightOffset;
    /// So far left of the middle the target is seen; 1 is half the screen's height.
    std::optional<float> aside;
    /// Degrees: about the vertical axis, and down.
    std::optional<float> rotateX;
    std::optional<float> rotateY;
    /// How fast it turns; 12 is usual.
    std::optional<float> smooth;
    /// How fast it comes to its distance; 10 is usual.
    std::optional<float> smoothFollow;
    /// Degrees for each unit of the user's drags, and the steepest looks down and up that they lead to.
    std::optional<float> sensitivity;
    std::optional<float> steepest;
    std::optional<float> steepestUp;
    /// Else it stands before walls.
    bool passesWalls = false;
    /// Through the eyes of a target that is carried: turns and tilts with it.
    bool rides = false;
    /// Others' avatars aren't drawn that stand nearer to the camera, over the ground.
    std::optional<float> nearLimit;
};

/// The world's camera trembles as long as this is there.
class CameraShake : public engine::Component {
public:
    /// Degrees, sideways and up and down.
    float powerX = 1;
    float powerY = 1;
    /// Seconds from one jolt to the next.
    float interval = 0.05F;

    void OnEnable() override { Start(Shake()); }
    void OnDisable() override;

private:
    engine::Routine Shake() const;
};

}  // namespace QuveloWorld
