/*
 * Draws small white icons from formulas and saves them as pictures. Each shape is a function that
 * tells how far a point lies from the outline, below 0 inside; Save() calls it once per pixel and
 * turns the distance into alpha. Shapes are combined with min for a union and max for an overlap,
 * and max with a negated mark cuts that mark out of its background.
 */
#include "tools/make-content/Icons.h"

#include "tools/make-content/Content.h"
#include "tools/make-content/Field.h"

using engine::Vector2;
using engine::Vector3;

namespace {

/// Below 0 inside; the picture spans -1 to 1, y up.
using Shape = float (*)(Vector2 p);

float Line(Vector2 p, Vector2 a, Vector2 b, float radius) {
    return field::Limb({p.x, p.y, 0}, {a.x, a.y, 0}, {b.x, b.y, 0}, radius, radius);
}
float Disc(Vector2 p) { return glm::length(p) - 0.92F; }

float Check(Vector2 p) {
    float mark = std::min(Line(p, {-0.40F, -0.02F}, {-0.10F, -0.32F}, 0.105F),
                          Line(p, {-0.10F, -0.32F}, {0.42F, 0.30F}, 0.105F));
    return std::max(Disc(p), -mark);
}
float Cross(Vector2 p) {
    float mark = std::min(Line(p, {-0.30F, -0.30F}, {0.30F, 0.30F}, 0.105F),
                          Line(p, {-0.30F, 0.30F}, {0.30F, -0.30F}, 0.105F));
    return std::max(Disc(p), -mark);
}
float Letter(Vector2 p) {
    float mark = std::min(Line(p, {0, 0.05F}, {0, -0.42F}, 0.105F),
                          glm::length(p - Vector2(0, 0.40F)) - 0.125F);
    return std::max(Disc(p), -mark);
}
float Triangle(Vector2 p) {
    // Three edges, rounded where they meet.
    float edges = -1e9F;
    for (int i = 0; i < 3; ++i) {
        // The edges face down, to the upper right and to the upper left, 120 degrees apart. With
        // the 0.10 taken off below, the lower edge lies at y = -0.68 and the top corner at 0.82.
        float turn = float(i) * 2.0944F - 1.5708F;
        edges = std::max(edges, std::cos(turn) * p.x + std::sin(turn) * (p.y + 0.18F) - 0.40F);
    }
    float mark = std::min(Line(p, {0, 0.30F}, {0, -0.12F}, 0.09F),
                          glm::length(p - Vector2(0, -0.36F)) - 0.105F);
    return std::max(edges - 0.10F, -mark);
}

float Close(Vector2 p) {
    return std::min(Line(p, {-0.72F, -0.72F}, {0.72F, 0.72F}, 0.13F),
                    Line(p, {-0.72F, 0.72F}, {0.72F, -0.72F}, 0.13F));
}
/// Somebody without a picture; the shoulders end with the circle that it fills.
float Silhouette(Vector2 p) {
    float head = glm::length(p - Vector2(0, 0.20F)) - 0.34F;
    float shoulders = (glm::length((p - Vector2(0, -0.95F)) / Vector2(0.70F, 0.64F)) - 1) * 0.64F;
    return std::max(std::min(head, shoulders), glm::length(p) - 1);
}
float Jump(Vector2 p) {
    p.x = std::abs(p.x);
    float upper = Line(p, {0, 0.62F}, {0.58F, 0.06F}, 0.13F);
    return std::min(upper, Line(p, {0, 0.02F}, {0.58F, -0.54F}, 0.13F));
}
float Menu(Vector2 p) {
    // Folding the picture at y = 0 lets the second line stand for both the upper and the lower
    // bar.
    p.y = std::abs(p.y);
    return std::min(Line(p, {-0.6F, 0}, {0.6F, 0}, 0.11F),
                    Line(p, {-0.6F, 0.5F}, {0.6F, 0.5F}, 0.11F));
}
float Outfit(Vector2 p) {
    float x = std::abs(p.x);
    float body = std::max(x - 0.22F, std::abs(p.y + 0.06F) - 0.36F) - 0.05F;
    float shirt = std::min(body, Line({x, p.y}, {0.16F, 0.27F}, {0.44F, 0.08F}, 0.11F));
    float neck = glm::length(p - Vector2(0, 0.42F)) - 0.14F;
    return std::max(Disc(p), -std::max(shirt, -neck));
}

float Feed(Vector2 p) {
    // The first abs folds four squares into one round (0.43, 0.43), the second measures from its
    // middle. With the radius of 0.1 it spans 0.09 to 0.77 on both axes.
    Vector2 from = glm::abs(glm::abs(p) - Vector2(0.43F)) - Vector2(0.24F);
    return glm::length(glm::max(from, Vector2(0))) + std::min(std::max(from.x, from.y), 0.0F) -
           0.1F;
}

void Save(const char* name, Shape shape) {
    constexpr int side = 64;
    engine::Image image(side, side);
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            Vector2 p((float(x) + 0.5F) * 2 / side - 1, (float(y) + 0.5F) * 2 / side - 1);
            // A pixel is 2 / 64 wide, so alpha goes from 1 to 0 across one pixel: on the outline
            // it is 0.5, and half a pixel further in it is 1. This needs shapes that return true
            // distances near their edge.
            float alpha = std::clamp(0.5F - shape(p) * side / 2, 0.0F, 1.0F);
            uint8_t* pixel = &image.pixels[size_t(y * side + x) * 4];
            std::fill_n(pixel, 3, 255);
            pixel[3] = uint8_t(alpha * 255 + 0.5F);
        }
    }
    SavePicture(std::string("icons/") + name + ".png", std::move(image));
}

}  // namespace

void MakeIcons() {
    Save("success", Check);
    Save("error", Cross);
    Save("info", Letter);
    Save("warning", Triangle);
    Save("close", Close);
    Save("silhouette", Silhouette);
    Save("outfit", Outfit);
    Save("feed", Feed);
    Save("jump", Jump);
    Save("menu", Menu);
}
