#pragma once

#include <vector>

namespace engine {

struct CurveKey {
    float time = 0;
    float value = 0;
    /// Slopes on either side, in value a second; an infinite one makes a step.
    float in = 0;
    float out = 0;
};

/// A value that changes over time, smoothly between its keys, which are in order of time.
struct Curve {
    std::vector<CurveKey> keys;

    /// The ends hold their value; 0 without keys.
    float At(float time) const;
};

}  // namespace engine
