/*
 * Turns a mesh's lists into vertices for four-float arithmetic, adds shapes to them, moves them by
 * their bones and packs them for sending. SkinVerticesOf comes first; AddShape has to run before
 * the move, because a shape's changes are in the mesh's space. MoveVertices or MoveSomeVertices
 * then applies the bone matrices. Normals may leave these steps with another length than one,
 * which Pack evens out. The remaining functions work out balls, boxes and distances, and nothing
 * is kept between calls.
 */
#include "engine/graphics/Skinning.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace engine {

std::vector<SkinVertex> SkinVerticesOf(const Geometry& geometry) {
    std::vector<SkinVertex> vertices(geometry.positions.size());
    for (size_t i = 0; i < vertices.size(); ++i) {
        const Vector3& position = geometry.positions[i];
        // A mesh without normals gets upward ones, so that later steps need no case for it.
        Vector3 normal = geometry.normals.empty() ? Vector3(0, 1, 0) : geometry.normals[i];
        vertices[i] = {{position.x, position.y, position.z, 1}, {normal.x, normal.y, normal.z, 0}};
    }
    return vertices;
}

// Goes over the weights twice: first for a box around each bone's vertices, then for the largest
// distance from that box's middle. A bone that no vertex follows with at least 0.05 keeps radius
// -1, while one with a single vertex gets 0.
std::vector<BoneReach> ReachesOf(const Geometry& geometry) {
    // Weaker weights move a vertex too little to matter.
    constexpr float leastWeight = 0.05F;
    // Starts inside out, so the first point sets both corners.
    struct Box {
        Vector3 min{1e30F};
        Vector3 max{-1e30F};
    };
    auto visit = [&](auto call) {
        for (size_t i = 0; i < geometry.weights.size(); ++i) {
            for (int slot = 0; slot < 4; ++slot) {
                size_t bone = geometry.weights[i].bones[slot];
                // Also passes over unused slots, whose weight is 0; otherwise the bone they happen
                // to name would reach to this vertex.
                if (geometry.weights[i].weights[slot] < leastWeight) continue;
                call(bone, Vector3(geometry.bindPoses[bone] * Vector4(geometry.positions[i], 1)));
            }
        }
    };
    std::vector<Box> boxes(geometry.bindPoses.size());
    visit([&](size_t bone, Vector3 point) {
        boxes[bone].min = glm::min(boxes[bone].min, point);
        boxes[bone].max = glm::max(boxes[bone].max, point);
    });
    std::vector<BoneReach> reaches(boxes.size());
    visit([&](size_t bone, Vector3 point) {
        BoneReach& reach = reaches[bone];
        reach.center = (boxes[bone].min + boxes[bone].max) * 0.5F;
        reach.radius = std::max(reach.radius, glm::length(point - reach.center));
    });
    return reaches;
}

std::vector<Bounds> BoxesByBone(const Geometry& geometry) {
    std::vector<PlaceBox> boxes(geometry.bindPoses.size());
    for (size_t i = 0; i < geometry.weights.size(); ++i) {
        const Vector3& place = geometry.positions[i];
        // Relies on the first slot naming the heaviest bone, as MovedByOne does.
        boxes[geometry.weights[i].bones[0]].Add(Float4{place.x, place.y, place.z, 0});
    }
    std::vector<Bounds> bounds;
    for (const PlaceBox& box : boxes) bounds.push_back(box.ToBounds());
    return bounds;
}

Bounds PlaceBox::ToBounds() const {
    // Still inside out, so nothing was added. One axis is enough, since Add changes them all
    // together.
    if (least.x > most.x) return {};
    return Bounds::Of({least.x, least.y, least.z}, {most.x, most.y, most.z});
}

// Takes the columns without their signs, so that each half side adds to the reach wherever it
// points. Half sides (1, 2, 3) turned by 90 degrees around Z give (2, 1, 3).
Bounds BoxAt(const Bounds& box, const Matrix4& place) {
    Vector3 extents = glm::abs(Vector3(place[0])) * box.extents.x +
                      glm::abs(Vector3(place[1])) * box.extents.y +
                      glm::abs(Vector3(place[2])) * box.extents.z;
    return {Vector3(place * Vector4(box.center, 1)), extents};
}

// The difference of the matrices takes a point straight to the way it went. That way's length is
// greatest at a corner, so eight points answer for the whole box; a plain shift by (3, 4, 0) gives
// 5.
float FarthestWay(const Matrix4& from, const Matrix4& to, const Bounds& box) {
    Matrix4 by = to - from;
    float way = 0;
    for (int corner = 0; corner < 8; ++corner)
        way = std::max(way, glm::length(Vector3(by * Vector4(CornerOf(box, corner), 1))));
    return way;
}

namespace {

SkinVertex MovedByOne(const SkinVertex& vertex, const BoneWeights& by,
                      std::span<const BoneMatrix> bones) {
    const Float4* columns = bones[by.bones[0]].columns;
    Float4 position = vertex.position;
    Float4 normal = vertex.normal;
    return {
        columns[0] * position.x + columns[1] * position.y + columns[2] * position.z + columns[3],
        columns[0] * normal.x + columns[1] * normal.y + columns[2] * normal.z};
}

// Blends the four matrices first and applies the result once to position and normal. The weights
// have to sum to one, or the vertex would be scaled and pulled towards the origin. Slots of weight
// 0 are read as well, so their bone has to be a valid index.
SkinVertex Moved(const SkinVertex& vertex, const BoneWeights& by,
                 std::span<const BoneMatrix> bones) {
    const BoneMatrix& first = bones[by.bones[0]];
    Float4 x = first.columns[0] * by.weights[0];
    Float4 y = first.columns[1] * by.weights[0];
    Float4 z = first.columns[2] * by.weights[0];
    Float4 place = first.columns[3] * by.weights[0];
    for (int slot = 1; slot < 4; ++slot) {
        const BoneMatrix& bone = bones[by.bones[slot]];
        float weight = by.weights[slot];
        x += bone.columns[0] * weight;
        y += bone.columns[1] * weight;
        z += bone.columns[2] * weight;
        place += bone.columns[3] * weight;
    }
    Float4 position = vertex.position;
    Float4 normal = vertex.normal;
    return {x * position.x + y * position.y + z * position.z + place,
            x * normal.x + y * normal.y + z * normal.z};
}

/// Short enough to stand in the loop.
inline SentVertex Pack(const SkinVertex& vertex) {
    Float4 normal = vertex.normal;
    Float4 squares = normal * normal;
    // The length is held above 0 below, so a zero normal packs as zeros instead of dividing by
    // zero.
    float length = std::sqrt(squares.x + squares.y + squares.z);
    constexpr float most = 511;
    // Added to a float of that size, a number is rounded to its last bits.
    constexpr float rounds = 3 << 22;
    // Floats of this size are whole numbers apart, so the lowest ten bits of each hold the rounded
    // value in two's complement: 511 stays 511, and -1 becomes 1023.
    Float4 rounded = normal * (most / std::max(length, 1e-20F)) + rounds;
    using Bits = uint32_t __attribute__((ext_vector_type(4)));
    Bits bits = std::bit_cast<Bits>(rounded) & 0x3FFU;
    SentVertex sent = vertex.position;
    // A normal of (0, 1, 0) becomes 511 << 10. The top two bits stay 0, so w can't be a NaN or
    // infinity.
    sent.w = std::bit_cast<float>(bits.x | bits.y << 10 | bits.z << 20);
    return sent;
}

}  // namespace

SentVertex Packed(const SkinVertex& vertex) { return Pack(vertex); }

void MoveVertices(std::span<const SkinVertex> vertices, std::span<const BoneWeights> weights,
                  std::span<const BoneMatrix> bones, SkinVertex* moved, bool byOneBone) {
    if (weights.empty()) {
        std::ranges::copy(vertices, moved);
    } else if (byOneBone) {
        for (size_t i = 0; i < vertices.size(); ++i)
            moved[i] = MovedByOne(vertices[i], weights[i], bones);
    } else {
        for (size_t i = 0; i < vertices.size(); ++i)
            moved[i] = Moved(vertices[i], weights[i], bones);
    }
}

// Writes without gaps, in the order of the list: for 7 and 2, vertex 7 goes to moved[0] and vertex
// 2 to moved[1]. There has to be room for as many as are listed, and an empty list gives an empty
// box.
PlaceBox MoveSomeVertices(std::span<const uint32_t> which, std::span<const SkinVertex> vertices,
                          std::span<const BoneWeights> weights, std::span<const BoneMatrix> bones,
                          SentVertex* moved, bool byOneBone) {
    PlaceBox box;
    for (uint32_t i : which) {
        SkinVertex vertex = weights.empty() ? vertices[i]
                            : byOneBone     ? MovedByOne(vertices[i], weights[i], bones)
                                            : Moved(vertices[i], weights[i], bones);
        box.Add(vertex.position);
        *moved++ = Pack(vertex);
    }
    return box;
}

// Only adds, so several shapes can be applied one after another in any order, but for rounding.
// Normals are not brought back to length one here, and a shape without normals leaves them as they
// were.
void AddShape(std::span<SkinVertex> vertices, const Shape& shape, float share) {
    for (size_t i = 0; i < shape.indices.size(); ++i) {
        Vector3 change = shape.positions[i];
        vertices[shape.indices[i]].position += Float4{change.x, change.y, change.z, 0} * share;
    }
    for (size_t i = 0; i < shape.normals.size(); ++i) {
        Vector3 change = shape.normals[i];
        vertices[shape.indices[i]].normal += Float4{change.x, change.y, change.z, 0} * share;
    }
}

}  // namespace engine
