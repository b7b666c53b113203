#pragma once

#include <string>
#include <vector>

#include "tools/make-content/common/Field.h"

/// Models out of plain solids, each in one tone.
namespace pieces {

using engine::Vector2;
using engine::Vector3;

inline float Box(Vector3 p, Vector3 middle, Vector3 half, float round) {
    Vector3 q = glm::abs(p - middle) - half + round;
    return glm::length(glm::max(q, Vector3(0))) + std::min(std::max({q.x, q.y, q.z}), 0.0F) - round;
}
/// A disc that stands across x.
inline float Disc(Vector3 p, Vector3 middle, float radius, float half, float round) {
    Vector3 way = p - middle;
    Vector2 q(glm::length(Vector2(way.y, way.z)) - radius + round, std::abs(way.x) - half + round);
    return glm::length(glm::max(q, Vector2(0))) + std::min(std::max(q.x, q.y), 0.0F) - round;
}
/// The same, lying.
inline float Plate(Vector3 p, Vector3 middle, float radius, float half, float round) {
    return Disc({p.y, p.x, p.z}, {middle.y, middle.x, middle.z}, radius, half, round);
}
inline float Rod(Vector3 p, Vector3 a, Vector3 b, float radius) {
    return field::Limb(p, a, b, radius, radius);
}
/// The same on both sides.
inline Vector3 Both(Vector3 p) { return {std::abs(p.x), p.y, p.z}; }

struct Piece {
    Field solid;
    engine::Color tone;
    /// Thin ones need smaller triangles.
    bool isFine = false;
};

/// Pieces in their tones, darker where they are close to each other and towards the ground. `path` without ".mesh".
void SavePieces(const std::string& path, const std::vector<Piece>& pieces, Vector3 least,
                Vector3 most, float cell = 0.022F);

}  // namespace pieces
