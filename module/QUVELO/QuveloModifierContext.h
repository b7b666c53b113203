#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace Quvelo {

/// Moves bones beyond what the animation does. The offsets are taken back before each frame's animation, so that they
/// never add up.
class QuveloModifierContext {
public:
    struct Expression {
        engine::Vector3 position{0, 0, 0};
        engine::Quaternion rotation{1, 0, 0, 0};
        engine::Vector3 scale{1, 1, 1};
    };

    void Clear();
    /// Several on one bone are combined.
    void AttachTransform(engine::SceneObject& bone, const Expression& expression);
    /// On top of where the bones are now.
    void Execute();
    void Restore();

private:
    struct Proxy {
        engine::Ref<engine::SceneObject> bone;
        Expression expression;
        Expression last;
    };
    std::vector<Proxy> proxies_;
    bool isApplied_ = false;
};

}  // namespace Quvelo
