#pragma once

#include "engine/animation/MotionPlayer.h"

/// What screens do with avatars.
class QuveloExtension {
public:
    /// From now on it stands there like this.
    static void ChangeIdleAnimationClip(engine::MotionPlayer& animator,
                                        const engine::Shared<engine::Clip>& clip);
};
