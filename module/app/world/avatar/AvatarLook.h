#pragma once

#include "module/app/room-common/AvatarContainer.h"

namespace QuveloWorld {

/// A player's head, and the back a little, turn to what he looks at.
class AvatarLook : public engine::Component,
                   public VezeZurozu::Net::AvatarPart,
                   public engine::PoseListener {
public:
    /// Metres; from farther away nobody looks at anything.
    float maxDistance = 10;
    /// What it looks at has gone too far away. Told once.
    engine::Event<> onOverMaxDistance;

    /// Null: straight ahead again.
    void LookAt(engine::SceneObject* target);
    engine::SceneObject* lookTarget() const { return target_.Get(); }

    void OnPose() override;
    void OnAvatarBound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& container) override;

private:
    engine::Ref<engine::SceneObject> target_;
    engine::Ref<engine::SceneObject> head_;
    engine::Ref<engine::SceneObject> back_;
    /// How far it has turned, 0 to 1, and to which place last.
    float weight_ = 0;
    engine::Vector3 place_;
    bool wasNear_ = true;
};

}  // namespace QuveloWorld
