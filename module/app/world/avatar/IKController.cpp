/*
 * Bends the avatar's bones on top of the pose on each OnPose. First the turns of the last call are
 * taken back, then a weight glides towards 1 or 0, and chest and head turn by their shares of it.
 * The arm comes last, as its reach is worked out from where the shoulder is after the chest has
 * turned. Every turn goes through SetTurn, which notes it for Straighten.
 */
#include "module/app/world/avatar/IKController.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/app/room-common/AvatarContainer.h"

ENGINE_COMPONENT(QuveloWorld::IKController, "QuveloWorld.IKController", lookAtTarget, cameraGripOn,
                 wight_body, wight_head, maxDistance)

namespace QuveloWorld {

using engine::HumanBone;
using engine::Quaternion;
using engine::SceneObject;
using engine::Vector3;

SceneObject* IKController::Bone(HumanBone bone) const {
    auto* avatar = Object().Get<VezeZurozu::Net::AvatarContainer>();
    return avatar ? avatar->GetBoneTransform(bone) : nullptr;
}

void IKController::OnPose() {
    Straighten();
    bool holdsCamera = lookAtTarget && cameraGripOn;
    bool isNear =
        lookAtTarget && glm::distance(lookAtTarget->Position(), Object().Position()) <= maxDistance;
    if (lookAtTarget) {
        // Remembered so that the look can fade out in a direction once the target is gone.
        lastLookAtPosition_ = lookAtTarget->Position();
        if (!isNear && onOverMaxDistance) onOverMaxDistance();
    }
    constexpr float rate = 5;
    float goal = isNear || holdsCamera ? 1 : 0;
    // At a delta of 0.02 a tenth of the gap is closed: 0, 0.1, 0.19. The clamp keeps a frame
    // longer than 0.2 from shooting past the goal.
    weight_ = glm::mix(weight_, goal, engine::Clamp01(rate * float(engine::Time::Delta())));
    constexpr float almostNone = 0.01F;
    if (weight_ > almostNone) {
        Look(HumanBone::Chest, weight_ * wight_body);
        Look(HumanBone::Head, weight_ * wight_head);
    }
    constexpr float gripBelow = 0.5F;
    if (holdsCamera) Reach(cameraGripOn->Position() - cameraGripOn->Up() * gripBelow);
}

void IKController::Straighten() {
    for (const Bend& bend : std::exchange(bends_, {})) {
        // A bone that no longer has the noted rotation was written by something else since, and
        // stays as it is. Otherwise the turns would add up from call to call.
        if (bend.bone && bend.bone->LocalRotation() == bend.after)
            bend.bone->SetLocalRotation(bend.before);
    }
}

void IKController::SetTurn(SceneObject& bone, const Quaternion& rotation) {
    Quaternion before = bone.LocalRotation();
    bone.SetRotation(rotation);
    bends_.push_back({bone, before, bone.LocalRotation()});
}

/// Nobody looks behind without turning round.
void IKController::Look(HumanBone bone, float weight) {
    SceneObject* turned = Bone(bone);
    if (!turned || weight <= 0) return;
    constexpr float farthest = 70;
    Vector3 ahead = Object().Forward();
    Vector3 way = lastLookAtPosition_ - turned->Position();
    float angle = engine::AngleBetween(ahead, way);
    // At an angle of 140 half the weight is used, at 35 all of it. The lower bound of 1 avoids
    // dividing by zero.
    float share = weight * std::min(farthest / std::max(angle, 1.0F), 1.0F);
    SetTurn(*turned,
            glm::slerp(Quaternion{}, engine::FromTo(ahead, way), share) * turned->Rotation());
}

/// As far as the arm goes; the elbow stays on its side.
void IKController::Reach(Vector3 grip) {
    SceneObject* upper = Bone(HumanBone::RightUpperArm);
    SceneObject* lower = Bone(HumanBone::RightLowerArm);
    SceneObject* hand = Bone(HumanBone::RightHand);
    if (!upper || !lower || !hand) return;
    Vector3 shoulder = upper->Position();
    float first = glm::distance(shoulder, lower->Position());
    float second = glm::distance(lower->Position(), hand->Position());
    constexpr float almostStraight = 0.97F;
    Vector3 way = grip - shoulder;
    // Kept a little short of the full arm, so that the elbow stays bent.
    float length = std::min(glm::length(way), (first + second) * almostStraight);
    way = glm::normalize(way);
    // Law of cosines: with both parts 0.3 and length 0.4, the elbow lies 0.2 along the way and
    // about 0.22 aside.
    float along = (first * first + length * length - second * second) / (2 * length);
    float aside = std::sqrt(std::max(first * first - along * along, 0.0F));
    Vector3 down = glm::normalize(glm::cross(glm::cross(way, Vector3(0, -1, 0)), way));
    Vector3 elbow = shoulder + way * along + down * aside;
    SetTurn(*upper,
            engine::FromTo(lower->Position() - shoulder, elbow - shoulder) * upper->Rotation());
    Vector3 wrist = shoulder + way * length;
    // Positions are read again here, because turning the upper arm has moved elbow and hand.
    SetTurn(*lower,
            engine::FromTo(hand->Position() - lower->Position(), wrist - lower->Position()) *
                lower->Rotation());
    // What it holds goes on where the arm ends.
    SetTurn(*hand, lower->Rotation());
}

}  // namespace QuveloWorld
