/*
 * Turns pointer events and passing time into clicks and long presses, and picks the colours that
 * show the button's state. A press starts a clock that `OnFrame` reads; past the threshold it
 * becomes a long press, and the click that follows is swallowed. Switching the button off ends a
 * press without telling anyone.
 */
#include "module/QUVELO.GUI/shapes/RoundedRectangleButton.h"

#include <algorithm>
#include <cmath>
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

using engine::Color;

ENGINE_COMPONENT(RoundedRectangleButton, "RoundedRectangleButton", OnClicked, longPressThreshold,
                 onLongPressed, onLongPressCanceled, disableColor, useIconDisableColor,
                 iconDisableColor, interactable)

Color RoundedRectangleButton::ShownColor() const {
    if (!interactable) return disableColor;
    Color shown = color;
    // An alpha of 1 becomes 0.8, and one of 0.1 stops at 0.
    if (isPressed_) shown.a = std::max(shown.a - 0.2F, 0.0F);
    return shown;
}
Color RoundedRectangleButton::ShownIconColor() const {
    return useIconDisableColor && !interactable ? iconDisableColor : iconColor;
}

void RoundedRectangleButton::OnPress(const engine::PointerEvent&) {
    if (!interactable) return;
    isPressed_ = true;
    isLongPress_ = false;
    pressedAt_ = engine::Time::Now();
}

void RoundedRectangleButton::Release(bool tells) {
    // The exchange makes a second call do nothing. `isLongPress_` stays set, since `OnClick` still
    // needs it.
    if (!std::exchange(isPressed_, false)) return;
    if (isLongPress_ && tells) onLongPressCanceled.Raise();
}

void RoundedRectangleButton::OnFrame() {
    if (!isPressed_) return;
    if (!interactable) return Release(false);
    // A second finger ends the press.
    if (engine::Input::Touches().size() > 1) return Release(true);
    if (isLongPress_ || engine::Time::Now() - pressedAt_ < double(longPressThreshold)) return;
    isLongPress_ = true;
    onLongPressed.Raise();
}

void RoundedRectangleButton::OnClick(const engine::PointerEvent&) {
    if (!interactable || std::exchange(isLongPress_, false)) return;
    OnClicked.Raise();
}
