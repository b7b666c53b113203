#pragma once

#include "engine/graphics/Camera.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace Quvelo {

/// One avatar that is looked after.
struct QuveloLOD {
    engine::Ref<QuveloContext> context;
    engine::Ref<engine::SceneObject> headTransform;
    /// Where the face looks, for the head.
    engine::Vector3 faceAxis{0, 0, 1};
};

/// Decides what an avatar may leave out.
class IQuveloLODPolicy {
public:
    virtual ~IQuveloLODPolicy() = default;
    /// Before the avatars of a frame.
    virtual void Begin(const engine::Camera& camera) = 0;
    virtual QuveloLODFlags GetLODFlag(const engine::Camera& camera, const QuveloLOD& lod) = 0;
};

/// Everything for those who are near and face the camera, nothing for the others.
class QuveloDistanceBasedLODPolicy : public IQuveloLODPolicy {
public:
    /// Degrees between the way the camera looks and the way the face does.
    float cullingAngle = 90;
    float cullingDistance = 5;

    void Begin(const engine::Camera& camera) override;
    QuveloLODFlags GetLODFlag(const engine::Camera& camera, const QuveloLOD& lod) override;

private:
    engine::Vector3 cameraVector_{0, 0, 1};
};

/// Decides once a frame in how much detail each avatar is shown. There is one at a time.
class QuveloContextLODManager : public engine::Component {
public:
    static constexpr int Order = 150;

    /// Nothing changes without one.
    engine::Ref<engine::Camera> mainCamera;

    /// Null when there is none.
    static QuveloContextLODManager* Instance();
    /// An avatar whose body is there. Ignored once a manager has ended.
    static void Add(QuveloContext& context);
    /// It is shown in full from then on.
    static void Remove(QuveloContext& context);

    IQuveloLODPolicy& LODPolicy();

    void OnCreate() override;
    void OnLateFrame() override;
    void OnDestroy() override;
};

}  // namespace Quvelo
