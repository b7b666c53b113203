#pragma once

#include <array>
#include <map>
#include <string>

#include "engine/animation/Humanoid.h"
#include "engine/base/Event.h"
#include "engine/graphics/SkinnedModel.h"

/// What a phone with face anchors of its own tells of a face. None does so here.
struct ARKitFaceAnchor {
    /// By names like "eyeBlink_L", 0 to 1.
    std::map<std::string, float> blendShapes;
    engine::Matrix4 transform{1};

    static engine::Event<const ARKitFaceAnchor&>& Added();
    static engine::Event<const ARKitFaceAnchor&>& Updated();
    static engine::Event<>& Removed();
};

/// Lets an avatar do what the face before the phone does.
class ARKitFaceTracker : public engine::Component {
public:
    static bool IsSupported() { return false; }

    engine::Ref<engine::SkinnedModel> Target;
    /// Of the avatar's shapes: "quvelo.".
    std::string blendShapePrefix;
    /// Its head turns too, and its back bends with it.
    bool UseHeadTransform = false;

    bool hasFace() const { return hasFace_; }
    bool IsRunning() const { return isRunning_; }
    void Run();
    void Pause() { isRunning_ = false; }

    /// Shows the face as it was last told.
    void UpdateBlendShapes();
    /// The head follows that rotation as far as a neck does.
    void UpdateHeadTransform(const engine::Quaternion& rotation, bool useRootTransform);

    /// A smaller turn the same way; at 0 all of it, at 1 none.
    static engine::Quaternion ClampRotation(const engine::Quaternion& rotation, float clampWeight,
                                            int clampSmoothing);

    void OnStart() override;
    void OnDestroy() override { Pause(); }

private:
    void See(const ARKitFaceAnchor& anchor);
    void SpineBend(float bendWeight, float bodyClampWeight, const engine::Quaternion& target);

    bool hasFace_ = false;
    bool isRunning_ = false;
    std::map<std::string, float> currentBlendShapes_;
    engine::Quaternion lookAtTargetRotation_{1, 0, 0, 0};

    /// The avatar's figure; null when it isn't a human one.
    engine::Ref<engine::SceneObject> root_;
    engine::Ref<engine::SceneObject> head_;
    engine::Quaternion headRotationRelativeToRoot_{1, 0, 0, 0};
    std::array<engine::Ref<engine::SceneObject>, 3> bendBones_;
};
