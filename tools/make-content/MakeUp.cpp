/*
 * Paints an eyebrow, the lips and an eyeliner as pictures whose alpha says how strongly each spot
 * is covered. Draw lays a grid of pixels over a window on the face and asks a function for the
 * Shade at each point, so the painters work in metres and know nothing of pixels. They take their
 * places from EyeCenter, MouthCenter and OpeningAt, and the windows in MakeMakeUp have to surround
 * those places.
 */
#include "tools/make-content/MakeUp.h"

#include <cmath>
#include <functional>

#include "engine/graphics/Texture.h"
#include "tools/make-content/Body.h"
#include "tools/make-content/Content.h"
#include "tools/make-content/Field.h"

using engine::Vector2;
using field::Smooth;

namespace {

struct Shade {
    float light = 1;
    float alpha = 0;
};

/// A window on the face from the front, in metres.
void Draw(const std::string& name, Vector2 middle, Vector2 size,
          const std::function<Shade(Vector2)>& shadeAt) {
    // The height follows the shape of the window, rounded down: 0.050 by 0.032 metres gives 256 by
    // 163 pixels.
    engine::Image image(256, int(256 * size.y / size.x));
    uint8_t* pixel = image.pixels.data();
    for (int row = 0; row < image.height; ++row) {
        for (int column = 0; column < image.width; ++column, pixel += 4) {
            Vector2 share((float(column) + 0.5F) / float(image.width),
                          (float(row) + 0.5F) / float(image.height));
            Shade shade = shadeAt(middle + (share - 0.5F) * size);
            // Only alpha is clamped, so a painter has to keep light between 0 and 1.
            auto light = uint8_t(std::lround(255 * shade.light));
            pixel[0] = pixel[1] = pixel[2] = light;
            pixel[3] = uint8_t(std::lround(255 * std::clamp(shade.alpha, 0.0F, 1.0F)));
        }
    }
    Save("quvelo/" + name + ".png", *engine::Make<engine::Texture>(std::move(image)));
}

/// An arch that thins out towards the temple.
Shade Brow(Vector2 p) {
    Vector2 eye(EyeCenter(false));
    // Runs from 0, 17 mm on the nose's side of the eye, to 1, 25 mm towards the temple.
    float t = (eye.x - p.x + 0.017F) / 0.042F;
    if (t < -0.1F || t > 1.1F) return {};
    float line =
        eye.y + 0.0400F + 0.0060F * std::sin(std::clamp(t, 0.0F, 1.0F) * 2.513F) - 0.002F * t;
    // The max keeps the base of the power from going negative, which it would from t = 1.043 on,
    // while t is let through up to 1.1.
    float half =
        0.0030F * std::pow(std::max(1 - t * t * 0.92F, 0.0F), 0.7F) * Smooth(-0.04F, 0.10F, t);
    float edge = std::abs(p.y - line) - half;
    return {1, 0.9F * Smooth(0.0007F, -0.0005F, edge) * Smooth(1.04F, 0.9F, t) *
                   Smooth(-0.03F, 0.04F, t)};
}

Shade Lips(Vector2 p) {
    Vector2 mouth(MouthCenter());
    float x = (p.x - mouth.x) / 0.0170F;
    // Beyond the corners 1 - x * x would be negative, and the powers below would give no number.
    if (std::abs(x) >= 1) return {};
    float y = p.y - mouth.y - (0.0032F * x * x * 1.06F - 0.0010F);
    float upper = 0.0042F * std::pow(1 - x * x, 0.75F) - 0.0010F * std::exp(-x * x * 40);
    float lower = -0.0052F * std::pow(1 - x * x, 0.8F);
    float between = Smooth(0.0009F, 0.0002F, std::abs(y));
    float alpha = 0.75F * Smooth(0.0009F, -0.0011F, std::max(y - upper, lower - y));
    return {1 - 0.4F * between, std::max(alpha, 0.8F * between)};
}

/// Along the upper lid, thicker towards the temple.
Shade Liner(Vector2 p) {
    Vector2 eye(EyeCenter(false));
    auto [x, upper, lower] = OpeningAt(eye.x - p.x);
    if (std::abs(x) > 1.06F) return {};
    float above = p.y - eye.y - upper;
    if (above < -0.004F) return {};
    // From 0.6 mm at x = -1 to 2.6 mm at x = 1.
    float height = 0.0016F + 0.0010F * x;
    return {1, 0.75F * Smooth(height + 0.0008F, height - 0.0006F, above) *
                   Smooth(1.05F, 0.85F, std::abs(x))};
}

}  // namespace

void MakeMakeUp() {
    Draw("EYEBROW_00_2", {-0.040F, 0.963F}, {0.064F, 0.032F}, Brow);
    Draw("LIP_00", {0, 0.8513F}, {0.050F, 0.032F}, Lips);
    Draw("EYELINE_00", {-0.0375F, 0.921F}, {0.074F, 0.074F}, Liner);
}
