/*
 * Keeps a camera's view fitted to the screen, places the camera for a game and takes pictures with
 * it. The fitter works the angle out anew on enabling and on every frame, so an angle written
 * straight to its camera is soon overwritten: `ApplyTo` therefore hands it to the fitter if there
 * is one. `CroppedCapture` draws once into a borrowed target and cuts the middle out of it.
 */
#include "module/app/party/game/CameraSetting.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.Common/base/Debug.h"

ENGINE_ENUM(QuveloParty::CameraAspectFitter::FitMode, HorizontalFit, VerticalFit)
ENGINE_COMPONENT(QuveloParty::CameraAspectFitter, "QuveloParty.CameraAspectFitter", baseWidth,
                 baseHeight, targetFov, fitMode, wideShare)
ENGINE_RECORD(QuveloParty::CameraSetting, localPosistion, localRotation, fov)

namespace QuveloParty {

using engine::Screen;
using VezeZurozu::Net::Debug;

namespace {

// Both sides are made floats first, since whole numbers would give 0 for any upright screen.
float ScreenAspect() { return float(Screen::Width()) / float(Screen::Height()); }

/// Another aspect of the screen for the same view across.
float FitAcross(float angle, float aspect, float newAspect) {
    // Half the width seen at distance 1 is what stays. With 60 degrees on 750 by 1334 it is 0.577
    // * 0.562 = 0.325, and an aspect of 0.5 then needs 2 * atan(0.649), about 66 degrees.
    float half = std::tan(glm::radians(angle) / 2) * aspect;
    return glm::degrees(2 * std::atan(half / newAspect));
}

}  // namespace

void CameraAspectFitter::Fit() {
    auto* camera = Object().Get<engine::Camera>();
    if (!camera || camera->orthographic) return;
    // Held wide, a screen would see a strip of what was made for an upright one. Tablets see more at both sides, as on
    // the canvases above.
    bool isTurned = baseWidth < baseHeight && ScreenAspect() > 1;
    bool isWider = ScreenAspect() > baseWidth / baseHeight;
    // Only a screen narrower than the base gets a larger angle.
    bool isAcross = fitMode == FitMode::HorizontalFit && !isWider;
    camera->angle = isAcross ? FitAcross(targetFov, baseWidth / baseHeight, ScreenAspect())
                             : targetFov * (isTurned ? wideShare : 1);
}

void CameraSetting::ApplyTo(engine::Camera& camera) const {
    camera.Object().SetLocalPosition(localPosistion);
    camera.Object().SetLocalAngles(localRotation);
    if (auto* fitter = camera.Object().Get<CameraAspectFitter>()) {
        fitter->targetFov = fov;
    } else {
        camera.angle = fov;
    }
}

engine::Shared<engine::Texture> CroppedCapture(engine::Camera& camera, int width, int height) {
    bool isPortrait = ScreenAspect() <= 1;
    Debug::LogWarningFormat("isPortrait: {0}", isPortrait);
    // The whole screen, as small as the picture allows.
    int wide = isPortrait ? width : int(std::ceil(float(height) * ScreenAspect()));
    // For a picture of 300 by 300 on a screen of 750 by 1334 the target is 300 by 534, and 117
    // rows are left out above and below.
    int high = isPortrait ? int(std::ceil(float(width) / ScreenAspect())) : height;
    // The picture can't be larger than what is drawn: 300 by 600 on that screen comes back as 300
    // by 534.
    width = std::min(width, wide);
    height = std::min(height, high);
    Debug::LogWarningFormat("rendersize: {0},{1}  textureSize: {2},{3}", wide, high, width, height);
    auto picture = engine::Make<engine::Texture>(width, height);
    auto target = engine::RenderTarget::Borrow(wide, high, {.samples = 4});
    engine::Draw::Lease lease(camera);
    camera.target = target;
    camera.clearing = engine::Clearing::Color;
    camera.background = {1, 1, 1, 1};
    camera.DrawNow();
    target->ReadInto(
        *picture, {float(wide - width) / 2, float(high - height) / 2, float(width), float(height)});
    return picture;
}

}  // namespace QuveloParty
