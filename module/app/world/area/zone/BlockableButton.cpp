/*
 * Pales a HUD button while UIBlockArea reports it blocked, and refuses its presses with a toast.
 */
#include "module/app/world/area/zone/BlockableButton.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/ui/Mask.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::BlockableButton, "QuveloWorld.BlockableButton", button)

namespace QuveloWorld {

void BlockableButton::OnCreate() {
    UIBlockArea::Changed().Add(*this, [this] { Show(); });
    Show();
}

void BlockableButton::Show() {
    constexpr float pale = 0.3F;
    // Tests whether there is a message, not its text: an empty one still means blocked.
    Object().GetOrAdd<engine::Fade>().alpha = UIBlockArea::Message(button) ? pale : 1;
}

bool BlockableButton::LetsPress() {
    auto message = UIBlockArea::Message(button);
    if (!message) return true;
    constexpr double pause = 5;
    double now = engine::Time::Real();
    // Told at 100, a press at 104 is refused silently and one at 106 tells again. Silent presses
    // leave toldAt_ alone, so they don't prolong the pause.
    if (!message->empty() && (!toldAt_ || now - *toldAt_ > pause)) {
        toldAt_ = now;
        WorldToast::Show(TOAST_PRESET::NORMAL, *message);
    }
    return false;
}

}  // namespace QuveloWorld
