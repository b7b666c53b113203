/*
 * Holds back the closing of the screen until a second has passed since the last press, whose time
 * OnPress notes before handing the tap on.
 */
#include "module/app/world/activity/TapScreen.h"

#include "engine/base/Time.h"
#include "engine/scene/Waits.h"

namespace QuveloWorld {

void TapScreen::CloseAfterTaps() {
    constexpr double pause = 1;
    double missing = lastTap_ + pause - engine::Time::Now();
    if (missing <= 0) return Close();
    // A tap 0.3 seconds ago means another look in 0.7, and taps until then put it off further.
    engine::After(*this, missing, [this] { CloseAfterTaps(); });
}

void TapScreen::OnPress(const engine::PointerEvent& event) {
    lastTap_ = engine::Time::Now();
    OnTap(event);
}

}  // namespace QuveloWorld
