/*
 * Reads a figure's stance as numbers that don't depend on its proportions, and puts such numbers
 * on a figure. Prepare finds the bones and records their rotations at rest; Pose measures each
 * bone against that rest and SetPose applies the turns on top of it, so a pose can pass from one
 * figure to another.
 */
#include "engine/animation/Humanoid.h"

#include <algorithm>
#include <cmath>
#include <numbers>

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

namespace {

/// The short way round.
Vector3 ToMuscles(Quaternion turn) {
    // A quaternion and its negative are the same turn; the one with w at or above 0 turns by half
    // a circle at most, which keeps the length of the result within 1.
    if (turn.w < 0) turn = -turn;
    Vector3 axis(turn.x, turn.y, turn.z);
    float length = glm::length(axis);
    if (length < 1e-9F) return {};
    // For a quarter turn length and w are both 0.707, so the angle is 2 * 0.785 and the result has
    // the length 0.5; FromMuscles makes 0.5 * 180 = 90 degrees of it.
    return axis * (2 * std::atan2(length, turn.w) / length / std::numbers::pi_v<float>);
}

Quaternion FromMuscles(Vector3 muscles) {
    float share = glm::length(muscles);
    return share < 1e-9F ? Quaternion() : AngleAxis(share * 180, muscles);
}

}  // namespace

// A filled `rest_` marks that this has run, so bones listed later get no new rest rotation.
void Humanoid::Prepare() {
    if (!rest_.empty()) return;
    if (bones.empty()) {
        bones.resize(size_t(HumanBone::None));
        Object().Walk([this](SceneObject& object) {
            auto bone = ReadEnum<HumanBone>(object.name);
            // Digits read as a bone too, but no bone is called so.
            bool isName = bone && *bone < HumanBone::None && EnumName(*bone) == object.name;
            if (isName && !bones[size_t(*bone)]) bones[size_t(*bone)] = object;
        });
    }
    // A given list may have another length; `rest_` must have one entry for each bone number.
    bones.resize(size_t(HumanBone::None));
    for (const Ref<SceneObject>& bone : bones)
        rest_.push_back(bone ? bone->LocalRotation() : Quaternion());
    if (const auto& hips = bones[size_t(HumanBone::Hips)]) {
        // Pose divides by this height, so it must not reach 0.
        hipsHeight_ = std::max(Object().PointToLocal(hips->Position()).y, 0.01F);
    }
}

SceneObject* Humanoid::Bone(HumanBone bone) {
    Prepare();
    return size_t(bone) < bones.size() ? bones[size_t(bone)].Get() : nullptr;
}

HumanPose Humanoid::Pose() {
    HumanPose pose;
    pose.muscles.assign(HumanPose::muscleCount, 0);
    if (SceneObject* hips = Bone(HumanBone::Hips)) {
        pose.bodyPosition = Object().PointToLocal(hips->Position()) / hipsHeight_;
        pose.bodyRotation = hips->LocalRotation() * Inverse(rest_[0]);
    }
    for (size_t i = 1; i < rest_.size(); ++i) {
        SceneObject* bone = Bone(HumanBone(i));
        if (!bone) continue;
        Vector3 muscles = ToMuscles(Inverse(rest_[i]) * bone->LocalRotation());
        // The hips have no muscles, hence i - 1: RightUpperLeg is bone 2 and fills the numbers 3
        // to 5.
        std::copy_n(&muscles.x, 3, &pose.muscles[(i - 1) * 3]);
    }
    return pose;
}

void Humanoid::SetPose(const HumanPose& pose) {
    auto isFinite = [](float value) { return std::isfinite(value); };
    bool whole = std::ranges::all_of(pose.muscles, isFinite) &&
                 std::isfinite(glm::dot(pose.bodyPosition, Vector3(1)) +
                               glm::dot(pose.bodyRotation, pose.bodyRotation));
    // Decided before the first bone moves, so a refused pose leaves the figure untouched.
    if (!whole) return;
    if (SceneObject* hips = Bone(HumanBone::Hips)) {
        hips->SetPosition(Object().PointToWorld(pose.bodyPosition * hipsHeight_));
        // A rotation of almost no length can't be normalized and counts as no turn.
        bool turned = glm::dot(pose.bodyRotation, pose.bodyRotation) > 1e-6F;
        hips->SetLocalRotation((turned ? glm::normalize(pose.bodyRotation) : Quaternion()) *
                               rest_[0]);
    }
    if (pose.muscles.size() != HumanPose::muscleCount) return;
    for (size_t i = 1; i < rest_.size(); ++i) {
        const float* muscle = &pose.muscles[(i - 1) * 3];
        if (SceneObject* bone = Bone(HumanBone(i)))
            bone->SetLocalRotation(rest_[i] * FromMuscles({muscle[0], muscle[1], muscle[2]}));
    }
}

}  // namespace engine
