#pragma once

#include "engine/graphics/Mesh.h"
#include "engine/ui/Graphic.h"

/// A mesh in one colour, stretched over its rectangle: its corners are fractions of it. Without one, the plain
/// rectangle.
class MeshImage : public engine::Graphic {
public:
    engine::Shared<engine::Mesh> mesh;

    void OnFill(engine::UiMesh& filled) override;

protected:
    bool HasChanged(float scale) override;

private:
    engine::Shared<engine::Mesh> shown_;
    uint32_t changes_ = 0;
};
