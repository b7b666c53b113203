/*
 * Sizes and scales a canvas so that it exactly fills its camera's view at a fixed depth. It
 * watches screen size and camera angle together, and lays the canvas out again from them.
 */
#include "module/KIVRA/view/CanvasCustomScaler.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"

ENGINE_COMPONENT(KIVRA::CanvasCustomScaler, "KIVRA.CanvasCustomScaler", targetCamera, depth)

namespace KIVRA {

void CanvasCustomScaler::OnCreate() {
    if (!targetCamera) return;
    // Its size, and the angle of the view.
    auto view = [this] {
        engine::Vector2 screen(engine::Screen::Width(), engine::Screen::Height());
        // Width follows height: 1080 by 2400 pixels with a height of 1200 become 540 by 1200
        // units.
        if (height > 0) screen *= height / screen.y;
        return engine::Vector3(screen, targetCamera ? targetCamera->angle : 0);
    };
    engine::Watch(*this, view, [this](engine::Vector3 seen) {
        engine::UiRect::Of(Object()).SetSize({seen.x, seen.y});
        float distance = targetCamera->near + depth;
        Object().SetLocalPosition({0, 0, distance});
        // The view's height at this distance, shared among the canvas's units.
        float unit = std::tan(glm::radians(seen.z) / 2) * distance * 2 / seen.y;
        Object().SetLocalScale(engine::Vector3(unit));
    });
}

}  // namespace KIVRA
