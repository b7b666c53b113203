/*
 * Draws a mesh's triangles in one tint inside the object's rectangle, or a plain quad without a
 * mesh. HasChanged keeps the mesh and its change count, so that both another mesh and an edit of
 * the same one are noticed.
 */
#include "module/QUVELO.GUI/shapes/MeshImage.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(MeshImage, "MeshImage", color, touchable, mesh)

bool MeshImage::HasChanged(float) {
    uint32_t changes = mesh ? mesh->Changes() : 0;
    if (mesh == shown_ && changes == changes_) return false;
    shown_ = mesh;
    changes_ = changes;
    return true;
}

void MeshImage::OnFill(engine::UiMesh& filled) {
    engine::Rect box = Rect().Local();
    engine::Color32 tint(color);
    if (!mesh) return filled.AddQuad(nullptr, box, tint);
    engine::UiMesh::Part& part = filled.For(nullptr);
    for (const engine::Vector3& at : mesh->Read().positions) {
        part.vertices.push_back(
            {{box.x + at.x * box.width, box.y + at.y * box.height, at.z}, tint, {}});
    }
    // Meshes show their front the other way round than interface graphics.
    for (const auto& triangles : mesh->Read().parts) {
        // Corners 0, 1, 2 go in as 2, 1, 0; a rest of fewer than three indices is left out.
        for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
            part.indices.insert(part.indices.end(),
                                {triangles[i + 2], triangles[i + 1], triangles[i]});
        }
    }
}
