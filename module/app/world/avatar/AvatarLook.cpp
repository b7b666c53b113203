/*
 * Turns the chest and head of a bound avatar towards a target, on top of the rotation that the
 * bones already have. LookAt sets the target; OnPose eases a weight towards 1 while it is near,
 * else towards 0, and scales the turn with it. The last place is kept, so the head can ease back
 * after the target has gone.
 */
#include "module/app/world/avatar/AvatarLook.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/base/Time.h"

ENGINE_COMPONENT(QuveloWorld::AvatarLook, "QuveloWorld.AvatarLook", maxDistance)

namespace QuveloWorld {

using engine::Quaternion;
using engine::SceneObject;
using engine::Vector3;
using VezeZurozu::Net::AvatarContainer;

void AvatarLook::OnAvatarBound(AvatarContainer& container) {
    head_ = container.GetBoneTransform(engine::HumanBone::Head);
    back_ = container.GetBoneTransform(engine::HumanBone::Chest);
}
void AvatarLook::OnAvatarUnbound(AvatarContainer&) { head_ = back_ = nullptr; }

void AvatarLook::LookAt(SceneObject* target) {
    target_ = target;
    wasNear_ = true;
}

void AvatarLook::OnPose() {
    if (!target_ && weight_ <= 0) return;
    bool isNear = false;
    if (target_) {
        place_ = target_->Position();
        isNear = glm::distance(place_, Object().Position()) <= maxDistance;
        // Raised on the step from near to far. LookAt sets wasNear_, so a target that is too far
        // from the start is told as well.
        bool hasGone = std::exchange(wasNear_, isNear) && !isNear;
        if (hasGone) onOverMaxDistance.Raise();
    }
    constexpr float rate = 5;
    constexpr float nothing = 0.01F;
    // The limit keeps a frame of more than 0.2 seconds from overshooting.
    float share = std::min(rate * float(engine::Time::Delta()), 1.0F);
    weight_ = glm::mix(weight_, isNear ? 1.0F : 0.0F, share);
    // Mixing comes close to 0 without getting there; the cut lets the early returns work.
    if (!isNear && weight_ < nothing) weight_ = 0;
    if (!head_ || weight_ == 0) return;

    // As far as necks turn.
    constexpr float sideways = 70;
    constexpr float upwards = 40;
    Vector3 way = glm::inverse(Object().Rotation()) * (place_ - head_->Position());
    float yaw = glm::degrees(std::atan2(way.x, way.z));
    float pitch = -glm::degrees(std::atan2(way.y, glm::length(engine::Vector2(way.x, way.z))));
    Vector3 angles(std::clamp(pitch, -upwards, upwards), std::clamp(yaw, -sideways, sideways), 0);
    constexpr float back = 0.3F;
    // The chest goes first, as its turn carries the head along. A target 90 degrees aside is held
    // at 70: 21 from the chest, 49 more from the head.
    const std::pair<SceneObject*, float> parts[] = {{back_.Get(), back}, {head_.Get(), 1 - back}};
    for (const auto& [bone, part] : parts) {
        if (!bone) continue;
        // The angles are the player's, so the turn is brought into world space by way of the
        // player's rotation.
        Quaternion turn = Object().Rotation() * engine::FromAngles(angles * (weight_ * part)) *
                          glm::inverse(Object().Rotation());
        bone->SetRotation(turn * bone->Rotation());
    }
}

}  // namespace QuveloWorld
