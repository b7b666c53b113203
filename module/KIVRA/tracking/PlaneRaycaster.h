#pragma once

#include <optional>

#include "module/KIVRA/ACData.h"

namespace KIVRA {

/// Where a ray meets the surface on which a plane lies.
struct PlaneHit {
    engine::Vector3 point;
    engine::Vector3 normal;
    /// How far beside the plane itself, in metres.
    float miss = 0;
};

/// None when the surface lies behind the ray or along it.
std::optional<PlaneHit> Intersect(const ACData::PlaneData& plane, const engine::Ray& ray);

/// The nearest hit of all. None as soon as one of them isn't hit.
std::optional<PlaneHit> Raycast(const std::vector<ACData::PlaneData>& planes,
                                const engine::Ray& ray);

/// 0 above and below the triangle.
float SquaredDistanceFromTriangle(engine::Vector3 point, engine::Vector3 a, engine::Vector3 b,
                                  engine::Vector3 c);

}  // namespace KIVRA
