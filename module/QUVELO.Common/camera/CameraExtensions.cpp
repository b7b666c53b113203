/*
 * Draws pictures with an existing camera and places objects around others.
 * CaptureWithBaseTransform joins the two: it moves the camera's object, has Capture draw at once
 * and moves the object back. Capture looks after the camera's settings, its caller after the place
 * and rotation.
 */
#include "module/QUVELO.Common/camera/CameraExtensions.h"

#include <algorithm>

#include "engine/graphics/Draw.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/SceneObject.h"

namespace Quvelo {

using engine::Camera;
using engine::Quaternion;
using engine::SceneObject;
using engine::Shared;
using engine::Vector3;

Shared<engine::Texture> CameraExtensions::Capture(Camera& camera, int width, int height,
                                                  engine::Color clearColor) {
    // Taken before the settings below are changed, as nothing else here puts the camera's target,
    // clearing and background back.
    engine::Draw::Lease lease(camera);
    engine::TargetOptions options{.samples = 4};
    auto target = engine::RenderTarget::Borrow(width, height, options);
    camera.target = target;
    camera.clearing = engine::Clearing::Color;
    camera.background = clearColor;
    camera.DrawNow();
    return engine::Make<engine::Texture>(target->Read());
}

Shared<engine::Texture> CameraExtensions::CaptureWithBaseTransform(Camera& camera, int width,
                                                                   int height,
                                                                   const SceneObject& target,
                                                                   Vector3 position,
                                                                   Vector3 rotation) {
    SceneObject& object = camera.Object();
    Vector3 place = object.Position();
    Quaternion turn = object.Rotation();
    // The half turn makes the camera look back: at {0, 0, 3} without rotation it stands on the
    // target's +z side and faces -z.
    TransformExtensions::TransformAround(object, &target, position, rotation, {0, 180, 0});
    Shared<engine::Texture> picture = Capture(camera, width, height);
    object.SetPosition(place);
    object.SetRotation(turn);
    return picture;
}

void TransformExtensions::TransformAroundLerp(SceneObject& object, const SceneObject* target,
                                              Vector3 position, Vector3 rotation,
                                              Vector3 selfRotation, float t) {
    if (!target) return;
    t = std::clamp(t, 0.0F, 1.0F);
    // The offset is turned before it goes into the target's space, so the object circles the
    // target: {0, 0, 2} with 180 degrees about y lands at -2 on the target's z axis.
    Vector3 goal = target->PointToWorld(engine::FromAngles(rotation) * position);
    Quaternion turn = target->Rotation() * engine::FromAngles(rotation + selfRotation);
    Quaternion from = object.Rotation();
    // The shorter way round.
    if (glm::dot(from, turn) < 0) turn = -turn;
    object.SetPosition(object.Position() + (goal - object.Position()) * t);
    // A blend of two unit quaternions is shorter than 1, about 0.92 halfway through a quarter
    // turn, and must be brought back to length 1 to be a rotation.
    object.SetRotation(glm::normalize(from * (1 - t) + turn * t));
}

}  // namespace Quvelo
