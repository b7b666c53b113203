/*
 * Computes two sheets of small grey pictures with alpha, one of effect shapes and one of the
 * numbers 0 to 15. Each look is a formula that takes a point and answers with a Dot, with no state
 * kept between points. SaveSheet walks over the pixels, works out which cell a pixel is in and
 * where in that cell, and asks the look for its Dot. The place of a picture in its sheet follows
 * from its index alone.
 */
#include "tools/make-content/icons/Effects.h"

#include <cmath>
#include <functional>
#include <vector>

#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Field.h"

using engine::Vector2;
using engine::Vector3;

namespace {

/// How much of a picture is there at a point, and how light it is: darker rims show on pale ground.
struct Dot {
    float alpha = 0;
    float light = 1;
};
/// A picture spans -1 to 1, y up, and ends before that.
using Look = Dot (*)(Vector2 p);

/// From 0 to 1 between the two, which may stand the other way round.
float Soft(float from, float to, float value) {
    // With `from` above `to` both differences turn negative and the share still runs from 0 to 1:
    // Soft(0.92, 0, 0.46) is 0.5. The two must differ, or this divides by zero.
    float share = std::clamp((value - from) / (to - from), 0.0F, 1.0F);
    return share * share * (3 - 2 * share);
}

Dot Glow(Vector2 p) { return {std::pow(Soft(0.92F, 0, glm::length(p)), 1.5F)}; }

Dot Star(Vector2 p) {
    // A power below 1 pulls the sides inwards and leaves four points. Along an axis the star ends
    // at about 0.94, but on the diagonal already at about (0.31, 0.31).
    float reach = std::pow(std::abs(p.x), 0.62F) + std::pow(std::abs(p.y), 0.62F);
    return {Soft(0.96F, 0.86F, reach), 0.78F + 0.22F * Soft(0.84F, 0.62F, reach)};
}

Dot Puff(Vector2 p) {
    // Lumps of a cloud, each darker towards its foot.
    constexpr Vector3 lumps[] = {{-0.42F, -0.14F, 0.36F},
                                 {0.44F, -0.18F, 0.34F},
                                 {0.06F, -0.36F, 0.36F},
                                 {-0.08F, 0.22F, 0.5F}};
    Dot dot;
    for (Vector3 lump : lumps) {
        Vector2 at = (p - Vector2(lump)) / lump.z;
        float there = Soft(1.1F, 0.85F, glm::length(at));
        // Each lump, with its radius in z, paints its shade over the lumps before it, so their
        // order decides which one lies in front. Alpha takes the largest instead, so overlaps do
        // not add up.
        dot.light = glm::mix(dot.light, 0.8F + 0.2F * Soft(-0.9F, 0.3F, at.y), there);
        dot.alpha = std::max(dot.alpha, there);
    }
    return dot;
}

Dot Bubble(Vector2 p) {
    float far = glm::length(p);
    // One factor rises towards the rim and the other cuts it off at 0.9, which leaves a ring that
    // is strongest between 0.84 and 0.86.
    float rim = Soft(0.62F, 0.84F, far) * Soft(0.9F, 0.86F, far);
    float shine = Soft(0.2F, 0.1F, glm::length(p - Vector2(-0.34F, 0.38F)));
    return {std::max({0.16F * Soft(0.9F, 0.86F, far), 0.9F * rim, shine}), 0.86F + 0.14F * shine};
}

Dot Hoop(Vector2 p) {
    // At 0.09 from the ring alpha has dropped to 0.37, and at the edge of the picture it rounds to
    // 0.
    float off = (glm::length(p) - 0.74F) / 0.09F;
    return {std::exp(-off * off)};
}

Dot Burst(Vector2 p) {
    // The absolute cosine of four times the angle peaks eight times in a turn, and the cube
    // narrows the points. The edge swings between 0.46 and 0.9.
    float point = std::abs(std::cos(std::atan2(p.y, p.x) * 4));
    float edge = 0.46F + 0.44F * point * point * point;
    float far = glm::length(p) / edge;
    return {Soft(1, 0.93F, far), 0.8F + 0.2F * Soft(0.86F, 0.7F, far)};
}

Dot Beam(Vector2 p) {
    float side = p.x / 0.34F;
    // Full strength lies between -0.6 and -0.4 in height. Below that the beam fades quickly, above
    // it slowly up to 0.95.
    return {std::exp(-side * side * 2) * Soft(-0.95F, -0.6F, p.y) * Soft(0.95F, -0.4F, p.y)};
}

Dot Flash(Vector2 p) {
    // The root would get a negative number beyond a height of about 0.92, hence the max. Where the
    // width is 0 a faint thread would remain, which the second factor below fades out.
    float width = 0.09F * std::sqrt(std::max(1 - p.y * p.y / 0.85F, 0.0F));
    return {Soft(width + 0.03F, width - 0.03F, std::abs(p.x)) * Soft(0.92F, 0.8F, std::abs(p.y))};
}

// --- Numbers to count down with

/// The strokes of each digit, half a unit around the middle.
const std::vector<Vector2> digits[] = {
    {{-0.28F, 0.25F},
     {-0.15F, 0.48F},
     {0.15F, 0.48F},
     {0.28F, 0.25F},
     {0.28F, -0.25F},
     {0.15F, -0.48F},
     {-0.15F, -0.48F},
     {-0.28F, -0.25F},
     {-0.28F, 0.25F}},
    {{-0.16F, 0.3F}, {0.06F, 0.48F}, {0.06F, -0.48F}},
    {{-0.27F, 0.26F},
     {-0.16F, 0.45F},
     {0.13F, 0.47F},
     {0.28F, 0.26F},
     {0.2F, 0.02F},
     {-0.28F, -0.48F},
     {0.3F, -0.48F}},
    {{-0.25F, 0.42F},
     {0.08F, 0.48F},
     {0.26F, 0.28F},
     {0.12F, 0.05F},
     {-0.06F, 0.02F},
     {0.14F, -0.02F},
     {0.29F, -0.24F},
     {0.12F, -0.48F},
     {-0.26F, -0.42F}},
    {{0.14F, -0.48F}, {0.14F, 0.48F}, {-0.3F, -0.2F}, {0.32F, -0.2F}},
    {{0.26F, 0.48F},
     {-0.22F, 0.48F},
     {-0.26F, 0.06F},
     {0.06F, 0.12F},
     {0.28F, -0.1F},
     {0.24F, -0.38F},
     {0.02F, -0.5F},
     {-0.27F, -0.4F}},
    {{0.2F, 0.46F},
     {-0.14F, 0.3F},
     {-0.28F, -0.1F},
     {-0.24F, -0.36F},
     {0, -0.49F},
     {0.25F, -0.34F},
     {0.25F, -0.08F},
     {0, 0.06F},
     {-0.26F, -0.08F}},
    {{-0.29F, 0.48F}, {0.28F, 0.48F}, {-0.1F, -0.48F}},
    {{0, 0.03F},
     {-0.22F, 0.18F},
     {-0.2F, 0.4F},
     {0, 0.48F},
     {0.2F, 0.4F},
     {0.22F, 0.18F},
     {0, 0.03F},
     {-0.27F, -0.16F},
     {-0.25F, -0.4F},
     {0, -0.5F},
     {0.25F, -0.4F},
     {0.27F, -0.16F},
     {0, 0.03F}},
};

float FromDigit(Vector2 p, int digit) {
    // The nine is the six upside down.
    if (digit == 9) return FromDigit(-p, 6);
    // The table ends at 8, so `digit` must be from 0 to 9, with 9 handled above.
    const auto& points = digits[digit];
    float nearest = 1e9F;
    for (size_t i = 1; i < points.size(); ++i) {
        nearest = std::min(
            nearest, field::Limb({p.x, p.y, 0}, {points[i - 1], 0}, {points[i], 0}, 0.1F, 0.1F));
    }
    return nearest;
}

/// White with a dark rim.
Dot Number(Vector2 p, int number) {
    // Dividing the point enlarges the digits, while the 1.15 below shrinks them again when two
    // have to fit. For 12, the 1 is moved left by 0.33 and the 2 right by as much.
    p /= 1.35F;
    constexpr float apart = 0.33F;
    float away = number < 10 ? FromDigit(p, number)
                             : std::min(FromDigit((p + Vector2(apart, 0)) * 1.15F, number / 10),
                                        FromDigit((p - Vector2(apart, 0)) * 1.15F, number % 10));
    return {Soft(0.09F, 0.06F, away), 0.28F + 0.72F * Soft(0.015F, -0.015F, away)};
}

/// Pictures side by side, the first at the top left.
void SaveSheet(const char* file, int columns, int rows,
               const std::function<Dot(Vector2 p, int index)>& look) {
    constexpr int side = 128;
    engine::Image sheet(side * columns, side * rows);
    for (int y = 0; y < sheet.height; ++y) {
        for (int x = 0; x < sheet.width; ++x) {
            Vector2 p = (Vector2(x % side, y % side) + 0.5F) * 2.0F / float(side) - 1.0F;
            // Row 0 of an image is the bottom one, so rows are counted backwards. In the sheet of
            // 4 by 2 the first pixel belongs to index 4.
            Dot dot = look(p, (rows - 1 - y / side) * columns + x / side);
            uint8_t* pixel = &sheet.pixels[size_t(y * sheet.width + x) * 4];
            // Adding 0.5 rounds to the nearest step. Light and alpha must stay within 0 to 1 to
            // fit a byte.
            std::fill_n(pixel, 3, uint8_t(dot.light * 255 + 0.5F));
            pixel[3] = uint8_t(dot.alpha * 255 + 0.5F);
        }
    }
    SavePicture(file, std::move(sheet));
}

}  // namespace

void MakeEffects() {
    // The order fixes each picture's place in the sheet. The rows come from a whole division by 4,
    // so keep the count a multiple of 4, or the last looks are left out.
    constexpr Look looks[] = {Glow, Star, Puff, Bubble, Hoop, Burst, Beam, Flash};
    SaveSheet("effects/sheet.png", 4, int(std::size(looks)) / 4,
              [&](Vector2 p, int index) { return looks[index](p); });
    SaveSheet("effects/numbers.png", 4, 4, Number);
}
