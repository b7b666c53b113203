/*
 * Lays children out on a circle and turns them by dragging. `RadialDrag` changes just the layout's
 * `startAngle`; the layout places its children from it.
 */
#include "module/app/world/screen/RadialDrag.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/ui/Canvas.h"

ENGINE_COMPONENT(RadialLayout, "RadialLayout", padding, align, startAngle, radius, step)
ENGINE_COMPONENT(RadialDrag, "RadialDrag", layout, startAngle, endAngle, scrollSensitivity)

void RadialLayout::Sign(engine::Signature& signature) const {
    LayoutGroup::Sign(signature);
    // The places depend on these three, so a change of one, as by a drag, has to show in the
    // signature.
    signature.AddAll(startAngle, radius, step);
}

void RadialLayout::PlaceHeights() {
    float angle = startAngle;
    for (engine::UiRect* child : Placed()) {
        float turn = glm::radians(angle);
        child->SetPosition({radius * std::cos(turn), radius * std::sin(turn)});
        angle += step;
    }
}

void RadialDrag::OnCreate() {
    if (layout) layout->startAngle = startAngle;
}

void RadialDrag::OnDrag(const engine::PointerEvent& event) {
    if (!layout) return;
    engine::Vector2 moved = engine::Canvas::Units(Object(), event.moved) * scrollSensitivity;
    float turned = std::abs(moved.x) > std::abs(moved.y) ? moved.x : moved.y;
    // A drag of 30 units at a sensitivity of 0.5 takes 15 degrees off, but not below `startAngle`.
    // The limits must be in rising order for `clamp`.
    layout->startAngle = std::clamp(layout->startAngle - turned, startAngle, endAngle);
}
