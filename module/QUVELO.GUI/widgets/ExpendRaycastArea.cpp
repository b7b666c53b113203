/*
 * Gives its object one child box at start that reaches beyond it on all four sides.
 */
#include "module/QUVELO.GUI/widgets/ExpendRaycastArea.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/shapes/EmptyBox.h"

using engine::UiRect;

ENGINE_COMPONENT(ExpendRaycastArea, "ExpendRaycastArea", expend)

void ExpendRaycastArea::OnStart() {
    auto& box = engine::SceneObject::Create("EXPEND_BOX", Object());
    box.SetPlace(0);
    box.Add<EmptyBox>();
    // Negative insets move the edges outward: with 20, a control of 40 by 40 gets a box of 80 by
    // 80.
    UiRect::Of(box).Fill({-expend, -expend, -expend, -expend});
}
