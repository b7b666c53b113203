#include "engine/animation/Humanoid.h"

#include <cmath>

#include "engine/base/Record.h"

ENGINE_ENUM(engine::HumanBone, Hips, LeftUpperLeg, RightUpperLeg, LeftLowerLeg, RightLowerLeg,
            LeftFoot, RightFoot, Spine, Chest, Neck, Head, LeftShoulder, RightShoulder,
            LeftUpperArm, RightUpperArm, LeftLowerArm, RightLowerArm, LeftHand, RightHand, LeftToes,
            RightToes, LeftEye, RightEye, Jaw, LeftThumb1, LeftThumb2, LeftThumb3, LeftIndex1,
            LeftIndex2, LeftIndex3, LeftMiddle1, LeftMiddle2, LeftMiddle3, LeftRing1, LeftRing2,
            LeftRing3, LeftLittle1, LeftLittle2, LeftLittle3, RightThumb1, RightThumb2, RightThumb3,
            RightIndex1, RightIndex2, RightIndex3, RightMiddle1, RightMiddle2, RightMiddle3,
            RightRing1, RightRing2, RightRing3, RightLittle1, RightLittle2, RightLittle3,
            UpperChest, None)
ENGINE_RECORD(engine::HumanPose, bodyPosition, bodyRotation, muscles)
ENGINE_COMPONENT(engine::Humanoid, "engine.Humanoid", bones)

namespace engine {

SceneObject* Humanoid::Bone(HumanBone bone) const {
    return size_t(bone) < bones.size() ? bones[size_t(bone)].Get() : nullptr;
}

void Humanoid::FindBones() {
    bones.assign(size_t(HumanBone::None), {});
    Object().Walk([this](SceneObject& object) {
        auto bone = ReadEnum<HumanBone>(object.name);
        if (bone && *bone != HumanBone::None && !bones[size_t(*bone)])
            bones[size_t(*bone)] = object;
    });
}

void Humanoid::OnCreate() {
    if (bones.empty()) FindBones();
    rest_.clear();
    for (const Ref<SceneObject>& bone : bones)
        rest_.push_back(bone ? bone->LocalRotation() : Quaternion());
    if (SceneObject* hips = Bone(HumanBone::Hips)) {
        hipsHeight_ = std::max(Object().PointToLocal(hips->Position()).y, 0.01F);
    }
}

HumanPose Humanoid::Pose() const {
    HumanPose pose;
    pose.muscles.assign(HumanPose::muscleCount, 0);
    if (SceneObject* hips = Bone(HumanBone::Hips)) {
        pose.bodyPosition = Object().PointToLocal(hips->Position()) / hipsHeight_;
        pose.bodyRotation = hips->LocalRotation() * Inverse(rest_[0]);
    }
    for (size_t i = 1; i < bones.size(); ++i) {
        if (!bones[i]) continue;
        Vector3 angles = ToAngles(Inverse(rest_[i]) * bones[i]->LocalRotation());
        for (int axis = 0; axis < 3; ++axis) {
            float angle = angles[axis] > 180 ? angles[axis] - 360 : angles[axis];
            pose.muscles[(i - 1) * 3 + size_t(axis)] = angle / 180;
        }
    }
    return pose;
}

void Humanoid::SetPose(const HumanPose& pose) {
    auto isFinite = [](float value) { return std::isfinite(value); };
    bool whole = std::ranges::all_of(pose.muscles, isFinite) &&
                 std::isfinite(glm::dot(pose.bodyPosition, Vector3(1)) +
                               glm::dot(pose.bodyRotation, Quaternion()));
    if (!whole) return;
    if (SceneObject* hips = Bone(HumanBone::Hips)) {
        hips->SetPosition(Object().PointToWorld(pose.bodyPosition * hipsHeight_));
        bool turned = glm::dot(pose.bodyRotation, pose.bodyRotation) > 1e-6F;
        hips->SetLocalRotation((turned ? glm::normalize(pose.bodyRotation) : Quaternion()) *
                               rest_[0]);
    }
    if (pose.muscles.size() != HumanPose::muscleCount) return;
    for (size_t i = 1; i < bones.size(); ++i) {
        if (!bones[i]) continue;
        const float* muscle = &pose.muscles[(i - 1) * 3];
        bones[i]->SetLocalRotation(rest_[i] *
                                   FromAngles(Vector3(muscle[0], muscle[1], muscle[2]) * 180.0F));
    }
}

}  // namespace engine
