/*
 * Shortens the camera's view by device grade while the sky is enabled, fits the dome into it,
 * keeps it around the camera and restores the range afterwards.
 */
#include "module/app/world/activity/rescue/CourseSky.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/app/world/camera/ThirdPersonCamera.h"

ENGINE_COMPONENT(QuveloWorld::CourseSky, "QuveloWorld.CourseSky")

namespace QuveloWorld {

namespace {
/// Of the dome's mesh.
constexpr float radius = 400;
}  // namespace

float CourseSky::CAMERA_FAR() {
    switch (QuveloSystemInfo::Grade()) {
        case QuveloSystemGrade::S: return 300;
        case QuveloSystemGrade::A: return 200;
        default: return 100;
    }
}

void CourseSky::OnEnable() {
    auto* world = ThirdPersonCamera::instance();
    if (!world) return;
    camera_ = &world->Camera();
    cachedCameraFarVal_ = std::exchange(camera_->far, CAMERA_FAR());
    // A little within what is seen.
    Object().SetLocalScale(engine::Vector3(0.97F * camera_->far / radius));
}

void CourseSky::OnFrame() {
    if (camera_) Object().SetPosition(camera_->Object().Position());
}

void CourseSky::OnDisable() {
    if (camera_) camera_->far = cachedCameraFarVal_;
}

}  // namespace QuveloWorld
