/*
 * Fills the parent with negative margins above and below, anew whenever the safe area changes. In
 * a parent 1531.25 high, paddings of 50 and 43.75 make it 1625 high.
 */
#include "module/QUVELO.GUI/screen/ScreenHeightFitter.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

using engine::Rect;

ENGINE_COMPONENT(ScreenHeightFitter, "ScreenHeightFitter")

void ScreenHeightFitter::OnCreate() {
    engine::Watch(*this, QuveloScreen::SafeArea, [this](const Rect&) {
        engine::UiRect::Of(Object()).Fill(
            {0, -QuveloScreen::SafeAreaBottomPadding(), 0, -QuveloScreen::SafeAreaTopPadding()});
    });
}
