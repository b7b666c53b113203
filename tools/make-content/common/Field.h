#pragma once

#include <algorithm>
#include <cmath>
#include <functional>

#include "engine/base/Math.h"

/// Solids as distances: negative inside, in metres.
using Field = std::function<float(engine::Vector3)>;

namespace field {

using engine::Vector2;
using engine::Vector3;

/// Joins two solids with a soft seam of that width.
inline float Join(float a, float b, float seam) {
    float h = std::max(seam - std::abs(a - b), 0.0F) / std::max(seam, 1e-6F);
    return std::min(a, b) - h * h * seam * 0.25F;
}
/// Takes the second out of the first, with a soft edge.
inline float Cut(float a, float b, float seam) { return -Join(-a, b, seam); }

inline float Ball(Vector3 p, Vector3 center, float radius) {
    return glm::length(p - center) - radius;
}

/// Near enough to a distance for soft joints.
inline float Egg(Vector3 p, Vector3 center, Vector3 radii) {
    Vector3 q = (p - center) / radii;
    float k0 = glm::length(q);
    float k1 = glm::length(q / radii);
    return k1 > 0 ? k0 * (k0 - 1) / k1 : -std::min({radii.x, radii.y, radii.z});
}

/// A limb between two points that grows thinner or thicker.
inline float Limb(Vector3 p, Vector3 a, Vector3 b, float radiusA, float radiusB) {
    Vector3 along = b - a;
    float share = std::clamp(glm::dot(p - a, along) / glm::dot(along, along), 0.0F, 1.0F);
    return glm::length(p - a - along * share) - (radiusA + (radiusB - radiusA) * share);
}

inline float Smooth(float from, float to, float x) {
    float t = std::clamp((x - from) / (to - from), 0.0F, 1.0F);
    return t * t * (3 - 2 * t);
}

}  // namespace field
