#include "tools/make-content/Looks.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Math.h"
#include "tools/make-content/Content.h"

namespace {

using engine::Vector3;

/// What a table does to a colour.
struct Look {
    const char* name;
    /// Below 1 middle tones get lighter; above 1 colours get stronger.
    float gamma;
    float saturation;
    /// Added in the dark and in the light.
    Vector3 shade;
    Vector3 glow;
};

/// Daylight on a friendly day: lighter skin, warm lights, shadows a little blue.
const Look looks[] = {
    {"arcamera/LUT_DEFAULT", 0.9F, 1.1F, {0.006F, 0.004F, 0.018F}, {0.014F, 0.006F, -0.012F}},
};

Vector3 Recolored(const Look& look, Vector3 color) {
    for (int i = 0; i < 3; ++i) color[i] = std::pow(color[i], look.gamma);
    float gray = glm::dot(color, Vector3(0.3F, 0.59F, 0.11F));
    color = Vector3(gray) + (color - gray) * look.saturation;
    return glm::clamp(color + look.shade * (1 - gray) + look.glow * gray, 0.0F, 1.0F);
}

/// 8 by 8 squares from the upper left: red goes right, green down, blue from square to square.
engine::Image TableOf(const Look& look) {
    constexpr int side = 64;
    constexpr int count = 8;
    constexpr int size = side * count;
    engine::Image table(size, size, engine::PixelFormat::Rgb24);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            int blue = y / side * count + x / side;
            Vector3 color = Vector3(x % side, y % side, blue) / float(side - 1);
            Vector3 seen = Recolored(look, color) * 255.0F + 0.5F;
            uint8_t* pixel = &table.pixels[size_t((size - 1 - y) * size + x) * 3];
            for (int i = 0; i < 3; ++i) pixel[i] = uint8_t(seen[i]);
        }
    }
    return table;
}

}  // namespace

void MakeLooks() {
    for (const Look& look : looks) {
        SavePicture("streaming/" + std::string(look.name) + ".png", TableOf(look));
    }
}
