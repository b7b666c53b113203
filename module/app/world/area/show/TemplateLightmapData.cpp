/*
 * Merges the still models below an object into one mesh for each material. A first pass copies
 * their triangles into groups, moved into this object's space, and switches the models off; a
 * second makes a child with a model for each group. The lightmap fields are merely registered and
 * take no part.
 */
#include "module/app/world/area/show/TemplateLightmapData.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/graphics/StillThings.h"
#include "engine/scene/SceneObject.h"

ENGINE_RECORD(QuveloWorld::TemplateLightmapData::RendererInfo, renderer, lightmapIndex,
              lightmapOffsetScale)
ENGINE_COMPONENT(QuveloWorld::TemplateLightmapData, "QuveloWorld.TemplateLightmapData",
                 m_RendererInfo, m_Lightmaps)
ENGINE_CALLS(QuveloWorld::TemplateLightmapData, StaticMeshCombine)

namespace QuveloWorld {

using engine::Geometry;

namespace {

/// Whatever shares a material.
struct Group {
    engine::Shared<engine::Material> material;
    Geometry geometry;
};

}  // namespace

void TemplateLightmapData::StaticMeshCombine() {
    std::vector<Group> groups;
    engine::Matrix4 home = Object().ToLocal();
    for (engine::Model* model : Object().GetAllBelow<engine::Model>()) {
        // A skinned model is left alone, since its bones go on moving it.
        if (!model->Enabled() || !model->mesh || dynamic_cast<engine::SkinnedModel*>(model))
            continue;
        const Geometry& geometry = model->mesh->Read();
        // A part without a material, or a material without a part, is left out.
        size_t parts = std::min(geometry.parts.size(), model->materials.size());
        for (size_t i = 0; i < parts; ++i) {
            const auto& material = model->materials[i];
            if (!material) continue;
            auto group = std::ranges::find(groups, material, &Group::material);
            if (group == groups.end()) group = groups.insert(group, Group{.material = material});
            // Own space to world, then world to this object: the result hangs below it and would
            // otherwise be moved twice.
            engine::Append(group->geometry, geometry, geometry.parts[i],
                           home * model->Object().ToWorld());
        }
        // Its copy is drawn from now on; both together would lie in the same place.
        model->SetEnabled(false);
    }
    for (Group& group : groups) {
        auto& whole = engine::SceneObject::Create("MeshCombine-" + group.material->name, Object());
        whole.Add<engine::Model>([&group](engine::Model& model) {
            model.mesh = engine::Make<engine::Mesh>(std::move(group.geometry));
            model.materials = {group.material};
        });
    }
}

}  // namespace QuveloWorld
