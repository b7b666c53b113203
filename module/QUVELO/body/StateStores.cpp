/*
 * Saves the state of an object, a camera, an animator or a model's shape weights when constructed
 * and writes it back when destroyed. With reset, the constructor also puts a neutral state in
 * place after saving. The stores hold engine references and check them first, so an object
 * destroyed meanwhile is skipped. Nested stores have to end in reverse order, as scopes do, or an
 * inner state would be left behind.
 */
#include "module/QUVELO/body/StateStores.h"

namespace Quvelo {

using engine::SceneObject;

// --- Objects and cameras ---------------------------------------------------------------------------

TransformStore::TransformStore(SceneObject& object, bool reset)
    : object_(object), original_(LocalPose::Of(object)) {
    if (reset) LocalPose().Put(object);
}
TransformStore::~TransformStore() {
    if (object_) original_.Put(*object_);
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
    if (!camera_) return;
    camera_->viewport = originalRect_;
    camera_->background = originalBackgroundColor_;
}

// --- Animation and shapes --------------------------------------------------------------------------

AnimatorStore::AnimatorStore(engine::MotionPlayer& animator, bool reset)
    : animator_(animator),
      graph_(animator.graph),
      overrides_(animator.overrides),
      speed_(animator.speed),
      writesUnseen_(animator.writesUnseen) {
    // Parameters and state are read only from a running graph; otherwise state_ stays empty and
    // nothing is played at the end.
    if (graph_ && animator.Active()) {
        for (const engine::MotionParameter& parameter : graph_->parameters) {
            if (parameter.kind == engine::MotionParameter::Kind::Trigger) continue;
            parameters_.emplace_back(parameter.name, animator.Number(parameter.name));
        }
        state_ = animator.StateName();
        stateTime_ = animator.StateTime();
    }
    if (!reset) return;
    animator.graph = nullptr;
    animator.overrides.clear();
    animator.writesUnseen = true;
}
AnimatorStore::~AnimatorStore() {
    if (!animator_) return;
    // The graph goes first, because the parameters and the state set below belong to it.
    animator_->graph = graph_;
    animator_->overrides = overrides_;
    animator_->speed = speed_;
    if (graph_ && animator_->Active()) {
        for (const auto& [name, value] : parameters_) animator_->SetNumber(name, value);
        if (!state_.empty()) animator_->Play(state_, 0, stateTime_);
        animator_->Evaluate(0);
    }
    // Comes after Evaluate, so that after a reset the bones are still written even if nobody sees
    // the figure.
    animator_->writesUnseen = writesUnseen_;
}

BlendShapeStore::BlendShapeStore(engine::SkinnedModel& model)
    : model_(model), weights_(model.shapeWeights) {}
BlendShapeStore::~BlendShapeStore() {
    if (model_) model_->shapeWeights = weights_;
}

}  // namespace Quvelo
