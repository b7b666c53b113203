/*
 * Works out how far along a strip of rewards the user is, and how to scroll there.
 */
#include "module/app/world/item/RewardStrip.h"

#include <algorithm>

namespace QuveloWorld {

// With needs of 10, 20 and 40, an amount of 25 has reached two and a quarter of the way to the
// third: 2.25 / 3 = 0.75. An amount equal to a need counts as reached.
float RewardStrip::Progress(std::span<const int32_t> needs, int64_t amount) {
    if (needs.empty()) return 0;
    auto next = std::ranges::find_if(needs, [amount](int32_t need) { return need > amount; });
    if (next == needs.end()) return 1;
    auto reached = size_t(next - needs.begin());
    auto from = double(reached == 0 ? 0 : needs[reached - 1]);
    double part = (double(amount) - from) / (double(*next) - from);
    return float((double(reached) + std::max(part, 0.0)) / double(needs.size()));
}

float RewardStrip::ScrollX(size_t rewards, float progress) const {
    float width = Width(rewards);
    // A strip shorter than the window stays at its left end.
    float last = std::min(window - width, left);
    // The last reward stands at width - right, so a progress of 1 points at it.
    return std::clamp(middle - (width - right) * progress, last, left);
}

}  // namespace QuveloWorld
