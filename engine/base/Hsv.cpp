/*
 * Converts colours between red, green, blue and hue, saturation, brightness, counting the hue in
 * sixths of the circle.
 */
#include "engine/base/Hsv.h"

#include <algorithm>
#include <cmath>

namespace engine {

Hsv Hsv::Of(Color color) {
    float most = std::max({color.r, color.g, color.b});
    float range = most - std::min({color.r, color.g, color.b});
    // Grey has no hue, and black would divide by zero below.
    if (range <= 0) return {0, 0, most};
    float sixths = 0;
    if (most == color.r) {
        sixths = (color.g - color.b) / range;
    } else if (most == color.g) {
        sixths = 2 + (color.b - color.r) / range;
    } else {
        sixths = 4 + (color.r - color.g) / range;
    }
    // Reds that lean to blue come out negative and wrap round: -1 becomes 5.
    return {(sixths < 0 ? sixths + 6 : sixths) / 6, range / most, most};
}

Color Hsv::ToColor() const {
    auto part = [this](float shift) {
        float sixths = std::abs(std::fmod(h * 6 + shift, 6.0F) - 3) - 1;
        return v * (1 - s + s * std::clamp(sixths, 0.0F, 1.0F));
    };
    return {part(0), part(4), part(2), 1};
}

}  // namespace engine
