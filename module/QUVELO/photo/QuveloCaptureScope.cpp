/*
 * Brings an avatar into a pose for a picture and afterwards puts back what that changed. The
 * constructor first saves or suspends the state in its members, then poses the avatar and updates
 * it at once, so the picture can be taken while the scope lives. The destructor undoes the rest by
 * hand before the members end.
 */
#include "module/QUVELO/photo/QuveloCaptureScope.h"

#include "module/QUVELO/description/QuveloBlendShapeNames.h"

namespace Quvelo {

QuveloCaptureScope::QuveloCaptureScope(QuveloContext& context, const std::function<void()>& pose,
                                       bool resetFacialExpression)
    : context_(context),
      details_(context.LODFlags()),
      weights_(context.Renderer()->shapeWeights),
      expression_(context.FacialExpression()),
      modifiers_(*context.ModifierContext()),
      bones_(context.StoreRootBones()),
      animator_(*context.Animator(), true) {
    // Pictures are taken from near, wherever the avatar stands.
    context.SetLODFlags(QuveloLODFlags::None);
    if (resetFacialExpression) context.ApplyFacialExpressions({});
    if (pose) pose();
    // After the pose, so that the swinging parts start from it, and before the update that applies
    // both.
    context.ResetSwingBones();
    context.ForceUpdate();
}

QuveloCaptureScope::QuveloCaptureScope(
    QuveloContext& context, const engine::HumanPose& pose,
    const std::vector<QuveloMetadata::BlendShapeItem>& facialExpressions)
    : QuveloCaptureScope(context, [&] {
          context.SetPose(pose);
          context.ApplyFacialExpressions(facialExpressions);
      }) {}

// The body runs before the members are destroyed, so modifiers and face are restored first; then
// animator_, bones_ and modifiers_ end, in that order.
QuveloCaptureScope::~QuveloCaptureScope() {
    context_.ModifierContext()->Restore();
    context_.SetFacialExpression(std::move(expression_));
    // The form of the face may have followed its description meanwhile: that stays.
    weights_.resize(context_.Renderer()->mesh->ShapeCount());
    for (const auto& range : QuveloBlendShapeNames::AllExpressions) {
        for (QuveloBlendShapes shape : range) {
            int32_t index = context_.BaseModel()->shapeIndexes[shape];
            // The model has no such shape.
            if (index < 0) continue;
            context_.Renderer()->SetShapeWeight(size_t(index), weights_[size_t(index)]);
        }
    }
    context_.SetLODFlags(details_);
}

}  // namespace Quvelo
