/*
 * Sets a canvas's design size and whether width or height decides its scale.
 */
#include "module/QUVELO.GUI/screen/FitDesign.h"

#include <algorithm>

#include "engine/device/Screen.h"
#include "engine/ui/Canvas.h"

void FitDesign(engine::Canvas& canvas, bool isUpright) {
    constexpr float shorter = 750;
    constexpr float longer = 1334;
    canvas.design = isUpright ? engine::Vector2(shorter, longer) : engine::Vector2(longer, shorter);
    // The screen may be about to turn.
    auto [least, most] =
        std::minmax({float(engine::Screen::Width()), float(engine::Screen::Height())});
    // Compares the ratios without dividing: 1536 by 2048 gives 1536000 < 2049024, a tablet, so an
    // upright canvas fits its height.
    bool isTablet = most * shorter < least * longer;
    bool fitsWidth = isUpright != isTablet;
    canvas.match = fitsWidth ? 0.F : 1.F;
}
