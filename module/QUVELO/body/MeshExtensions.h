#pragma once

#include <vector>

#include "engine/graphics/SkinnedModel.h"

namespace Quvelo {

/// For tools: code outside of the module calls it.
class MeshExtensions {
public:
    /// Lets at least four bones move the figure's mesh: each corner goes with the nearest ones within the radius, and
    /// for the rest with the first bone.
    static void BindBones(engine::SkinnedModel& target,
                          const std::vector<engine::Ref<engine::SceneObject>>& bones, float radius);
};

}  // namespace Quvelo
