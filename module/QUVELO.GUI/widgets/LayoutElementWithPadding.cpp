/*
 * Sets the height of the layout element on the same object to a base height plus the chosen screen
 * margins, and does so again when the watched safe area changes.
 */
#include "module/QUVELO.GUI/widgets/LayoutElementWithPadding.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Layout.h"

ENGINE_COMPONENT(VezeZurozu::Net::LayoutElementWithPadding,
                 "VezeZurozu.Net.LayoutElementWithPadding", top, bottom, minHeight)

namespace VezeZurozu::Net {

void LayoutElementWithPadding::ApplySafeArea() {
    auto* element = Object().Get<engine::LayoutElement>();
    if (!element) return;
    element->ignored = false;
    // With `minHeight` 50 and margins of 44 and 34, both switched on, the height is 128; with
    // `top` alone it is 94.
    element->least.y = element->preferred.y = float(minHeight + TopPadding() + BottomPadding());
}

void LayoutElementWithPadding::OnCreate() {
    // The rectangle handed over serves only as a signal, since the paddings are read afresh.
    engine::Watch(*this, QuveloScreen::SafeArea, [this](const engine::Rect&) { ApplySafeArea(); });
}

}  // namespace VezeZurozu::Net
