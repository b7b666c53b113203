#pragma once

#include <span>
#include <vector>

#include "engine/animation/Humanoid.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace Quvelo {

/// Tells the animation which bones of an avatar are which of a human, and how they rest.
class QuveloCustomAvatarBuilder {
public:
    /// What the base model calls them, in the order of the human bones.
    static std::span<const char* const> BoneNames();
    /// The avatar's human bones; null until its body is there.
    static engine::Humanoid* Humanoid(QuveloContext& context);
    /// Its bones rest where the base model has them, moved by these deformations. Tells whether that is something new.
    static bool EnsureAvatar(QuveloContext& context,
                             const std::vector<QuveloMetadata::DeformationItem>& deformations = {});
};

}  // namespace Quvelo
