/*
 * Sets a bar's place from the animation's value: wholly hidden at 0, at rest at 1.
 */
#include "module/QUVELO.GUI/screen/QuveloNavigationBarAnimation.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.GUI/screen/NavigationBar.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

ENGINE_COMPONENT(QuveloNavigationBarAnimation, "QuveloNavigationBarAnimation", reverse)

void QuveloNavigationBarAnimation::OnUpdate(float value) {
    auto* bar = Object().Get<NavigationBar>();
    if (!bar) return;
    float height = bar->Rect().Height();
    // A bottom bar comes from below and a top bar from above; `reverse` swaps them. With a height
    // of 100 and a padding of 50 the way is 150, so half of it leaves 75.
    bool below = bar->top == reverse;
    float hidden = below ? -(height + QuveloScreen::SafeAreaBottomPadding())
                         : height + QuveloScreen::SafeAreaTopPadding();
    bar->Rect().SetPosition({0, hidden * (1 - engine::Clamp01(value))});
}
