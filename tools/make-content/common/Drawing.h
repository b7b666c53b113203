/*
 * Gives flat shapes as signed distances that Draw can paint. Because a shape is just a number at a
 * point, shapes combine by arithmetic: the smaller of two joins them, and taking the absolute
 * value less a width leaves an outline. Line borrows the limb of the solids at depth 0, and Path,
 * Polygon and StarAt measure their edges with it.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <span>

#include "engine/base/Math.h"
#include "engine/graphics/Image.h"
#include "tools/make-content/common/Field.h"

/// Small flat pictures, as distances: below 0 lies inside. A picture spans -1 to 1, y up.
namespace drawing {

using engine::Vector2;

// Half of a line's thickness, as it is taken off on both sides: a ring of radius 0.5 covers 0.4 to
// 0.6.
inline constexpr float stroke = 0.1F;
inline constexpr float gap = 0.12F;

// Inside `from` and outside `what` at once: -0.3 and -0.1 give 0.1, so the point is cut away.
inline float Cut(float from, float what) { return std::max(from, -what); }

inline float Disc(Vector2 p, Vector2 middle, float radius) {
    return glm::length(p - middle) - radius;
}
inline float Ring(Vector2 p, Vector2 middle, float radius, float width = stroke) {
    return std::abs(Disc(p, middle, radius)) - width;
}
inline float Box(Vector2 p, Vector2 middle, Vector2 half, float corner) {
    // The corner's radius is taken off the half size here and added again at the end, so rounding
    // doesn't make the box larger.
    Vector2 from = glm::abs(p - middle) - half + Vector2(corner);
    return glm::length(glm::max(from, Vector2(0))) + std::min(std::max(from.x, from.y), 0.0F) -
           corner;
}
inline float Frame(Vector2 p, Vector2 middle, Vector2 half, float corner) {
    return std::abs(Box(p, middle, half, corner)) - stroke;
}
// The two points must differ, because Limb divides by their squared distance.
inline float Line(Vector2 p, Vector2 a, Vector2 b, float radius = stroke) {
    return field::Limb({p.x, p.y, 0}, {a.x, a.y, 0}, {b.x, b.y, 0}, radius, radius);
}
inline float Path(Vector2 p, std::initializer_list<Vector2> points, float radius = stroke) {
    float nearest = 1e9F;
    const Vector2* point = points.begin();
    for (size_t i = 1; i < points.size(); ++i) {
        nearest = std::min(nearest, Line(p, point[i - 1], point[i], radius));
    }
    return nearest;
}
/// A solid with these corners, grown by `round`.
inline float Polygon(Vector2 p, std::initializer_list<Vector2> corners, float round = 0.08F) {
    const Vector2* corner = corners.begin();
    size_t count = corners.size();
    float nearest = 1e9F;
    bool isInside = false;
    for (size_t i = 0, j = count - 1; i < count; j = i++) {
        nearest = std::min(nearest, Line(p, corner[i], corner[j], 0));
        // Counts the edges to the right of the point; an odd number means inside. Comparing both
        // ends in the same way counts a shared corner once.
        bool crosses = (corner[i].y > p.y) != (corner[j].y > p.y);
        // A level edge divides by 0 here, but it never crosses, so the slope goes unused.
        float slope = (corner[j].x - corner[i].x) / (corner[j].y - corner[i].y);
        if (crosses && p.x < (p.y - corner[i].y) * slope + corner[i].x) isInside = !isInside;
    }
    return (isInside ? -nearest : nearest) - round;
}
/// Part of a ring, in degrees against the clock.
inline float Arc(Vector2 p, Vector2 middle, float radius, float from, float to,
                 float width = stroke) {
    float half = glm::radians((to - from) / 2);
    float turn = glm::radians((from + to) / 2);
    Vector2 q = p - middle;
    // Turns the arc's middle onto the x axis and folds the lower half up, so one end stands for
    // both. Beyond it the distance to that end counts, which rounds the ends.
    q = {q.x * std::cos(turn) + q.y * std::sin(turn),
         std::abs(q.y * std::cos(turn) - q.x * std::sin(turn))};
    bool isBeside = std::atan2(q.y, q.x) <= half;
    Vector2 end(std::cos(half) * radius, std::sin(half) * radius);
    return (isBeside ? std::abs(glm::length(q) - radius) : glm::length(q - end)) - width;
}
// Turns the point with the clock, so a shape measured at the result appears turned against it.
inline Vector2 Turned(Vector2 p, float degrees) {
    float turn = glm::radians(degrees);
    return {p.x * std::cos(turn) + p.y * std::sin(turn),
            p.y * std::cos(turn) - p.x * std::sin(turn)};
}
/// Five rounded points, the first one up.
inline float StarAt(Vector2 p, Vector2 middle, float size) {
    constexpr float fifth = 72;
    Vector2 q = p - middle;
    float turn = glm::degrees(std::atan2(q.x, q.y));
    // Brings the nearest of the five points upright: 100 degrees from the top rounds to one fifth
    // and leaves 28.
    q = Turned(q, -std::round(turn / fifth) * fifth);
    q.x = std::abs(q.x);
    Vector2 tip(0, 0.86F * size);
    Vector2 notch =
        Vector2(std::sin(glm::radians(36.0F)), std::cos(glm::radians(36.0F))) * 0.44F * size;
    Vector2 along = notch - tip;
    Vector2 side = glm::normalize(Vector2(-along.y, along.x));
    float edge = glm::dot(q - tip, side);
    float outside = Line(q, tip, notch, 0);
    return (edge > 0 ? outside : -outside) - 0.1F * size;
}

/// One colour from its top to its bottom.
struct Layer {
    // A plain function pointer, so a lambda given here can't capture anything.
    float (*shape)(Vector2 p);
    engine::Color top;
    engine::Color bottom;
};
/// From the back to the front, on nothing.
engine::Image Draw(int side, std::span<const Layer> layers);
/// Clear pixels are white: they shine through where the edge is made smaller.
engine::Image OnWhite(engine::Image image);

}  // namespace drawing
