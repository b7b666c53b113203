#pragma once

#include "engine/graphics/Camera.h"

/// Places the camera beside it before an avatar. Both have the same parent.
class QuveloCamera : public engine::Component {
public:
    enum class PositionType : int32_t {
        Full,
        Face,
        FaceDetail,
        Gesture,
        Nail,
        Home,
        Unknown = 1000
    };

    /// The avatar's.
    engine::Ref<engine::SceneObject> contextTransform;

    PositionType Position() const { return position_; }
    void SetPosition(PositionType position);
    /// Where the camera stands, as its parent sees it; its origin for an unknown place.
    engine::Vector3 GetCameraPosition(PositionType position) const;
    /// Close views follow the height of the user's avatar.
    void UpdateCameraTransforms();

    void OnStart() override;

private:
    PositionType position_ = PositionType::Home;
    bool hasStarted_ = false;
};
