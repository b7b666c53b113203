#pragma once

#include "engine/base/Math.h"

namespace engine {

/// A colour by its hue (red is 0, green a third), saturation and brightness, each 0 to 1.
struct Hsv {
    float h = 0;
    float s = 0;
    float v = 0;

    static Hsv Of(Color color);
    /// Opaque.
    Color ToColor() const;
};

}  // namespace engine
