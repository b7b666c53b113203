/*
 * Writes whole seconds on a label and, from 5 down to 0, gives it the warning color and restarts
 * the animation with each new number.
 */
#include "module/app/world/activity/TimerView.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::TimerView, "QuveloWorld.TimerView", normalColor, warningColor,
                 clockImage, timeText, timeAni)

namespace QuveloWorld {

void TimerView::SetTimeText(int value) {
    if (shown_ == value) return;
    shown_ = value;
    constexpr int lastSeconds = 5;
    bool warns = value >= 0 && value <= lastSeconds;
    timeText->text = std::to_string(value);
    timeText->color = warns ? warningColor : normalColor;
    if (clockImage) clockImage->color = timeText->color;
    if (!warns || !timeAni) return;
    timeAni->Clear(true);
    timeAni->Play(false);
}

void TimerView::SetShown(bool isShown) {
    // Forgetting the number lets the next SetTimeText write it even when it is the same.
    shown_.reset();
    Object().SetActive(isShown);
}

}  // namespace QuveloWorld
