#pragma once

#include <array>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/SceneObject.h"

namespace engine {

enum class HumanBone : uint8_t {
    Hips,
    LeftUpperLeg,
    RightUpperLeg,
    LeftLowerLeg,
    RightLowerLeg,
    LeftFoot,
    RightFoot,
    Spine,
    Chest,
    Neck,
    Head,
    LeftShoulder,
    RightShoulder,
    LeftUpperArm,
    RightUpperArm,
    LeftLowerArm,
    RightLowerArm,
    LeftHand,
    RightHand,
    LeftToes,
    RightToes,
    LeftEye,
    RightEye,
    Jaw,
    LeftThumb1,
    LeftThumb2,
    LeftThumb3,
    LeftIndex1,
    LeftIndex2,
    LeftIndex3,
    LeftMiddle1,
    LeftMiddle2,
    LeftMiddle3,
    LeftRing1,
    LeftRing2,
    LeftRing3,
    LeftLittle1,
    LeftLittle2,
    LeftLittle3,
    RightThumb1,
    RightThumb2,
    RightThumb3,
    RightIndex1,
    RightIndex2,
    RightIndex3,
    RightMiddle1,
    RightMiddle2,
    RightMiddle3,
    RightRing1,
    RightRing2,
    RightRing3,
    RightLittle1,
    RightLittle2,
    RightLittle3,
    UpperChest,
    None,
};

/// How a human figure stands, whatever its proportions.
struct HumanPose {
    /// Of the hips, from the figure's object, in shares of the hips' height at rest.
    Vector3 bodyPosition{0, 1, 0};
    Quaternion bodyRotation{};
    /// For each bone after the hips its turn from rest: the axis, as long as the angle; 1 is half a circle.
    std::vector<float> muscles;

    static constexpr size_t muscleCount = 3 * (size_t(HumanBone::None) - 1);
};

/// Knows a figure's bones by their human names. How they stand at the first use is the pose at rest.
class Humanoid : public Component {
public:
    /// By number; those that the figure lacks are empty. Without a list they are found by name: "LeftHand".
    std::vector<Ref<SceneObject>> bones;

    /// Null for one that it lacks.
    SceneObject* Bone(HumanBone bone);

    HumanPose Pose();
    /// Muscles whose number doesn't fit are left as they are; non-finite values are refused.
    void SetPose(const HumanPose& pose);

    void OnCreate() override { Prepare(); }

private:
    void Prepare();

    /// For each bone; empty until it is known.
    std::vector<Quaternion> rest_;
    float hipsHeight_ = 1;
};

}  // namespace engine
