#include "tools/make-content/looks/Looks.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Math.h"
#include "tools/make-content/common/Content.h"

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

const Look looks[] = {
    // Daylight on a friendly day: lighter skin, warm lights, shadows a little blue.
    {"streaming/arcamera/LUT_DEFAULT",
     0.9F,
     1.1F,
     {0.006F, 0.004F, 0.018F},
     {0.014F, 0.006F, -0.012F}},
    // What users choose.
    {"editor/filters/PEACH", 0.85F, 1.1F, {0.06F, 0.01F, 0.03F}, {0.06F, 0.01F, -0.04F}},
    {"editor/filters/LAGOON", 0.95F, 1.1F, {-0.02F, 0.03F, 0.09F}, {-0.04F, 0.02F, 0.05F}},
    {"editor/filters/CANDY", 0.8F, 1.5F, {0.04F, 0, 0.06F}, {0.02F, -0.01F, 0.02F}},
    {"editor/filters/HONEY", 1, 0.75F, {0.08F, 0.04F, -0.02F}, {0.08F, 0.03F, -0.12F}},
    {"editor/filters/FILM", 1.1F, 0.6F, {0.07F, 0.07F, 0.09F}, {-0.02F, -0.03F, -0.06F}},
    // Grey once a fifth of the colours is mixed in.
    {"editor/filters/NOIR", 1.25F, -0.22F, {0, 0, 0}, {0.06F, 0.06F, 0.06F}},
};
/// How strongly filters are shown.
constexpr float strength = 0.8F;

/// Hills at noon, so that one sees what a table does.
Vector3 Sample(float x, float y) {
    constexpr Vector3 sky{0.45F, 0.72F, 0.96F};
    constexpr Vector3 cloud{0.98F, 0.96F, 0.93F};
    if (glm::length(engine::Vector2(x - 0.72F, (y - 0.76F) * 1.1F)) < 0.12F)
        return {1, 0.86F, 0.4F};
    if (y < 0.3F + 0.08F * std::sin(x * 5 + 1)) return {0.36F, 0.66F, 0.34F};
    if (y < 0.46F + 0.1F * std::sin(x * 4 + 4)) return {0.9F, 0.5F, 0.52F};
    return glm::mix(cloud, sky, y);
}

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

engine::Image SampleOf(const Look& look) {
    constexpr int side = 160;
    engine::Image sample(side, side, engine::PixelFormat::Rgb24);
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            Vector3 plain = Sample(float(x) / side, float(y) / side);
            Vector3 seen = glm::mix(plain, Recolored(look, plain), strength) * 255.0F + 0.5F;
            for (int i = 0; i < 3; ++i)
                sample.pixels[size_t(y * side + x) * 3 + size_t(i)] = uint8_t(seen[i]);
        }
    }
    return sample;
}

}  // namespace

void MakeLooks() {
    for (const Look& look : looks) {
        std::string name = look.name;
        SavePicture(name + ".png", TableOf(look));
        if (name.starts_with("editor/")) SavePicture(name + "_SAMPLE.png", SampleOf(look));
    }
}
