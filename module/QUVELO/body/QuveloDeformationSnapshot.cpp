/*
 * Puts a figure into its rest pose or its current animation pose, with the deformations on top, so
 * that bones and corners can be measured until the snapshot ends.
 */
#include "module/QUVELO/body/QuveloDeformationSnapshot.h"

#include "module/QUVELO/wardrobe/QuveloCustomAvatarBuilder.h"

namespace Quvelo {

QuveloDeformationSnapshot::QuveloDeformationSnapshot(QuveloContext& context, bool withAnimation)
    : context_(context),
      modifiers_(*context.ModifierContext()),
      bones_(context.Object(), context.Renderer()->bones,
             withAnimation ? std::vector<LocalPose>() : context.BaseModel()->restPose) {
    engine::MotionPlayer* animator = context.Animator();
    // Nobody may have seen it, and then its bones stayed behind.
    if (withAnimation && animator->graph) animator->Evaluate(0);
    // Not kept for Restore: bones_ puts the bones back. It is destroyed before modifiers_, which
    // then applies the deformations again if they were on.
    context.ModifierContext()->Execute(false);
}

engine::SceneObject* QuveloDeformationSnapshot::GetTransform(engine::HumanBone bone) const {
    return QuveloCustomAvatarBuilder::Humanoid(context_)->Bone(bone);
}

float QuveloDeformationSnapshot::GetHeight() const {
    return GetVertex(HumanVertex::Head).y - GetVertex(HumanVertex::RightFoot).y;
}

}  // namespace Quvelo
