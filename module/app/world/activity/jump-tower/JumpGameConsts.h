/*
 * Compile-time colours for a selection and for the READY and GET states of a reward. In each state
 * star and text have equal values but separate constants, so changing one leaves the other.
 */
#pragma once

#include "engine/base/Math.h"

namespace QuveloWorld::Game {

/// The colours of the jump maps' screens.
struct JumpGameConsts {
    static constexpr engine::Color COLOR_SELECTED{0.247F, 0.329F, 0.820F, 1};
    static constexpr engine::Color COLOR_REWARD_BG_READY{0.165F, 0.243F, 0.706F, 1};
    static constexpr engine::Color COLOR_REWARD_BG_GET{0.204F, 0.286F, 0.761F, 1};
    static constexpr engine::Color COLOR_REWARD_STAR_READY{1, 1, 1, 1};
    static constexpr engine::Color COLOR_REWARD_STAR_GET{0.459F, 0.537F, 1, 1};
    static constexpr engine::Color COLOR_REWARD_TEXT_READY{1, 1, 1, 1};
    static constexpr engine::Color COLOR_REWARD_TEXT_GET{0.459F, 0.537F, 1, 1};
};

}  // namespace QuveloWorld::Game
