/*
 * Gives an avatar a point before its shoulder to hold and look at, then on each frame eases the
 * height of that point toward the angle MoveListener reports. OnDisable destroys both the
 * controller and the point, so enabling again starts afresh.
 */
#include "module/app/world/movement/OthersCamera.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/app/world/avatar/IKController.h"
#include "module/app/world/movement/MoveListener.h"

ENGINE_COMPONENT(QuveloWorld::OthersCamera, "QuveloWorld.OthersCamera")

namespace QuveloWorld {

void OthersCamera::OnEnable() {
    // Before the right shoulder, where the own camera stands, too.
    constexpr engine::Vector3 place{0.46F, 1, 0.39F};
    eye_ = engine::SceneObject::Create("SelfieCamera", Object());
    eye_->SetLocalPosition(place);
    look_ = Object().Add<IKController>([this](IKController& look) {
        look.lookAtTarget = look.cameraGripOn = eye_;
        look.wight_body = 0;
        look.wight_head = 1;
    });
}

void OthersCamera::OnFrame() {
    auto* player = Object().Get<MoveListener>();
    if (!player || !eye_) return;
    constexpr float rate = 10;
    engine::Vector3 place = eye_->LocalPosition();
    // The step is clamped to the whole gap: a frame of 0.02 s covers a fifth of it, one of 0.1 s
    // or longer lands on the target without overshooting.
    place.y = glm::mix(place.y, player->selfieCameraAngle(),
                       engine::Clamp01(rate * float(engine::Time::Delta())));
    eye_->SetLocalPosition(place);
}

void OthersCamera::OnDisable() {
    if (look_) DestroyNow(*look_);
    if (eye_) DestroyNow(*eye_);
}

}  // namespace QuveloWorld
