/*
 * Turns the size that the content wishes for into a length for the rectangle, each axis by its own
 * mode. The scale is taken when another canvas is found above the object, and each later length is
 * divided by it.
 */
#include "module/QUVELO.GUI/screen/QuveloContentSizeFitter.h"

#include <algorithm>
#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"

ENGINE_ENUM(QuveloContentSizeFitter::FitMode, Unconstrained, MinSize, PreferredSize)
ENGINE_COMPONENT(QuveloContentSizeFitter, "QuveloContentSizeFitter", horizontalFit, verticalFit,
                 maxWidth, maxHeight)

void QuveloContentSizeFitter::OnCreate() {
    engine::Watch(
        *this, [this] { return engine::Canvas::Above(Object()); },
        [this](const engine::Canvas* canvas) {
            if (canvas) canvasScaleFactor = canvas->Scale();
        },
        engine::First::Skip);
}

// A wish of 800 at scale 2 gives 400, or 300 if `maxWidth` is 300. The limit is in divided units,
// and the least size ignores it.
float QuveloContentSizeFitter::Length(int axis, float preferred) const {
    if (Mode(axis) == FitMode::MinSize) {
        return engine::WishOf(Object(), axis).least / canvasScaleFactor;
    }
    int32_t most = axis == 0 ? maxWidth : maxHeight;
    float length = preferred / canvasScaleFactor;
    return most >= 1 ? std::min(length, float(most)) : length;
}
