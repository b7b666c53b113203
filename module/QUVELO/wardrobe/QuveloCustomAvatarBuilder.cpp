/*
 * Keeps a Humanoid component on the animator's object that lists the avatar's bones in the order
 * of the human bones. Humanoid() makes a plain one on demand; EnsureAvatar replaces it when
 * deformations shift the bones at rest. The type DynamicHumanoid marks one built with
 * deformations, so that a later call without them knows it has to go back to a plain one.
 */
#include "module/QUVELO/wardrobe/QuveloCustomAvatarBuilder.h"

#include "engine/base/Record.h"

namespace Quvelo {

using engine::HumanBone;
using engine::SceneObject;
using Deformations = std::vector<QuveloMetadata::DeformationItem>;

/// One whose bones rest elsewhere than in the base model.
class DynamicHumanoid : public engine::Humanoid {};

}  // namespace Quvelo

ENGINE_COMPONENT(Quvelo::DynamicHumanoid, "Quvelo.DynamicHumanoid")

namespace Quvelo {

namespace {

// The position in this list is the HumanBone value, so the order is fixed. Each name goes to
// context.Bone as it stands, "upperReg_R" and "lowerReg_R" included.
constexpr const char* baseModelNames[] = {
    "hips",        "upperLeg_L",  "upperReg_R",  "lowerLeg_L",  "lowerReg_R",  "foot_L",
    "foot_R",      "spine",       "chest",       "neck",        "head",        "shoulder_L",
    "shoulder_R",  "upperArm_L",  "upperArm_R",  "lowerArm_L",  "lowerArm_R",  "hand_L",
    "hand_R",      "toes_L",      "toes_R",      "eye_L",       "eye_R",       "mouth",
    "thumbPro_L",  "thumbInt_L",  "thumbDis_L",  "indexPro_L",  "indexInt_L",  "indexDis_L",
    "middlePro_L", "middleInt_L", "middleDis_L", "ringPro_L",   "ringInt_L",   "ringDis_L",
    "littlePro_L", "littleInt_L", "littleDis_L", "thumbPro_R",  "thumbInt_R",  "thumbDis_R",
    "indexPro_R",  "indexInt_R",  "indexDis_R",  "middlePro_R", "middleInt_R", "middleDis_R",
    "ringPro_R",   "ringInt_R",   "ringDis_R",   "littlePro_R", "littleInt_R", "littleDis_R",
    "chestUpper"};
// Catches a missing or surplus name, but not two that are swapped.
static_assert(std::size(baseModelNames) == size_t(HumanBone::None));

}  // namespace

std::span<const char* const> QuveloCustomAvatarBuilder::BoneNames() { return baseModelNames; }

engine::Humanoid* QuveloCustomAvatarBuilder::Humanoid(QuveloContext& context) {
    if (!context.Animator()) return nullptr;
    SceneObject& body = context.Animator()->Object();
    if (!body.Get<engine::Humanoid>()) EnsureAvatar(context);
    return body.Get<engine::Humanoid>();
}

bool QuveloCustomAvatarBuilder::EnsureAvatar(QuveloContext& context,
                                             const Deformations& deformations) {
    if (!context.Animator()) return false;
    SceneObject& body = context.Animator()->Object();
    auto* present = body.Get<engine::Humanoid>();
    // Nothing changes if a plain one is there and no deformation is asked for. With deformations
    // it is rebuilt each time, even for the same ones.
    if (deformations.empty() && present && !dynamic_cast<DynamicHumanoid*>(present)) return false;
    if (present) DestroyNow(*present);

    BoneStore atRest = context.StoreBones();
    for (const auto& item : deformations) {
        SceneObject* bone = context.Bone(item.name);
        if (!bone) continue;
        // Offsets add to the local position, so two items for one bone add up.
        bone->SetLocalPosition(bone->LocalPosition() +
                               engine::Vector3{item.positionX, item.positionY, item.positionZ});
    }
    auto know = [&context](engine::Humanoid& made) {
        // A name without a bone still gets its entry, which keeps the later ones at their index.
        for (const char* name : baseModelNames) made.bones.emplace_back(context.Bone(name));
    };
    if (deformations.empty()) {
        // Pose() is called here, while the bones still stand at their shifted places.
        body.Add<engine::Humanoid>(know).Pose();
    } else {
        body.Add<DynamicHumanoid>(know).Pose();
    }
    return true;
}

}  // namespace Quvelo
