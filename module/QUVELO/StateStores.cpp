/*
 * Remembers how objects, cameras, animation players, shapes and bones stand, and puts that back
 * when the store's life ends. Constructors save first and only then reset, and destructors check
 * that the object still exists. Stores on the same object must end in the reverse order of their
 * making, as scopes do, or an older state is overwritten by a newer one.
 */
#include "module/QUVELO/StateStores.h"

namespace Quvelo {

using engine::SceneObject;
using engine::Vector3;

// --- Objects and cameras ---------------------------------------------------------------------------

Placement Placement::Of(const SceneObject& object) {
    return {object.LocalPosition(), object.LocalRotation(), object.LocalScale()};
}
void Placement::ApplyTo(SceneObject& object) const {
    object.SetLocalPosition(position);
    object.SetLocalRotation(rotation);
    object.SetLocalScale(scale);
}

TransformStore::TransformStore(SceneObject& object, bool reset)
    : object_(object), original_(Placement::Of(object)) {
    // The original has been taken by the initialisers above, so the reset can't spoil it.
    if (reset) Placement().ApplyTo(object);
}
TransformStore::~TransformStore() {
    if (object_) original_.ApplyTo(*object_);
}

CameraStateStore::CameraStateStore(engine::Camera& camera, bool reset)
    : camera_(camera),
      placement_(camera.Object(), reset),
      originalRect_(camera.viewport),
      originalBackgroundColor_(camera.background) {
    if (!reset) return;
    camera.viewport = {0, 0, 1, 1};
    camera.background = {0, 0, 0, 0};
}
CameraStateStore::~CameraStateStore() {
    // Placement isn't handled here: placement_ is destroyed after this body, even on the early
    // return, and looks after itself.
    if (!camera_) return;
    camera_->viewport = originalRect_;
    camera_->background = originalBackgroundColor_;
}

// --- Animation and shapes --------------------------------------------------------------------------

AnimatorStore::AnimatorStore(engine::MotionPlayer& animator, bool reset)
    : animator_(animator), graph_(animator.graph), writesUnseen_(animator.writesUnseen) {
    // Without a graph or while inactive there is nothing to read; then just the graph and the flag
    // are kept.
    if (graph_ && animator.Active()) {
        for (const engine::MotionParameter& parameter : graph_->parameters) {
            // Triggers are left out, so that writing the values back can't set one off.
            if (parameter.kind == engine::MotionParameter::Kind::Trigger) continue;
            parameters_.emplace_back(parameter.name, animator.Number(parameter.name));
        }
        state_ = animator.StateName();
        stateTime_ = animator.StateTime();
    }
    if (!reset) return;
    // Taken away, so that the graph doesn't pose the figure while the store lives.
    animator.graph = nullptr;
    animator.writesUnseen = true;
}
AnimatorStore::~AnimatorStore() {
    if (!animator_) return;
    // The graph comes first, since the parameters and the state belong to it. Then the state is
    // played from its saved time, and evaluating with a step of 0 shows the pose without moving
    // on.
    animator_->graph = graph_;
    if (graph_ && animator_->Active()) {
        for (const auto& [name, value] : parameters_) animator_->SetNumber(name, value);
        if (!state_.empty()) animator_->Play(state_, 0, stateTime_);
        animator_->Evaluate(0);
    }
    // Last, so that the evaluation above still runs with the setting that held until now.
    animator_->writesUnseen = writesUnseen_;
}

BlendShapeStore::BlendShapeStore(engine::SkinnedModel& model)
    : model_(model), weights_(model.shapeWeights) {}
BlendShapeStore::~BlendShapeStore() {
    if (model_) model_->shapeWeights = weights_;
}

// --- Bones -----------------------------------------------------------------------------------------

BoneStore::BoneStore(const Bones& bones, const Bones& references) {
    for (size_t i = 0; i < bones.size(); ++i) {
        if (!bones[i]) continue;
        // References count just when there are as many as bones: with 3 bones and 2 references,
        // all three rest as they stand now. A single null reference falls back in the same way for
        // its bone.
        bool hasReference = references.size() == bones.size() && references[i];
        rest_.emplace_back(bones[i], Placement::Of(hasReference ? *references[i] : *bones[i]));
    }
}

BoneStore::Stored::Stored(const BoneStore& store) {
    saved_.reserve(store.rest_.size());
    for (const auto& [bone, rest] : store.rest_) {
        if (!bone) continue;
        // Saved before the rest pose overwrites it. The placements are local, so the order of the
        // bones doesn't matter.
        saved_.emplace_back(bone, Placement::Of(*bone));
        rest.ApplyTo(*bone);
    }
}
BoneStore::Stored::~Stored() {
    for (const auto& [bone, placement] : saved_) {
        if (bone) placement.ApplyTo(*bone);
    }
}

RootBoneStore::RootBoneStore(SceneObject& root, const BoneStore& bones)
    : root_(root), bones_(bones) {
    root.SetPosition({0, 0, 0});
    root.SetRotation({});
    // Cancels the parent's scale: below a parent of 2 the root gets 0.5, which makes 1 in the
    // world. An axis with scale 0 can't be undone and gets 1, which avoids dividing by zero.
    Vector3 outside = root.Parent() ? root.Parent()->Scale() : Vector3(1);
    auto inverse = [](float scale) { return scale == 0 ? 1 : 1 / scale; };
    root.SetLocalScale({inverse(outside.x), inverse(outside.y), inverse(outside.z)});
}

}  // namespace Quvelo
