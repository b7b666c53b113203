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

/// A vertex as it is sent, in half of the memory: its place, and in w the normal's direction in three times ten bits.
using SentVertex = Float4;
SentVertex Packed(const SkinVertex& vertex);

struct BoneMatrix {
    Float4 columns[4];
};

/// A ball around all vertices that a bone moves, in the bone's space; radius -1: it moves none.
struct BoneReach {
    Vector3 center;
    float radius = -1;
};

/// Around places, in whatever space.
struct PlaceBox {
    Float4 least = 1e30F;
    Float4 most = -1e30F;

    void Add(Float4 place) {
        least = __builtin_elementwise_min(least, place);
        most = __builtin_elementwise_max(most, place);
    }
    void Add(const PlaceBox& other) {
        Add(other.least);
        Add(other.most);
    }
    Bounds ToBounds() const;
};

std::vector<SkinVertex> SkinVerticesOf(const Geometry& geometry);
std::vector<BoneReach> ReachesOf(const Geometry& geometry);
/// Around what each bone moves more than others do, in the mesh's space; empty where that is nothing.
std::vector<Bounds> BoxesByBone(const Geometry& geometry);
/// One of eight.
inline Vector3 CornerOf(const Bounds& box, int corner) {
    Vector3 side(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
    return box.center + side * box.extents;
}
/// Around a box that was placed somewhere.
Bounds BoxAt(const Bounds& box, const Matrix4& place);
/// Of any point in the box, if the one matrix placed it and now the other one does.
float FarthestWay(const Matrix4& from, const Matrix4& to, const Bounds& box);

/// `bones` holds a matrix for each bone that the weights name. Without weights vertices are only copied. `byOneBone`:
/// only the heaviest one moves a vertex.
void MoveVertices(std::span<const SkinVertex> vertices, std::span<const BoneWeights> weights,
                  std::span<const BoneMatrix> bones, SkinVertex* moved, bool byOneBone = false);
/// The same for those of the vertices that are listed, in that order and ready to be sent. Gives the box around where
/// they are now.
PlaceBox MoveSomeVertices(std::span<const uint32_t> which, std::span<const SkinVertex> vertices,
                          std::span<const BoneWeights> weights, std::span<const BoneMatrix> bones,
                          SentVertex* moved, bool byOneBone);

/// Adds the shape's changes, times share, to the vertices.
void AddShape(std::span<SkinVertex> vertices, const Shape& shape, float share);

}  // namespace engine
