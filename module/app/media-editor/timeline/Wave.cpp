/*
 * Makes bar heights from interleaved two-channel samples, each from the mean loudness of three
 * values of the first channel.
 */
#include "module/app/media-editor/timeline/Wave.h"

#include <algorithm>
#include <cmath>

std::vector<float> Wave::BarsOf(std::span<const float> samples, int count, bool isOdd) {
    constexpr float loudest = 0.7999F;
    std::vector<float> heights;
    size_t step = count > 0 ? samples.size() / size_t(count) : 0;
    // On the first channel.
    size_t at = isOdd ? step / 4 * 2 : 2;
    // Even strides keep to the first channel: a step of 501 advances by 500.
    for (int i = 0; i < count && at + 4 < samples.size(); ++i, at += step / 2 * 2) {
        float sum = std::abs(samples[at]) + std::abs(samples[at + 2]) + std::abs(samples[at + 4]);
        float level = std::min(sum / 3 / loudest * 2, 1.0F);
        heights.push_back(level * (MostHeight - LeastHeight) + LeastHeight);
    }
    // Bars that the samples don't reach get the least height.
    heights.resize(size_t(std::max(count, 0)), LeastHeight);
    return heights;
}
