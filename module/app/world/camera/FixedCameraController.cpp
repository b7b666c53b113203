/*
 * Turns what a map asks for into the values of a CameraView, which the world's camera reads like
 * those of other views. Enable stores which parts are held and fills the values at once; Hold then
 * renews them on each late frame, as the character may have turned. Values left empty are the
 * user's.
 */
#include "module/app/world/camera/FixedCameraController.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/room/WorldPlayerRegistry.h"

ENGINE_ENUM(QuveloWorld::ROTATE_MODE, CURRENT, TARGET, VALUE)
ENGINE_COMPONENT(QuveloWorld::FixedCameraController, "QuveloWorld.FixedCameraController",
                 fixZoomValue, xAngle, xAngleValue, xAngleValueApplyDeltaTime, yAngle, yAngleValue,
                 yAngleValueApplyDeltaTime, smoothValue)

namespace QuveloWorld {

namespace {

/// The only one, also while it holds nothing.
engine::Global<engine::Ref<FixedCameraController>> only;

/// None: the user's own.
std::optional<float> AngleOf(ROTATE_MODE mode, std::optional<float> character, float value,
                             bool isForASecond) {
    // Needs no character, unlike TARGET, which leaves the angle to the user as long as there is
    // none.
    if (mode == ROTATE_MODE::VALUE) return value;
    if (mode == ROTATE_MODE::CURRENT || !character) return {};
    // Added to the character's present angle and not summed up here: 60 a second in a frame of
    // 1/60 s leads it by 1 degree.
    return *character + value * (isForASecond ? engine::Time::Delta() : 1);
}

}  // namespace

FixedCameraController* FixedCameraController::instance() { return only->Get(); }

void FixedCameraController::OnCreate() {
    *only = *this;
    SetEnabled(false);
}

void FixedCameraController::Enable(bool fixZoom, bool fixRotation) {
    fixZoom_ = fixZoom;
    fixRotation_ = fixRotation;
    // Before switching on or off, so that the values already fit the new flags; with both off they
    // are empty.
    Hold();
    SetEnabled(fixZoom || fixRotation);
}

void FixedCameraController::Hold() {
    // Vehicles lead the camera themselves.
    bool isFree = WorldFlags::Is(isVehicle);
    distance = fixZoom_ && !isFree ? std::optional(fixZoomValue) : std::nullopt;
    rotateX.reset();
    rotateY.reset();
    smooth.reset();
    if (!fixRotation_ || isFree) return;
    PlayerInfo* user = WorldPlayerRegistry::Local();
    std::optional<engine::Vector3> angles;
    if (user && user->object) angles = user->object->Angles();
    auto of = [&angles](int axis) {
        return angles ? std::optional((*angles)[axis]) : std::nullopt;
    };
    // The axes cross: rotateX turns about the vertical axis, which is the character's y, and
    // rotateY tilts, which is its x.
    rotateX = AngleOf(xAngle, of(1), xAngleValue, xAngleValueApplyDeltaTime);
    rotateY = AngleOf(yAngle, of(0), yAngleValue, yAngleValueApplyDeltaTime);
    smooth = smoothValue;
}

}  // namespace QuveloWorld
