/*
 * Keeps one model for each recognised plane in step with the session's list. Each frame matches
 * them by index: surplus models are destroyed, new ones made, and meshes written where the corners
 * differ. Hiding just means a wished count of zero.
 */
#include "module/KIVRA/view/ARPlaneManager.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "module/KIVRA/ACData.h"

ENGINE_COMPONENT(KIVRA::ARPlaneManager, "KIVRA.Contents.ARPlaneManager", slamParent, planeMat)

namespace KIVRA {

namespace {

engine::Geometry ShapeOf(const ACData::PlaneData& plane) {
    engine::Geometry shape;
    shape.positions = plane.corners;
    shape.normals.assign(plane.corners.size(), plane.normal);
    for (const engine::Vector3& corner : plane.corners) {
        // Measured from the plane's centre in its own units, so the pattern keeps its size when
        // the plane grows.
        shape.uv.emplace_back(corner.x - plane.center.x, corner.z - plane.center.z);
    }
    shape.parts = {{plane.triangles.begin(), plane.triangles.end()}};
    return shape;
}

}  // namespace

void ARPlaneManager::OnFrame() {
    const auto& seen = ACData::Now().planes;
    size_t count = isShown_ ? seen.size() : 0;
    while (planes_.size() > count) {
        // The model may already have been destroyed elsewhere; its entry is dropped all the same.
        if (planes_.back()) engine::Destroy(planes_.back()->Object());
        planes_.pop_back();
    }
    for (size_t i = 0; i < count; ++i) {
        if (i == planes_.size()) {
            auto& shown = engine::SceneObject::Create("Plane", *slamParent);
            planes_.emplace_back(shown.Add<engine::Model>([this](auto& model) {
                model.mesh = engine::Make<engine::Mesh>();
                model.materials = {planeMat};
            }));
        }
        engine::Mesh& mesh = *planes_[i]->mesh;
        // Writing a mesh is spared while its corners are unchanged. If planes change their order
        // in the list, the models simply take the other shapes.
        if (mesh.Read().positions != seen[i].corners) mesh.Write(ShapeOf(seen[i]));
    }
}

void ARPlaneManager::OnDisable() {
    for (const auto& plane : planes_) {
        if (plane) engine::Destroy(plane->Object());
    }
    planes_.clear();
}

}  // namespace KIVRA
