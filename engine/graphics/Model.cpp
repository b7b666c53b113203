/*
 * Puts a mesh and its materials into a view's draw list and draws the listed parts when asked.
 * Gather turns away views that can't show the model, picks a level of detail and lists the parts
 * that have a material; OnDraw then draws a part with the level that the latest Gather left in
 * level_. When ScreenFrame asks, Gather also hands it a digest of the looks, mesh, level and
 * layer.
 */
#include "engine/graphics/Model.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/graphics/Digest.h"
#include "engine/graphics/Prepared.h"
#include "engine/graphics/ScreenFrame.h"
#include "engine/scene/SceneObject.h"

ENGINE_COMPONENT(engine::Model, "Model", mesh, materials)

namespace engine {

Material& Model::Common(size_t part) const {
    if (part >= materials.size() || !materials[part]) {
        throw std::out_of_range(Object().Path() + " has no material " + std::to_string(part));
    }
    return *materials[part];
}

Material& Model::Own(size_t part) {
    Material& common = Common(part);
    // own_ keeps ids, not part numbers: a copy moved to another part still counts as own, while a
    // new material put here is copied at the next call.
    if (std::ranges::count(own_, common.Id()) > 0) return common;
    materials[part] = common.Copy();
    own_.push_back(materials[part].Id());
    return *materials[part];
}

Bounds Model::Box() const {
    if (!mesh) return {Object().Position(), {}};
    return BoxAt(mesh->Box(), Object().ToWorld());
}

// 0 means never seen, which is why Gather stores at least 1. Seen in frame 7, it still counts in
// frame 8 but not in 9.
bool Model::Seen() const { return seenFrame_ && seenFrame_ + 1 >= Time::Frame(); }

namespace {

/// Half as large needs a quarter of the triangles for the same picture.
size_t LevelFor(float pixelsOfMetre, size_t coarsest) {
    float least = 600;
    size_t level = 0;
    // With 300 pixels a metre: below 600 gives level 1, below 400 gives level 2, and 267 stops it
    // there.
    for (; level < coarsest && pixelsOfMetre < least; ++level) least *= 2 / 3.0F;
    return level;
}

}  // namespace

bool Model::Gather(const View& view, DrawList& list, const Bounds& box) {
    if (!mesh || !(view.layers >> Object().Layer() & 1) || !view.Sees(box)) return false;
    seenFrame_ = std::max<uint64_t>(Time::Frame(), 1);
    // Of its own metre: it may be shown larger.
    float metre = glm::length(Vector3(Object().ToWorld()[1]));
    level_ = LevelFor(view.PixelsOfMetre(box.center) * metre, mesh->Read().coarser.size());
    size_t parts = std::min(materials.size(), mesh->Read().parts.size());
    gpu::Digest kind;
    bool asks = gpu::ScreenFrame::Now().Asks();
    size_t known = 0;
    for (size_t part = 0; part < parts; ++part) {
        if (!materials[part]) continue;
        list.Add(*this, uint32_t(part), materials[part]->Queue(), box.center);
        auto looks = asks ? gpu::LooksOf(*materials[part]) : std::nullopt;
        known += looks.has_value();
        kind.Add(looks.value_or(0));
    }
    if (!asks) return true;
    const uint32_t own[] = {mesh->Id(), mesh->Changes(), uint32_t(level_),
                            uint32_t(Object().Layer())};
    kind.Add(own);
    gpu::ScreenFrame::Now().Add({Id(), kind.Value(), box, Object().ToWorld(), mesh->Box()}, known);
    return true;
}

void Model::OnGather(const View& view, DrawList& list) { Gather(view, list, Box()); }

void Model::OnDraw(uint32_t part) {
    engine::Mesh::Prepared& prepared = mesh->Prepare();
    gpu::Run(prepared.AtRest(mesh->Read()), prepared.levels[level_][part],
             {*materials[part], -1, Object().ToWorld(), Object().Layer()});
}

}  // namespace engine
