/*
 * Paints the pictures of a room by laying flat colours over each other, one canvas to a picture,
 * and saves each under its own name. A shape is a function that tells how far a point is from its
 * edge, below 0 inside; the larger of two keeps what they share, and the absolute value less a
 * width leaves an outline. Lengths are shares of the canvas's width, so y ends at height divided
 * by width. Later layers cover earlier ones, so the order of calls matters.
 */
#include "tools/make-content/figure/Room.h"

#include <cmath>
#include <functional>
#include <numbers>

#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Field.h"

using engine::Color;
using engine::Vector2;
using field::Smooth;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

Color Tone(uint32_t rgb, float alpha = 1) {
    return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255,
            alpha};
}

/// A picture one wide, painted in layers; y goes up.
class Canvas {
public:
    Canvas(int width, int height) : image_(width, height), unit_(1.0F / float(width)) {}

    /// Colours where the distance is below 0, with an edge as soft as told.
    void Paint(const std::function<float(Vector2)>& distance, Color color, float soft = 0) {
        // Even a hard edge fades over 0.7 of a pixel to either side, or curves and slopes would
        // show steps.
        soft = std::max(soft, unit_ * 0.7F);
        uint8_t* pixel = image_.pixels.data();
        for (int y = 0; y < image_.height; ++y) {
            for (int x = 0; x < image_.width; ++x, pixel += 4) {
                Vector2 p((float(x) + 0.5F) * unit_, (float(y) + 0.5F) * unit_);
                float share = color.a * Smooth(soft, -soft, distance(p));
                if (share <= 0) continue;
                float old = float(pixel[3]) / 255;
                // Colours are kept unmultiplied by alpha: a share of 0.5 over a pixel of alpha 0.5
                // gives 0.5 + 0.5 * 0.5 = 0.75. Skipping empty shares above keeps the division
                // below from meeting 0.
                float alpha = share + old * (1 - share);
                const float channels[] = {color.r, color.g, color.b};
                for (size_t k = 0; k < 3; ++k) {
                    float mixed =
                        (channels[k] * share + float(pixel[k]) / 255 * old * (1 - share)) / alpha;
                    pixel[k] = uint8_t(mixed * 255 + 0.5F);
                }
                pixel[3] = uint8_t(alpha * 255 + 0.5F);
            }
        }
    }
    void Save(const std::string& name) {
        SavePicture("quvelo/" + name + ".png", std::move(image_));
    }

private:
    engine::Image image_;
    float unit_;
};

// Rounding cuts the corners without making the box larger, as it is first added and then taken off
// again. Level with the middle and 0.15 beside it, half 0.13 and round 0.01 give q.x = 0.03 and a
// distance of 0.02.
float Box(Vector2 p, Vector2 middle, Vector2 half, float round = 0) {
    Vector2 q = glm::abs(p - middle) - half + round;
    return glm::length(glm::max(q, Vector2(0))) + std::min(std::max(q.x, q.y), 0.0F) - round;
}
float Disc(Vector2 p, Vector2 middle, float radius) { return glm::length(p - middle) - radius; }
// Deeper inside than the widest softness used here, so the whole canvas takes the full colour.
float Everywhere(Vector2 /*p*/) { return -1; }

void Wallpaper() {
    Canvas wall(768, 484);
    const float top = 484.0F / 768;
    wall.Paint(Everywhere, Tone(0xFBE9DD));
    // Fourteen stripes, where the cosine is negative. Times 0.01 it has a slope of about 0.88 at
    // their edges, close to a true distance, so the softness fits.
    wall.Paint([](Vector2 p) { return std::cos(p.x * 2 * pi * 14) * 0.01F; }, Tone(0xF8E1D3, 0.8F));
    // Light falls in from the left.
    wall.Paint([=](Vector2 p) { return Disc(p, {0.28F, top * 0.75F}, 0.20F); },
               Tone(0xFFF8EC, 0.65F), 0.25F);
    wall.Paint([](Vector2 p) { return p.y - 0.150F; }, Tone(0xFFFAF4));
    wall.Paint([](Vector2 p) { return std::abs(p.y - 0.150F) - 0.006F; }, Tone(0xFFFFFF));
    wall.Paint([](Vector2 p) { return std::abs(p.y - 0.142F) - 0.0015F; }, Tone(0xE6D3C6));
    // Outlines of five panels below the rail; the last begins at 0.945 and is cut off by the
    // picture's right edge.
    for (float x = 0.04F; x < 1; x += 0.23F) {
        wall.Paint(
            [x](Vector2 p) {
                return std::abs(Box(p, {x + 0.075F, 0.082F}, {0.09F, 0.040F})) - 0.0014F;
            },
            Tone(0xEAD9CD));
    }
    wall.Paint([](Vector2 p) { return p.y - 0.018F; }, Tone(0xFFFFFF));
    wall.Paint([](Vector2 p) { return std::abs(p.y - 0.019F) - 0.0012F; }, Tone(0xDCC6B8));
    wall.Save("W_WELCOME_1");
}

void Floor() {
    Canvas floor(768, 284);
    const float top = 284.0F / 768;
    floor.Paint(Everywhere, Tone(0xE8C39E));
    // Boards run towards the wall and come together there.
    auto across = [=](Vector2 p) { return (p.x - 0.5F) / (1.9F - 0.9F * p.y / top); };
    // A board is 0.055 wide at the wall, where the divisor is 1, and 0.055 * 1.9 = 0.1045 at the
    // near edge. Together they span -0.55 to 0.605, more than the -0.5 to 0.5 that is seen at the
    // wall.
    for (int i = -10; i <= 10; ++i) {
        uint32_t tone = i % 3 == 0 ? 0xE2BA93 : (i % 3 == 1 ? 0xECCAA7 : 0xE5BF99);
        floor.Paint(
            [=](Vector2 p) { return std::abs(across(p) - (float(i) + 0.5F) * 0.055F) - 0.0275F; },
            Tone(tone, 0.9F));
        // The joint lies on this board's left edge, so no later board paints over it.
        floor.Paint([=](Vector2 p) { return std::abs(across(p) - float(i) * 0.055F) - 0.0006F; },
                    Tone(0xC9996F, 0.8F));
    }
    floor.Paint([=](Vector2 p) { return top - 0.020F - p.y; }, Tone(0xB98A66, 0.35F), 0.02F);
    // A round rug under the avatar.
    auto rug = [=](Vector2 p, float size) {
        // Counts in radii of an ellipse, not in canvas lengths; the factor 0.1 at the uses below
        // brings it nearer to those, as softness is given in them.
        return glm::length((p - Vector2(0.5F, top * 0.52F)) / Vector2(0.36F, 0.125F)) - size;
    };
    floor.Paint([=](Vector2 p) { return rug(p - Vector2(0, -0.008F), 1.02F) * 0.1F; },
                Tone(0x9A6E50, 0.30F), 0.010F);
    floor.Paint([=](Vector2 p) { return rug(p, 1) * 0.1F; }, Tone(0xF6B8A8));
    floor.Paint([=](Vector2 p) { return (std::abs(rug(p, 0.86F)) - 0.025F) * 0.1F; },
                Tone(0xFFF3EA));
    floor.Paint([=](Vector2 p) { return rug(p, 0.52F) * 0.1F; }, Tone(0xFBD0C2));
    floor.Save("F_WELCOME_1");
}

/// A window with a sunny day.
void Window() {
    Canvas window(384, 230);
    const float top = 230.0F / 384;
    const Vector2 middle(0.5F, top / 2);
    const Vector2 half(0.34F, 0.26F);
    // The glass: sun, clouds and hills are cut to it, or they would spill over the frame.
    auto pane = [=](Vector2 p) { return Box(p, middle, half - 0.025F, 0.01F); };
    window.Paint([=](Vector2 p) { return Box(p, middle - Vector2(0, 0.012F), half, 0.03F); },
                 Tone(0xC9A48E, 0.35F), 0.012F);
    window.Paint([=](Vector2 p) { return Box(p, middle, half, 0.025F); }, Tone(0xFFFFFF));
    window.Paint(pane, Tone(0xBFE4F8));
    window.Paint([=](Vector2 p) { return std::max(pane(p), Disc(p, {0.70F, 0.44F}, 0.045F)); },
                 Tone(0xFFF2B8));
    for (const Vector2& at :
         {Vector2(0.30F, 0.40F), Vector2(0.36F, 0.42F), Vector2(0.42F, 0.40F)}) {
        window.Paint([=](Vector2 p) { return std::max(pane(p), Disc(p, at, 0.035F)); },
                     Tone(0xFFFFFF));
    }
    window.Paint(
        [=](Vector2 p) { return std::max(pane(p), p.y - 0.19F - 0.04F * std::sin(p.x * 9)); },
        Tone(0xA9D6A0));
    window.Paint(
        [=](Vector2 p) { return std::max(pane(p), p.y - 0.14F - 0.03F * std::sin(p.x * 7 + 2)); },
        Tone(0x8FC58C));
    window.Paint([=](Vector2 p) { return Box(p, middle, {0.010F, half.y}); }, Tone(0xFFFFFF));
    window.Paint([=](Vector2 p) { return Box(p, middle, {half.x, 0.008F}); }, Tone(0xFFFFFF));
    window.Save("RTL_WINDOW_00");
}

/// Two framed pictures.
void Pictures() {
    Canvas wall(384, 230);
    // Shadow, frame and sheet. What a picture shows must be painted after this call, or the sheet
    // would cover it.
    auto frame = [&wall](Vector2 at, Vector2 half, uint32_t paper) {
        wall.Paint([=](Vector2 p) { return Box(p, at - Vector2(0, 0.010F), half, 0.01F); },
                   Tone(0xC9A48E, 0.35F), 0.010F);
        wall.Paint([=](Vector2 p) { return Box(p, at, half, 0.008F); }, Tone(0xD9A778));
        wall.Paint([=](Vector2 p) { return Box(p, at, half - 0.016F); }, Tone(paper));
    };
    frame({0.36F, 0.33F}, {0.13F, 0.17F}, 0xFFF8F0);
    wall.Paint([](Vector2 p) { return Disc(p, {0.36F, 0.36F}, 0.050F); }, Tone(0xF58F7E));
    wall.Paint([](Vector2 p) { return std::max(Disc(p, {0.36F, 0.26F}, 0.075F), 0.22F - p.y); },
               Tone(0xF6C667));
    frame({0.68F, 0.37F}, {0.11F, 0.11F}, 0xE9F3EE);
    for (int i = 0; i < 5; ++i) {
        float turn = float(i) * 2 * pi / 5;
        // Sine goes to x and cosine to y, so the first petal points straight up.
        Vector2 leaf = Vector2(0.68F, 0.37F) + 0.034F * Vector2(std::sin(turn), std::cos(turn));
        wall.Paint([=](Vector2 p) { return Disc(p, leaf, 0.024F); }, Tone(0x9BB8E8));
    }
    wall.Paint([](Vector2 p) { return Disc(p, {0.68F, 0.37F}, 0.020F); }, Tone(0xFBE08A));
    wall.Save("RTR_PICTURES_00");
}

/// A plant in a pot, as high as a child.
void Plant() {
    Canvas plant(256, 246);
    const Vector2 pot(0.55F, 0.16F);
    for (int i = 0; i < 9; ++i) {
        // Leaves fan out from -0.84 to 0.84 radians, and get shorter from 0.62 in the middle to
        // 0.34 at the sides.
        float lean = (float(i) - 4) * 0.21F;
        float tall = 0.62F - 0.07F * std::abs(float(i) - 4) + 0.05F * float(i % 2);
        Vector2 way(std::sin(lean), std::cos(lean));
        uint32_t tone = i % 2 == 0 ? 0x79B57E : 0x5F9F6C;
        plant.Paint(
            [=](Vector2 p) {
                Vector2 gap = p - pot - Vector2(0, 0.05F);
                float along = glm::dot(gap, way) / tall;
                float aside = std::abs(gap.x * way.y - gap.y * way.x);
                // Beyond its ends there is no leaf, and a negative number to the power of 1.5
                // would be NaN.
                if (along < 0 || along > 1) return 1.0F;
                // The power moves the widest place outwards, from the middle to 0.63 of the
                // length.
                return aside - 0.055F * std::sin(std::pow(along, 1.5F) * pi);
            },
            Tone(tone));
    }
    // The pot comes after the leaves to hide where they begin, and widens towards its top.
    plant.Paint(
        [=](Vector2 p) {
            float wide = 0.085F + 0.12F * p.y;
            return std::max({std::abs(p.x - pot.x) - wide, p.y - 0.22F, 0.015F - p.y});
        },
        Tone(0xF3A58F));
    plant.Paint([=](Vector2 p) { return Box(p, {pot.x, 0.22F}, {0.125F, 0.018F}, 0.008F); },
                Tone(0xF7B7A4));
    plant.Save("RMR_PLANT_00");
}

}  // namespace

void MakeRoom() {
    Wallpaper();
    Floor();
    Window();
    Pictures();
    Plant();
}
