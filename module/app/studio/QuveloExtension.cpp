/*
 * Swaps the clip an avatar idles with by overriding the base clip on its animator.
 */
#include "module/app/studio/QuveloExtension.h"

#include <algorithm>

#include "engine/assets/Resources.h"

void QuveloExtension::ChangeIdleAnimationClip(engine::MotionPlayer& animator,
                                              const engine::Shared<engine::Clip>& clip) {
    if (!clip) return;
    auto base = engine::Resources::Load<engine::Clip>("figures/ANI_001");
    // An earlier choice goes first, so that the base clip has one override at most.
    std::erase_if(animator.overrides, [&](const auto& each) { return each.clip == base; });
    animator.overrides.push_back({base, clip});
    for (int layer = 0; layer < animator.LayerCount(); ++layer) {
        // The first layer that can play "idle" ends the search.
        if (animator.Play("idle", layer)) return;
    }
}
