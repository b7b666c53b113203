/*
 * Sets an object's width to the longer screen side plus the safe area's x on both sides: a screen
 * of 800 by 400 with an x of 40 gives 880.
 */
#include "module/QUVELO.GUI/screen/ScreenWidthFitter.h"

#include <algorithm>
#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

using engine::Rect;
using engine::Vector2;

ENGINE_COMPONENT(ScreenWidthFitter, "ScreenWidthFitter")

void ScreenWidthFitter::OnCreate() {
    engine::Watch(*this, QuveloScreen::SafeArea, [this](const Rect& safe) {
        Vector2 size = QuveloScreen::Size();
        engine::UiRect::Of(Object()).SetWidth(std::max(size.x, size.y) + 2 * safe.x);
    });
}
