/*
 * Shifts a page along one axis by a share of the canvas, which is read anew at each step. Left and
 * Top end at rest, while Right and Bottom begin there and end a whole canvas away.
 */
#include "module/QUVELO.GUI/screen/QuveloPageAnimation.h"

#include "engine/base/Record.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

using engine::UiRect;
using engine::Vector2;

ENGINE_ENUM(QuveloPageAnimation::Direction, Left, Right, Top, Bottom, None)
ENGINE_COMPONENT(QuveloPageAnimation, "QuveloPageAnimation", direction)

void QuveloPageAnimation::OnUpdate(float value) {
    UiRect* rect = UiRect::Find(Object());
    if (!rect) return;
    Vector2 canvas = QuveloScreen::CanvasSize();
    switch (direction) {
        // On a canvas 750 wide, a value of 0.2 gives 600 here and 150 for Right. The value isn't
        // clamped, so one beyond 1 overshoots.
        case Direction::Left: return rect->SetPosition({(1 - value) * canvas.x, 0});
        case Direction::Right: return rect->SetPosition({canvas.x * value, 0});
        case Direction::Top: return rect->SetPosition({0, -(1 - value) * canvas.y});
        case Direction::Bottom: return rect->SetPosition({0, -canvas.y * value});
        case Direction::None: return;
    }
}
