#pragma once

#include <vector>

#include "engine/graphics/Drawable.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/scene/Component.h"

namespace engine {

/// Shows a mesh where its object is.
class Model : public Component, public Drawable {
public:
    Shared<engine::Mesh> mesh;
    /// One for each part of the mesh; parts without one aren't drawn.
    std::vector<Shared<Material>> materials;

    /// The material, which other models may share; throws when there is none.
    Material& Common(size_t part = 0) const;
    /// This model's own copy, made at the first call; `Common` then returns it too.
    Material& Own(size_t part = 0);

    /// Around what is drawn, in the world.
    virtual Bounds Box() const;
    /// Whether a camera saw it in this frame or the last one.
    bool Seen() const;

    void OnEnable() override { Show(); }
    void OnDisable() override { Hide(); }
    void OnGather(const View& view, DrawList& list) override;
    void OnDraw(uint32_t part) override;

protected:
    /// Adds the parts that have a material, if the view sees the box.
    bool Gather(const View& view, DrawList& list, const Bounds& box);

    /// How coarse it is shown in the present picture: a level of its mesh.
    size_t level_ = 0;

private:
    /// Those that were copied for this model.
    std::vector<uint32_t> own_;
    uint64_t seenFrame_ = 0;
};

}  // namespace engine
