#pragma once

#include "engine/animation/Humanoid.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace Quvelo {

/// Measures an avatar as it really looks, with its deformations: for that it stands in the world's origin as long as
/// this lives. The body must be there.
class QuveloDeformationSnapshot {
public:
    /// Corners of the body.
    enum class HumanVertex : uint16_t {
        RightFoot = 4883,
        LeftFoot = 7751,
        Head = 1624,
        LeftHand = 7118,
        RightHand = 5538
    };

    /// At rest, or as its animation has it now.
    explicit QuveloDeformationSnapshot(QuveloContext& context, bool withAnimation = false);

    /// Null for a bone that it lacks.
    engine::SceneObject* GetTransform(engine::HumanBone bone) const;
    engine::Vector3 GetVertex(HumanVertex vertex) const { return GetVertex(size_t(vertex)); }
    /// Throws for a corner that the body doesn't have.
    engine::Vector3 GetVertex(size_t corner) const { return context_.Renderer()->Vertex(corner); }
    float GetHeight() const;

private:
    QuveloContext& context_;
    QuveloModifierContext::Suspension modifiers_;
    RootBoneStore bones_;
};

}  // namespace Quvelo
