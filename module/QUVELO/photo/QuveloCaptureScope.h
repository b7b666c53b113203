#pragma once

#include <functional>
#include <vector>

#include "module/QUVELO/body/StateStores.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace Quvelo {

/// Holds an avatar still for a picture: it stands in the world's origin as the given step poses it, without its
/// animation. In the end motions, bones and face are as they were. The body must be there, and the frame the same.
class QuveloCaptureScope {
public:
    explicit QuveloCaptureScope(QuveloContext& context, const std::function<void()>& pose = nullptr,
                                bool resetFacialExpression = false);
    QuveloCaptureScope(QuveloContext& context, const engine::HumanPose& pose,
                       const std::vector<QuveloMetadata::BlendShapeItem>& facialExpressions);
    ~QuveloCaptureScope();

private:
    QuveloContext& context_;
    QuveloLODFlags details_;
    std::vector<float> weights_;
    QuveloContext::Expression expression_;
    QuveloModifierContext::Suspension modifiers_;
    RootBoneStore bones_;
    AnimatorStore animator_;
};

}  // namespace Quvelo
