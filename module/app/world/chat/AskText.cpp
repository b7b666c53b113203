/*
 * Opens the phone's keyboard for one text and follows it by polling. The constructor opens it,
 * Waiting is asked until it returns false, and Take then gives the text, if there is one.
 */
#include "module/app/world/chat/AskText.h"

#include <algorithm>
#include <utility>

#include "engine/base/Time.h"
#include "engine/device/Keyboard.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/world-network/lobby/NativeProxyWorld.h"

using engine::Keyboard;

namespace QuveloWorld {

AskText::AskText(Options options)
    : autoClose_(options.autoClose),
      began_(engine::Time::Real()),
      orientation_(QuveloScreen::preferOrientation()) {
    // isOpen_ stays false, so Waiting ends at once and End leaves the other keyboard alone.
    if (Keyboard::Now() == Keyboard::State::Visible) return;
    isOpen_ = true;
    Keyboard::Open({.text = std::move(options.text),
                    .placeholder = std::move(options.placeholder),
                    .severalLines = options.severalLines,
                    .limit = options.limit});
}

bool AskText::Waiting() {
    if (!isOpen_) return false;
    bool isLate = autoClose_ > 0 && engine::Time::Real() - began_ > autoClose_;
    bool isTurned = QuveloScreen::preferOrientation() != orientation_;
    if (!isLate && !isTurned) {
        if (Keyboard::Now() == Keyboard::State::Visible) return true;
        // Only Done yields a text; any other end, lateness or turning leaves it empty.
        if (Keyboard::Now() == Keyboard::State::Done) text_ = Keyboard::Text();
    }
    End();
    return false;
}

void AskText::End() {
    // Waiting and the destructor both come here; the exchange lets just the first close the
    // keyboard.
    if (!std::exchange(isOpen_, false)) return;
    Keyboard::Close();
    NativeProxyWorld::HideKeyboard();
}

float CoveredByKeyboard(const engine::SceneObject& object) {
    constexpr float line = 90;
    if (Keyboard::Height() <= 0) return 0;
    engine::Rect whole = engine::UiRect::Find(object)->Local();
    float edge = object.PointToLocal({0, Keyboard::Height(), 0}).y + line;
    // With a bottom at -400, height 800 and edge at -10, 390 is covered.
    return std::clamp(edge - whole.y, 0.0F, whole.height);
}

}  // namespace QuveloWorld
