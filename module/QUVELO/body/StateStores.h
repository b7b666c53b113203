#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/animation/MotionPlayer.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/SkinnedModel.h"
#include "module/QUVELO/body/BoneStore.h"

namespace Quvelo {

// Scopes that remember how something is, may put it into a known state, and put everything back in the end. They nest.
// What was destroyed meanwhile is left alone. `BoneStore` does it for bones.

class TransformStore {
public:
    explicit TransformStore(engine::SceneObject& object, bool reset = false);
    ~TransformStore();
    TransformStore(const TransformStore&) = delete;

private:
    engine::Ref<engine::SceneObject> object_;
    LocalPose original_;
};

/// Reset, the camera fills its target on a transparent background.
class CameraStateStore {
public:
    explicit CameraStateStore(engine::Camera& camera, bool reset = false);
    ~CameraStateStore();
    CameraStateStore(const CameraStateStore&) = delete;

private:
    engine::Ref<engine::Camera> camera_;
    TransformStore placement_;
    engine::Rect originalRect_;
    engine::Color originalBackgroundColor_;
};

/// With the parameters (but triggers) and the state of the first layer. Reset, it has no graph and writes unseen bones
/// too.
class AnimatorStore {
public:
    explicit AnimatorStore(engine::MotionPlayer& animator, bool reset = false);
    ~AnimatorStore();
    AnimatorStore(const AnimatorStore&) = delete;

private:
    engine::Ref<engine::MotionPlayer> animator_;
    engine::Shared<engine::MotionGraph> graph_;
    std::vector<engine::ClipOverride> overrides_;
    float speed_;
    bool writesUnseen_;
    std::string state_;
    float stateTime_ = 0;
    std::vector<std::pair<std::string, float>> parameters_;
};

class BlendShapeStore {
public:
    explicit BlendShapeStore(engine::SkinnedModel& model);
    ~BlendShapeStore();
    BlendShapeStore(const BlendShapeStore&) = delete;

private:
    engine::Ref<engine::SkinnedModel> model_;
    std::vector<float> weights_;
};

}  // namespace Quvelo
