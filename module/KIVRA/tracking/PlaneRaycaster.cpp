/*
 * Finds where a ray meets the endless surface through a plane's first triangle, and how far that
 * point lies from the plane's real triangles. Raycast does this for a list of planes and keeps the
 * hit nearest to the ray's origin. A hit may lie well beside its plane, and the nearest is chosen
 * without regard to that, so callers have to look at miss themselves.
 */
#include "module/KIVRA/tracking/PlaneRaycaster.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace KIVRA {

using engine::Vector3;

namespace {

constexpr float Tiny = 1e-12F;

using Triangle = std::array<Vector3, 3>;

/// None for one that names corners which the plane doesn't have.
std::optional<Triangle> TriangleAt(const ACData::PlaneData& plane, size_t index) {
    Triangle triangle;
    for (size_t i = 0; i < 3; ++i) {
        size_t corner = index * 3 + i;
        if (corner >= plane.triangles.size()) return std::nullopt;
        // A negative index becomes a huge number here, so the one comparison below refuses it as
        // well.
        auto place = size_t(plane.triangles[corner]);
        if (place >= plane.corners.size()) return std::nullopt;
        triangle[i] = plane.corners[place];
    }
    return triangle;
}

float SquaredDistanceFromLineSegment(Vector3 point, Vector3 from, Vector3 to) {
    Vector3 way = to - from;
    float length = glm::dot(way, way);
    // The length is squared, as the division needs. Two ends in the same place would divide by
    // zero, so then the distance from the first end counts.
    float share = length > Tiny ? engine::Clamp01(glm::dot(point - from, way) / length) : 0;
    Vector3 gap = from + way * share - point;
    return glm::dot(gap, gap);
}

/// The weights of a, b and c; none for a triangle without a surface.
std::optional<Vector3> GetBarycentricCoordinate(Vector3 point, Vector3 a, Vector3 b, Vector3 c) {
    Vector3 toB = b - a;
    Vector3 toC = c - a;
    Vector3 toPoint = point - a;
    float bb = glm::dot(toB, toB);
    float bc = glm::dot(toB, toC);
    float cc = glm::dot(toC, toC);
    float pb = glm::dot(toPoint, toB);
    float pc = glm::dot(toPoint, toC);
    // The square of twice the triangle's area; it nears 0 when the corners lie on one line.
    float size = bb * cc - bc * bc;
    if (size <= Tiny) return std::nullopt;
    float v = (cc * pb - bc * pc) / size;
    float w = (bb * pc - bc * pb) / size;
    return Vector3(1 - v - w, v, w);
}

}  // namespace

float SquaredDistanceFromTriangle(Vector3 point, Vector3 a, Vector3 b, Vector3 c) {
    auto weights = GetBarycentricCoordinate(point, a, b, c);
    if (!weights) {
        // The corners lie on one line, so the ways from a to b and from b to c cover the one from
        // c to a.
        return std::min(SquaredDistanceFromLineSegment(point, a, b),
                        SquaredDistanceFromLineSegment(point, b, c));
    }
    // A negative weight means that the point lies beyond the edge opposite that corner: for a, the
    // edge from b to c.
    if (weights->x < 0) return SquaredDistanceFromLineSegment(point, b, c);
    if (weights->y < 0) return SquaredDistanceFromLineSegment(point, c, a);
    if (weights->z < 0) return SquaredDistanceFromLineSegment(point, a, b);
    return 0;
}

std::optional<PlaneHit> Intersect(const ACData::PlaneData& plane, const engine::Ray& ray) {
    auto first = TriangleAt(plane, 0);
    if (!first) return std::nullopt;
    const auto& [a, b, c] = *first;
    Vector3 normal = glm::cross(b - a, c - a);
    float slope = glm::dot(ray.direction, normal);
    float away = glm::dot(a - ray.origin, normal);
    // The normal's length and sign cancel out in away / slope. From height 1 straight down to a
    // surface at 0, both are 1 for the unit triangle, so the hit is 1 direction away.
    if (std::abs(slope) <= Tiny || away / slope < 0) return std::nullopt;

    PlaneHit hit{ray.At(away / slope), plane.normal, std::numeric_limits<float>::max()};
    // Ends at the first triangle that can't be read; later ones don't count. The first was read
    // above, so miss doesn't keep its huge start value.
    for (size_t i = 0; auto triangle = TriangleAt(plane, i); ++i) {
        const auto& [p, q, r] = *triangle;
        hit.miss = std::min(hit.miss, SquaredDistanceFromTriangle(hit.point, p, q, r));
    }
    hit.miss = std::sqrt(hit.miss);
    return hit;
}

std::optional<PlaneHit> Raycast(const std::vector<ACData::PlaneData>& planes,
                                const engine::Ray& ray) {
    std::optional<PlaneHit> nearest;
    for (const ACData::PlaneData& plane : planes) {
        auto hit = Intersect(plane, ray);
        if (!hit) return std::nullopt;
        auto distance = [&ray](const PlaneHit& of) { return glm::distance(of.point, ray.origin); };
        if (!nearest || distance(*hit) < distance(*nearest)) nearest = hit;
    }
    return nearest;
}

}  // namespace KIVRA
