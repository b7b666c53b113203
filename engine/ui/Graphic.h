#pragma once

#include <vector>

#include "engine/graphics/Draw.h"
#include "engine/graphics/Material.h"
#include "engine/ui/UiRect.h"

namespace engine {

/// What a graphic is made of, in its object's own space. Parts with a texture of their own follow each other.
struct UiMesh {
    struct Part {
        Texture* texture = nullptr;
        std::vector<FlatVertex> vertices;
        std::vector<uint32_t> indices;
    };
    std::vector<Part> parts;

    /// The part for this texture, the last one if it fits. Null is plain white.
    Part& For(Texture* texture);
    void AddQuad(Texture* texture, const Rect& rect, Color32 color,
                 const Rect& window = {0, 0, 1, 1});
};

/// Something visible on a canvas. Its fields may be changed at any time: once a frame they are compared with
/// those of the present mesh, which is filled anew only if they differ.
class Graphic : public Component {
public:
    Color color{1, 1, 1, 1};
    /// Whether it stops touches; listeners above it hear them.
    bool touchable = true;
    /// In place of the plain one.
    Shared<Material> material;

    UiRect& Rect() const { return *UiRect::Find(Object()); }

    /// Fills an empty mesh, in the corners' colours; tests call it without a GPU.
    virtual void OnFill(UiMesh& mesh) = 0;

    /// The present mesh.
    const UiMesh& Mesh(float scale);

protected:
    /// Whether something that `OnFill` reads is another than at the last call, besides colour, size and pivot.
    virtual bool HasChanged(float scale) = 0;
    void OnAttach() override { UiRect::Of(Object()); }
    /// Pixels for a unit, for whoever draws sharp edges.
    float Scale() const { return scale_; }

private:
    UiMesh mesh_;
    Color filledColor_;
    engine::Rect filledPlace_{0, 0, -1, -1};
    float scale_ = 1;
};

}  // namespace engine
