#pragma once

#include <span>
#include <vector>

#include "engine/base/Math.h"
#include "engine/graphics/Mesh.h"

/// The arithmetic of moving figures, without scene or GPU. Any thread.
namespace engine {

/// Four floats that the processor handles as one.
using Float4 = float __attribute__((ext_vector_type(4)));

/// A vertex as it is moved and drawn; w is free.
struct SkinVertex {
    Float4 position;
    Float4 normal;
};

struct BoneMatrix {
    Float4 columns[4];
};

/// A ball around all vertices that a bone moves, in the bone's space; radius -1: it moves none.
struct BoneReach {
    Vector3 center;
    float radius = -1;
};

std::vector<SkinVertex> SkinVerticesOf(const Geometry& geometry);
std::vector<BoneReach> ReachesOf(const Geometry& geometry);

/// `bones` holds a matrix for each bone that the weights name. Without weights vertices are only copied. `byOneBone`:
/// only the heaviest one moves a vertex.
void MoveVertices(std::span<const SkinVertex> vertices, std::span<const BoneWeights> weights,
                  std::span<const BoneMatrix> bones, SkinVertex* moved, bool byOneBone = false);
/// The same for those of the vertices that are listed.
void MoveSomeVertices(std::span<const uint32_t> which, std::span<const SkinVertex> vertices,
                      std::span<const BoneWeights> weights, std::span<const BoneMatrix> bones,
                      SkinVertex* moved, bool byOneBone);

/// Adds the shape's changes, times share, to the vertices.
void AddShape(std::span<SkinVertex> vertices, const Shape& shape, float share);

}  // namespace engine
