#pragma once

#include <functional>
#include <vector>

#include "engine/animation/Animated.h"
#include "engine/animation/Humanoid.h"
#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

/// Turns a player's head to what it looks at, and reaches with the right hand for the camera that takes its picture.
/// Without a target the look comes back by itself.
class IKController : public engine::Component, public engine::PoseListener {
public:
    engine::Ref<engine::SceneObject> lookAtTarget;
    /// Held by the right hand.
    engine::Ref<engine::SceneObject> cameraGripOn;
    /// How much of the turn body and head take.
    float wight_body = 0.3F;
    float wight_head = 0.7F;
    /// Metres.
    float maxDistance = 10;
    /// While the target is farther away.
    std::function<void()> onOverMaxDistance;

    void OnPose() override;

private:
    struct Bend {
        engine::Ref<engine::SceneObject> bone;
        engine::Quaternion before, after;
    };

    engine::SceneObject* Bone(engine::HumanBone bone) const;
    void Look(engine::HumanBone bone, float weight);
    void Reach(engine::Vector3 grip);
    void SetTurn(engine::SceneObject& bone, const engine::Quaternion& rotation);
    void Straighten();

    /// Of this frame. The motions of an avatar that nobody sees write no bones: then they are taken back.
    std::vector<Bend> bends_;
    float weight_ = 0;
    engine::Vector3 lastLookAtPosition_;
};

}  // namespace QuveloWorld
