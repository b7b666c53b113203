#pragma once

#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"

namespace engine {

/// The bones that move a vertex, by their place in the figure's list. Made to sum to 1, with the heaviest first.
struct BoneWeights {
    std::array<uint16_t, 4> bones{};
    std::array<float, 4> weights{1, 0, 0, 0};
};

/// What changes in a mesh as the shape's weight goes from 0 to 100: only the vertices it moves.
struct Shape {
    std::string name;
    std::vector<uint32_t> indices;
    std::vector<Vector3> positions;
    /// As many as positions, or none.
    std::vector<Vector3> normals;
    std::vector<Vector3> tangents;
};

/// Vertices and the triangles between them. Lists other than `positions` may be empty, else they are as
/// long.
struct Geometry {
    std::vector<Vector3> positions;
    std::vector<Vector3> normals;
    /// w: the side of the third axis, 1 or -1.
    std::vector<Vector4> tangents;
    std::vector<Vector2> uv;
    std::vector<Color32> colors;
    /// Three vertices a triangle, clockwise as seen from its front. Each part has a material of its own.
    using Parts = std::vector<std::vector<uint32_t>>;
    Parts parts;
    /// Fewer triangles between the same vertices, for figures that are small on the screen; each time the same number
    /// of parts, and no vertex that the level before doesn't use.
    std::vector<Parts> coarser;

    std::vector<BoneWeights> weights;
    /// From the mesh's space into that of each bone where it rests.
    std::vector<Matrix4> bindPoses;

    /// 0: `parts`, then `coarser`; beyond them the coarsest there is.
    const Parts& PartsAt(size_t level) const {
        return level == 0 || coarser.empty() ? parts : coarser[std::min(level, coarser.size()) - 1];
    }
};

/// Geometry that models share.
class Mesh : public Asset {
public:
    Mesh();
    /// Throws when lists don't fit each other.
    explicit Mesh(Geometry geometry);
    ~Mesh() override;

    /// Shapes are shared with the copy, not doubled.
    Shared<Mesh> Copy(bool withShapes = true) const;

    const Geometry& Read() const { return geometry_; }
    /// Throws when lists don't fit each other; nothing changes then. Another number of vertices drops the
    /// shapes.
    void Write(Geometry geometry);
    /// The same for one list: `mesh.Write(&Geometry::uv, std::move(uv))`.
    template <typename List>
    void Write(List Geometry::* list, std::type_identity_t<List> values) {
        std::swap(geometry_.*list, values);
        try {
            Accept();
        } catch (...) {
            std::swap(geometry_.*list, values);
            throw;
        }
    }

    /// Around all vertices at rest, unless set.
    const Bounds& Box() const;
    void SetBox(std::optional<Bounds> box);
    /// Worked out from the triangles; smooth where they share vertices.
    void UpdateNormals();

    size_t ShapeCount() const { return shapes_.size(); }
    const Shape& ShapeAt(size_t index) const { return *shapes_.at(index); }
    /// -1: there is none of that name.
    int FindShape(std::string_view name) const;
    /// Throws for vertices that the mesh doesn't have.
    void AddShape(Shape shape);
    /// One of another mesh, which may have fewer vertices. Both share its memory.
    void ShareShape(const Mesh& other, size_t index);
    void ClearShapes();

    /// Counts up with each change of the geometry.
    uint32_t Changes() const { return changes_; }

    /// What drawing code makes of it, up to date.
    struct Prepared;
    Prepared& Prepare();
    /// The same for moving its vertices; without the GPU.
    Prepared& PrepareSkin();

private:
    void Accept();

    Geometry geometry_;
    std::vector<std::shared_ptr<const Shape>> shapes_;
    size_t vertexCount_ = 0;
    std::optional<Bounds> setBox_;
    mutable std::optional<Bounds> box_;
    uint32_t changes_ = 1;
    std::unique_ptr<Prepared> prepared_;
};

}  // namespace engine
