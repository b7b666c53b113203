#pragma once

#include <span>
#include <vector>

/// A sound as a row of bars.
struct Wave {
    static constexpr float LeastHeight = 4;
    static constexpr float MostHeight = 92;

    /// Heights of one cell's bars. Of its samples, two channels side by side, only the first channel counts. The bars of
    /// odd cells stand between those of even ones.
    static std::vector<float> BarsOf(std::span<const float> samples, int count, bool isOdd);
};
