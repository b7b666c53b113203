#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Model.h"

namespace engine {

class SceneObject;

/// Shows a mesh that bones move and shapes change. Both are worked out when a camera is about to draw it,
/// and only if something changed.
class SkinnedModel : public Model {
public:
    SkinnedModel();
    ~SkinnedModel() override;

    /// In the order of the mesh's bind poses; a missing one counts as this object.
    std::vector<Ref<SceneObject>> bones;
    Ref<SceneObject> root;
    /// For each shape of the mesh; 100 is the whole shape, not clamped. Missing ones are 0.
    std::vector<float> shapeWeights;
    /// Each vertex follows only one bone: quicker, and good enough from afar.
    bool byOneBone = false;

    float ShapeWeight(size_t shape) const;
    void SetShapeWeight(size_t shape, float weight);

    /// Writes vertices and normals as they are now, relative to this object but for its scale. Works on hidden
    /// figures too.
    void Bake(engine::Mesh& into);
    /// A vertex as it is now, in the world.
    Vector3 Vertex(size_t vertex);

    Bounds Box() const override;
    void OnGather(const View& view, DrawList& list) override;
    void OnDraw(uint32_t part) override;

    /// Moves the vertices of all that were gathered since the last call, on the workers. For drawing code.
    static void MoveGathered();

private:
    struct Skin;

    std::unique_ptr<Skin> skin_;
};

}  // namespace engine
