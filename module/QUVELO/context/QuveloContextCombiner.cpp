/*
 * Joins the body and the worn figures into one mesh, and drives that mesh from the hidden
 * originals. `FigureMerger` takes the body in its constructor, gathers corners, bones, triangles
 * and materials with each `Add`, and hands them over in `Finish`. `QuveloContextCombiner::Execute`
 * runs this for an avatar, hides the parts and keeps the merger's list of sources.
 * `FollowExpressions` then copies shape weights from those parts by index, so the list must stay
 * in the order of the merged mesh's shapes. `Restore` swaps the parts back in but keeps the merged
 * object for the next `Execute`.
 */
#include "module/QUVELO/context/QuveloContextCombiner.h"

#include <algorithm>

#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/description/QuveloBlendShapeNames.h"

namespace Quvelo {

using engine::Geometry;
using engine::SceneObject;
using engine::SkinnedModel;
using engine::Vector3;

namespace {

/// One of the body's, or one that follows it.
bool IsExpression(const engine::Shape& shape) {
    auto known = QuveloBlendShapeNames::ParseMeshShape(shape.name);
    // A shape with an unknown name counts as no expression, so `AddCorners` bakes it in at its
    // present weight.
    return known && !QuveloBlendShapeNames::Deformations.Contains(*known);
}

/// Puts the list behind the others; what it lacks is filled.
template <typename T>
void Append(std::vector<T>& all, const std::vector<T>& list, size_t before, size_t after, T fill) {
    if (all.empty() && list.empty()) return;
    // Keeps each list either empty or as long as the positions. If a body of 100 corners has no
    // colours and a cloth of 50 has them, the list is first filled to 100, then takes the 50. If
    // only the body had them, the last `resize` fills the cloth's 50.
    all.resize(before, fill);
    all.insert(all.end(), list.begin(), list.end());
    all.resize(after, fill);
}

}  // namespace

// --- Merging ---------------------------------------------------------------------------------------

FigureMerger::FigureMerger(const SkinnedModel& body) : body_(body) { Add(body); }

void FigureMerger::Add(const SkinnedModel& figure) {
    if (!figure.mesh || figure.mesh->Read().positions.empty()) return;
    // Triangles count from here on.
    AddParts(figure);
    // Corners come last, because `AddParts` takes the number of positions so far as the offset for
    // its triangles.
    AddWeights(figure);
    AddCorners(figure);
}

void FigureMerger::AddCorners(const SkinnedModel& figure) {
    const Geometry& from = figure.mesh->Read();
    size_t before = geometry_.positions.size();
    size_t after = before + from.positions.size();
    Append(geometry_.positions, from.positions, before, after, {});
    Append(geometry_.normals, from.normals, before, after, {0, 1, 0});
    Append(geometry_.tangents, from.tangents, before, after, {1, 0, 0, 1});
    Append(geometry_.uv, from.uv, before, after, {});
    Append(geometry_.colors, from.colors, before, after, {255, 255, 255, 255});
    for (size_t i = 0; i < figure.mesh->ShapeCount(); ++i) {
        const engine::Shape& shape = figure.mesh->ShapeAt(i);
        if (QuveloModifierContext::IsLap(shape)) {
            // The body is added first, so its shapes lead this list and the clothes' laps follow.
            // `Finish` adds shapes to the mesh in the same order, which lets one index serve both.
            sources_.push_back({engine::Ref(figure), i});
            // The body's are shared with it.
            if (&figure == &body_) continue;
            for (uint32_t& corner : laps_.emplace_back(shape).indices) corner += uint32_t(before);
            continue;
        }
        // Weights are percentages: at 50 a corner moves by half of the shape's offset.
        float weight = figure.ShapeWeight(i) / 100;
        if (IsExpression(shape)) {
            // Clothes stay neutral: they would keep the expression of this moment.
            if (&figure == &body_) sources_.push_back({engine::Ref(figure), i});
            continue;
        }
        if (weight == 0) continue;
        for (size_t k = 0; k < shape.indices.size(); ++k) {
            size_t corner = before + shape.indices[k];
            geometry_.positions[corner] += shape.positions[k] * weight;
            if (!shape.normals.empty() && !from.normals.empty()) {
                geometry_.normals[corner] += shape.normals[k] * weight;
            }
        }
    }
}

// Maps the figure's own bone numbers to those in the merged list. A missing bone is replaced by
// the figure's own object, so the numbers of those after it don't shift.
void FigureMerger::AddWeights(const SkinnedModel& figure) {
    const Geometry& from = figure.mesh->Read();
    engine::Ref<SceneObject> own(figure.Object());
    std::vector<uint16_t> places;
    for (size_t i = 0; i < from.bindPoses.size(); ++i) {
        bool isThere = i < figure.bones.size() && figure.bones[i];
        places.push_back(AddBone(isThere ? figure.bones[i] : own, from.bindPoses[i]));
    }
    if (from.weights.empty()) {
        // A mesh without weights hangs as a whole on its own object, with an identity bind pose
        // because its corners are already in that object's space.
        engine::BoneWeights still{.bones = {AddBone(own, engine::Matrix4(1))}};
        geometry_.weights.insert(geometry_.weights.end(), from.positions.size(), still);
        return;
    }
    for (engine::BoneWeights weights : from.weights) {
        for (uint16_t& bone : weights.bones) bone = places[bone];
        geometry_.weights.push_back(weights);
    }
}

uint16_t FigureMerger::AddBone(engine::Ref<SceneObject> bone, const engine::Matrix4& bindPose) {
    for (size_t i = 0; i < bones_.size(); ++i) {
        // Figures share an entry only if the bind pose matches too. A cloth bound to the same bone
        // in another pose needs its own entry, or its corners would be moved by the wrong matrix.
        if (bones_[i] == bone && geometry_.bindPoses[i] == bindPose) return uint16_t(i);
    }
    bones_.push_back(bone);
    geometry_.bindPoses.push_back(bindPose);
    return uint16_t(bones_.size() - 1);
}

void FigureMerger::AddParts(const SkinnedModel& figure) {
    auto first = uint32_t(geometry_.positions.size());
    const Geometry& from = figure.mesh->Read();
    auto add = [&](Geometry::Parts& to, const Geometry::Parts& parts) {
        for (const auto& triangles : parts) {
            auto& part = to.emplace_back(triangles);
            // Behind a body of 100 corners, a cloth's triangle 0, 1, 2 becomes 100, 101, 102.
            for (uint32_t& corner : part) corner += first;
        }
    };
    add(geometry_.parts, from.parts);
    // The content's meshes have two coarser levels.
    geometry_.coarser.resize(2);
    for (size_t level = 0; level < 2; ++level)
        add(geometry_.coarser[level], from.PartsAt(level + 1));
    // Each part keeps its own material, also behind a figure with too few or too many.
    for (size_t i = 0; i < from.parts.size(); ++i)
        materials_.push_back(i < figure.materials.size() ? figure.materials[i] : nullptr);
}

// Moves the gathered data out, so the merger can't be added to or finished again; only `Sources`
// is still of use. The weights are left empty until `FollowExpressions` sizes them.
void FigureMerger::Finish(SkinnedModel& into) {
    auto mesh = engine::Make<engine::Mesh>(std::move(geometry_));
    mesh->name = "COMBINED_MESH";
    for (const Source& source : sources_) {
        if (source.figure.Get() == &body_) mesh->ShareShape(*body_.mesh, source.shape);
    }
    for (engine::Shape& lap : laps_) mesh->AddShape(std::move(lap));
    into.mesh = mesh;
    into.bones = std::move(bones_);
    into.materials = std::move(materials_);
    into.root = body_.root;
    into.shapeWeights.clear();
}

// --- An avatar -------------------------------------------------------------------------------------

void QuveloContextCombiner::Execute() {
    // The body and its player must exist already, as both are dereferenced unchecked.
    SkinnedModel& body = *context_.Renderer();
    if (!combined_) {
        // Below the player: it moves nobody whom it doesn't see. Motions find the body's face by its name, so this
        // has another.
        SceneObject& object = SceneObject::Create("merged", context_.Animator()->Object());
        object.SetPlace(0);
        object.SetLayers(body.Object().Layer());
        combined_ = object.Add<SkinnedModel>();
    }
    parts_ = {engine::Ref(body)};
    FigureMerger merger(body);
    for (QuveloWearable* worn : context_.Wearables()) {
        SkinnedModel* figure = worn->WearableRenderer();
        if (!figure) continue;
        merger.Add(*figure);
        parts_.emplace_back(figure);
    }
    merger.Finish(*combined_);
    // Copied, since the merger ends with this call while the list is needed in each frame.
    sources_ = merger.Sources();
    for (const auto& part : parts_) part->Object().SetActive(false);
    combined_->Object().SetActive(true);
    combined_->SetEnabled(context_.IsVisible());
    context_.SetCombinedRenderer(combined_.Get());
    // `Finish` has cleared the weights, so they are set here before the merged figure is first
    // drawn.
    FollowExpressions();
}

void QuveloContextCombiner::Restore() {
    if (!combined_) return;
    for (const auto& part : parts_) {
        // A part may have been destroyed since the merge, for instance when clothes were changed.
        if (part) part->Object().SetActive(true);
    }
    combined_->Object().SetActive(false);
    context_.SetCombinedRenderer(nullptr);
}

void QuveloContextCombiner::FollowExpressions() {
    if (!combined_) return;
    const SkinnedModel* body = context_.Renderer();
    combined_->shapeWeights.resize(sources_.size());
    bool isMasked = Has(context_.LODFlags(), QuveloLODFlags::DisableBlendShapes);
    bool hasLap = false;
    for (size_t i = 0; i < sources_.size(); ++i) {
        const auto& [figure, shape] = sources_[i];
        // With blend shapes disabled the body's expressions go to 0, but laps still follow. A
        // source whose figure is gone also gives 0.
        bool isSeen = figure && !(isMasked && figure.Get() == body &&
                                  !QuveloModifierContext::IsLap(figure->mesh->ShapeAt(shape)));
        combined_->shapeWeights[i] = isSeen ? figure->ShapeWeight(shape) : 0;
        // Only laps of clothes count here, since the body is left out and clothes have no other
        // shapes in the list. One with a weight above 0 is enough to keep skinning by all bones.
        hasLap |= figure.Get() != body && combined_->shapeWeights[i] > 0;
    }
    // Cloth that lies on the thighs does so by all of its bones.
    combined_->byOneBone = Has(context_.LODFlags(), QuveloLODFlags::LightweightSkinning) && !hasLap;
}

}  // namespace Quvelo
