#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/graphics/Draw.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Skinning.h"

namespace engine {

struct Mesh::Prepared {
    uint32_t changes = 0;
    /// Of its vertices at rest; 0 until they are drawn so.
    uint32_t vertexArray = 0;
    uint32_t indices = 0;
    /// Positions and normals, then what bones don't change.
    uint32_t moving = 0;
    uint32_t still = 0;
    struct Part {
        int count;
        size_t offset;
    };
    /// The mesh's own triangles, then the coarser ones.
    std::vector<std::vector<Part>> levels;

    /// The mesh's vertices as the GPU has them: first those of the coarsest level, then what each finer one adds.
    std::vector<uint32_t> order;
    /// How many of them each level needs.
    std::vector<uint32_t> needed;
    uint32_t orderChanges = 0;

    /// Made only for skinned models; in the mesh's own order.
    uint32_t skinChanges = 0;
    std::vector<SkinVertex> skin;
    std::vector<BoneReach> reaches;
    std::vector<Bounds> boxesByBone;

    void PutInOrder(const Geometry& geometry, uint32_t geometryChanges);
    void PrepareSkin(const Geometry& geometry, uint32_t geometryChanges);
    /// Fills the buffers of the GPU with what bones don't change, in any context.
    void Send(const Geometry& geometry);
    void SendAtRest(const Geometry& geometry);
    uint32_t AtRest(const Geometry& geometry);
    /// What a draw call needs, with positions and normals from another buffer.
    uint32_t NewVertexArray(uint32_t movingRows, const Geometry& geometry) const;

    static void Give(std::unique_ptr<Prepared> prepared, Mesh& mesh);

    Prepared() = default;
    Prepared(const Prepared&) = delete;
    Prepared& operator=(const Prepared&) = delete;
    ~Prepared();
};

/// What a worker has made ready for a mesh that isn't there yet, so that drawing it doesn't hold up a frame.
class ReadyMesh {
public:
    /// Throws when the lists don't fit each other. For workers.
    explicit ReadyMesh(const Geometry& geometry);
    ~ReadyMesh();
    ReadyMesh(const ReadyMesh&) = delete;
    ReadyMesh& operator=(const ReadyMesh&) = delete;

    /// To a new mesh of that geometry.
    void GiveTo(Mesh& mesh);

private:
    std::unique_ptr<Mesh::Prepared> prepared_;
};

namespace gpu {

/// How triangles are drawn; pass -1 is every pass. `layer` tells which lights shine on them, `source`
/// stands in for the material's _MainTex.
struct Look {
    Material& material;
    int pass = -1;
    const Matrix4& placement;
    int layer = 0;
    Texture* source = nullptr;
    /// Vertices were moved to their places in the world already, through a mirror.
    bool mirrored = false;
};
void Run(uint32_t vertexArray, const Mesh::Prepared::Part& part, const Look& look);
void RunFlat(std::span<const FlatVertex> vertices, std::span<const uint32_t> indices,
             const Look& look);
/// The same for what is drawn in parts, or again as it was: sent once, where the driver has nothing to do at that moment.
class FlatTriangles {
public:
    FlatTriangles() = default;
    FlatTriangles(const FlatTriangles&) = delete;
    FlatTriangles& operator=(const FlatTriangles&) = delete;
    ~FlatTriangles();

    void Send(std::span<const FlatVertex> vertices, std::span<const uint32_t> indices);
    void Run(size_t firstIndex, size_t count, const Look& look) const;

private:
    uint32_t vertexArray_ = 0;
    uint32_t vertices_ = 0;
    uint32_t indices_ = 0;
};

/// Lights and camera as shaders read them: the block `View` of Common.glsl.
struct ViewBlock {
    struct OneLight {
        /// A point with 1 / range, or the way back to a light that is far away, with 0.
        Vector4 place;
        Vector4 color;
        /// The way a spot points, and the cosine of half its angle; -2: all around.
        Vector4 spot;
    };
    Matrix4 toClip;
    Matrix4 toView;
    Vector4 eye;
    Vector4 ambient;
    Vector4 time;
    std::array<OneLight, 4> lights;
};
void FillLights(ViewBlock& block);
/// What shines on a layer.
struct Shining {
    /// A bit for each light of the block; with `onlySun` that one's place.
    int lights = 0;
    /// A single light, which is far away.
    bool onlySun = false;
};
Shining LightsOn(int layer);

}  // namespace gpu

}  // namespace engine
