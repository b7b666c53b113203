/*
 * Shrinks its object in proportion to the width of the camera's render target, each time it is
 * enabled. A missing target or one of at least minTargetSize leaves the scale as it is.
 */
#include "module/QUVELO.GUI/screen/CustemRectScaler.h"

#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

ENGINE_COMPONENT(CustemRectScaler, "CustemRectScaler", minTargetSize, targetCamera)

void CustemRectScaler::OnEnable() {
    if (!targetCamera || !targetCamera->target) return;
    int width = targetCamera->target->Width();
    if (width >= minTargetSize) return;
    // The cast keeps the fraction.
    float scale = float(width) / QuveloScreen::BaseCanvasWidth;
    Object().SetLocalScale({scale, scale, 1});
}
