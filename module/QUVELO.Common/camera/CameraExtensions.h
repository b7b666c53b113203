#pragma once

#include "engine/graphics/Camera.h"

namespace Quvelo {

/// Pictures taken by a camera at once; it stays as it was.
class CameraExtensions {
public:
    static engine::Shared<engine::Texture> Capture(engine::Camera& camera, int width, int height,
                                                   engine::Color clearColor = {1, 1, 1, 1});
    /// From a place around the target, looking back at it; degrees.
    static engine::Shared<engine::Texture> CaptureWithBaseTransform(
        engine::Camera& camera, int width, int height, const engine::SceneObject& target,
        engine::Vector3 position, engine::Vector3 rotation);
};

/// Places things around others. Code outside of the module calls it.
class TransformExtensions {
public:
    /// Moves it the share `t` of the way; `selfRotation` is turned on top.
    static void TransformAroundLerp(engine::SceneObject& object, const engine::SceneObject* target,
                                    engine::Vector3 position, engine::Vector3 rotation,
                                    engine::Vector3 selfRotation, float t);
    static void TransformAround(engine::SceneObject& object, const engine::SceneObject* target,
                                engine::Vector3 position, engine::Vector3 rotation,
                                engine::Vector3 selfRotation = {0, 0, 0}) {
        TransformAroundLerp(object, target, position, rotation, selfRotation, 1);
    }
};

}  // namespace Quvelo
