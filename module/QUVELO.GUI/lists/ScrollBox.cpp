/*
 * Answers a layout's question for size: the width comes straight from the content, while the
 * height is capped so that the dialog around it still fits the screen.
 */
#include "module/QUVELO.GUI/lists/ScrollBox.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

ENGINE_COMPONENT(ScrollBox, "ScrollBox", content, dialog, keepsFree)

engine::LayoutSize ScrollBox::WidthWish() const {
    return content ? engine::WishOf(content->Object(), 0) : engine::LayoutSize();
}

engine::LayoutSize ScrollBox::HeightWish() const {
    const engine::Canvas* canvas = engine::Canvas::Above(Object());
    if (!content || !dialog || !canvas || isMeasuringOthers_) return {};
    // Asking the dialog leads back here; with the flag set, that inner call gives an empty wish,
    // so the recursion ends and others leaves this box out.
    isMeasuringOthers_ = true;
    float others = engine::WishOf(*dialog, 1).preferred;
    isMeasuringOthers_ = false;
    float margins = QuveloScreen::SafeAreaTopPadding() + QuveloScreen::SafeAreaBottomPadding();
    // A canvas of 800, margins of 60, keepsFree of 80 and others of 200 leave 460: content of 300
    // gets 300, content of 600 at most 460.
    float most = std::max(canvas->Size().y - margins - keepsFree - others, 0.0F);
    float all = engine::WishOf(content->Object(), 1).preferred;
    if (all <= most) return {0, all, 0};
    const auto* text = content->Object().Get<engine::Label>();
    return {0, text ? text->WholeLines(most) : most, 0};
}
