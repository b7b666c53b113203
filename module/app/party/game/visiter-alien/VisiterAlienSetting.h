#pragma once

#include <string>
#include <vector>

#include "engine/animation/MotionGraph.h"

namespace QuveloParty {

/// What the aliens' game is like.
class VisiterAlienSetting : public engine::DataAsset {
public:
    /// Of one bus. Both ends of a range may be drawn.
    struct Phase {
        int32_t minCount = 0, maxCount = 0;
        /// Those who are no aliens.
        int32_t fakeMinCount = 0, fakeMaxCount = 0;
        /// Metres a second.
        float speed = 0;
    };
    std::vector<Phase> phases;
    int32_t fSeatCount = 15;
    /// One may run after the last bus: how far from where that began, until when, in seconds, and where it falls.
    float fFollowerStartX = 6;
    float fFallDownStartTime = 3.3F;
    float fFallDownPositionX = 0.8F;
    /// Seconds after the last bus in which one may still count.
    int32_t countDown = 5;
    /// Seconds before the result.
    float fDurationMotion = 2;
    std::string bgm = "PartyGame/UFO/game_1_ambient";
    engine::Shared<engine::MotionGraph> templateAnimator;
};

}  // namespace QuveloParty
