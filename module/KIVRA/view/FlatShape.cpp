/*
 * Gives each of its components the same square mesh, which is made once and shared.
 */
#include "module/KIVRA/view/FlatShape.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(KIVRA::FlatShape, "KIVRA.FlatShape")

namespace KIVRA {

namespace {

engine::Shared<engine::Mesh> MakeSquare() {
    engine::Geometry square;
    square.positions = {{-0.5F, 0, -0.5F}, {-0.5F, 0, 0.5F}, {0.5F, 0, 0.5F}, {0.5F, 0, -0.5F}};
    square.normals.assign(4, {0, 1, 0});
    square.uv = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    square.parts = {{0, 1, 2, 0, 2, 3}};
    return engine::Make<engine::Mesh>(std::move(square));
}

struct Square {
    // Because all squares hold this one mesh, writing to it through one of them would change them
    // all.
    engine::Shared<engine::Mesh> mesh = MakeSquare();
};
engine::Global<Square> shared;

}  // namespace

void FlatShape::OnCreate() { mesh = shared->mesh; }

}  // namespace KIVRA
