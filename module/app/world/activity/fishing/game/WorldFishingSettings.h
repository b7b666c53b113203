#pragma once

#include <vector>

#include "engine/base/Curve.h"
#include "engine/scene/DataAsset.h"

// What differs from fish to fish. Places on the bar are shares of its width, from the left.

namespace QuveloWorld {

/// How a fish swims to and fro.
class WorldFishingPatternSetting : public engine::DataAsset {
public:
    /// How likely it turns at each of the lines that part the bar evenly. At the first and last, its ends, every fish
    /// turns.
    std::vector<float> turnRates;
    /// Widths of the bar in a second, by place.
    engine::Curve speed;
};

/// Where a tap counts.
class WorldFishingRaritySetting : public engine::DataAsset {
public:
    float perfectMinimumValue = 0;
    float perfectMaximumValue = 0;
    float goodMinimumValue = 0;
    float goodMaximumValue = 0;
};

}  // namespace QuveloWorld
