/*
 * Compares the user's own mode; without a camera it says no.
 */
#include "module/app/world/camera/SelfView.h"

#include "module/app/world/camera/ThirdPersonCamera.h"

bool QuveloWorld::IsSelfView() {
    auto* camera = ThirdPersonCamera::instance();
    return camera && camera->cameraMode() == VIEW_MODE::SELF;
}
