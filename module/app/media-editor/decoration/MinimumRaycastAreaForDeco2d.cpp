/*
 * Hangs an extra square box below the object and keeps its side at a tenth of the canvas' height
 * on screen, however the object is scaled.
 */
#include "module/app/media-editor/decoration/MinimumRaycastAreaForDeco2d.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.GUI/shapes/EmptyBox.h"

ENGINE_COMPONENT(MinimumRaycastAreaForDeco2d, "MinimumRaycastAreaForDeco2d")

void MinimumRaycastAreaForDeco2d::OnStart() {
    auto& box = engine::SceneObject::Create("EXPEND_BOX", Object());
    box.SetPlace(0);
    box.SetLayer(Object().Layer());
    engine::UiRect& rect = box.Add<EmptyBox>().Rect();
    engine::Watch(
        box,
        [this] {
            // The box inherits the object's scale, so it is divided out: height 1000 and scale 0.5
            // give 200.
            engine::Canvas* canvas = engine::Canvas::Above(Object());
            float scale = std::abs(Object().LocalScale().y);
            return canvas && scale > 0 ? canvas->Size().y / 10 / scale : 0;
        },
        [&rect](float size) { rect.SetSize({size, size}); });
}
