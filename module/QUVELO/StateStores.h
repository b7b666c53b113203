#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/animation/MotionPlayer.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/SceneObject.h"

namespace Quvelo {

// Scopes that remember how something is, may put it into a known state, and put everything back in the end. They nest.
// What was destroyed meanwhile is left alone.

/// Where an object stands, relative to its parent.
struct Placement {
    engine::Vector3 position{0, 0, 0};
    engine::Quaternion rotation{};
    engine::Vector3 scale{1, 1, 1};

    static Placement Of(const engine::SceneObject& object);
    void ApplyTo(engine::SceneObject& object) const;
};

class TransformStore {
public:
    explicit TransformStore(engine::SceneObject& object, bool reset = false);
    ~TransformStore();
    TransformStore(const TransformStore&) = delete;

private:
    engine::Ref<engine::SceneObject> object_;
    Placement original_;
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

/// Knows how a figure's bones rest.
class BoneStore {
public:
    using Bones = std::vector<engine::Ref<engine::SceneObject>>;
    /// They rest like the references; without as many of these, as they stand now.
    explicit BoneStore(const Bones& bones, const Bones& references = {});

    /// Bones at rest, until its end.
    class Stored {
    public:
        explicit Stored(const BoneStore& store);
        ~Stored();
        Stored(const Stored&) = delete;

    private:
        std::vector<std::pair<engine::Ref<engine::SceneObject>, Placement>> saved_;
    };
    [[nodiscard]] Stored Store() const { return Stored(*this); }

private:
    std::vector<std::pair<engine::Ref<engine::SceneObject>, Placement>> rest_;
};

/// Puts a figure into the middle of the world, upright, in its own size and with its bones at rest.
class RootBoneStore {
public:
    RootBoneStore(engine::SceneObject& root, const BoneStore& bones);

private:
    TransformStore root_;
    BoneStore::Stored bones_;
};

}  // namespace Quvelo
