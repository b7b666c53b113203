#include "module/KIVRA/view/CanvasCustomScaler.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(KIVRA::CanvasCustomScaler, "KIVRA.CanvasCustomScaler", targetCamera, height)

namespace KIVRA {

void CanvasCustomScaler::OnStart() {
    if (!targetCamera) return;
    auto unit = [this] {
        float units = height > 0 ? height : float(engine::Screen::Height());
        float angle = targetCamera ? targetCamera->angle : 0;
        return std::tan(glm::radians(angle) / 2) * Object().LocalPosition().z * 2 / units;
    };
    engine::Watch(*this, unit,
                  [this](float size) { Object().SetLocalScale(engine::Vector3(size)); });
}

}  // namespace KIVRA
