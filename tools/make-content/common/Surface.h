#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "engine/base/Math.h"
#include "tools/make-content/common/Field.h"

/// Triangles, clockwise as seen from their front.
struct Surface {
    std::vector<engine::Vector3> points;
    std::vector<uint32_t> triangles;

    void Add(const Surface& other);
    /// Area-weighted.
    std::vector<engine::Vector3> Normals() const;
};

/// Where a solid's outside faces at each point near it: smooth whatever the triangles are.
std::vector<engine::Vector3> NormalsOf(const Field& field, std::span<const engine::Vector3> points);

/// The skin of a solid, in cells of that size.
Surface SkinOf(const Field& field, engine::Vector3 least, engine::Vector3 most, float cell);

/// Halves edges that are longer than `longest` says at their middle, until none is.
Surface Refine(const Surface& surface, const std::function<float(engine::Vector3)>& longest);

/// Keeps where the cut is above 0, with a clean edge along its zero.
Surface Clip(const Surface& surface, const std::function<float(engine::Vector3)>& cut);

/// Joins corners until so many are left, where it costs the least; `care` makes places dearer. Open edges
/// stay where they are.
Surface Simplify(const Surface& surface, size_t corners,
                 const std::function<float(engine::Vector3)>& care);

/// The outlines of its holes, each in the order of its edge.
std::vector<std::vector<uint32_t>> Edges(const Surface& surface);

/// A round rod along a path.
Surface Tube(std::span<const engine::Vector3> path, float radius, bool closed, uint32_t sides = 8);

/// So many points at even distances on a closed line.
std::vector<engine::Vector3> Evenly(std::span<const engine::Vector3> loop, size_t count);
