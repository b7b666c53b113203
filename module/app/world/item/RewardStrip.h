#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace QuveloWorld {

/// Where rewards stand on a strip that is scrolled sideways, and how far the user has come on it.
struct RewardStrip {
    /// From one reward to the next.
    float step = 0;
    float left = 70;
    float right = 70;
    /// Where the user's progress is shown, in a window of this width.
    float middle = 310;
    float window = 620;

    float Width(size_t rewards) const { return float(rewards) * step + left + right; }
    float At(size_t reward) const { return float(reward + 1) * step + left; }
    /// 0 to 1. The rewards are spread evenly, whatever they need; `needs` rises.
    static float Progress(std::span<const int32_t> needs, int64_t amount);
    /// So that the progress stands in the middle, as far as the strip reaches.
    float ScrollX(size_t rewards, float progress) const;
};

}  // namespace QuveloWorld
