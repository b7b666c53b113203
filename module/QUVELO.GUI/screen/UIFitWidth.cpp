/*
 * Sizes or places an object by a share of a text's preferred width, looked up by the text's
 * length. Both components do so in OnEnable alone, so a later change of the text has no effect
 * until the next one.
 */
#include "module/QUVELO.GUI/screen/UIFitWidth.h"

#include <algorithm>
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Component.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiRect.h"

ENGINE_COMPONENT(UIFitWidth, "UIFitWidth", parentText)
ENGINE_COMPONENT(UIAlignRight, "UIAlignRight", parentText)

namespace {

/// A share of the text's width, by its length in 16-bit units.
float ShareOf(const engine::Label& text, const float (&shares)[9]) {
    // Eight units or more take the last share. A text of 3 units that wants 100 gives a width of
    // 52 or an x of 33.
    return text.WidthWish().preferred * shares[std::min<size_t>(engine::Text::Units(text.text), 8)];
}

}  // namespace

void UIFitWidth::OnEnable() {
    constexpr float shares[] = {0, 0.36F, 0.44F, 0.52F, 0.6F, 0.68F, 0.76F, 0.84F, 0.92F};
    if (parentText) engine::UiRect::Of(Object()).SetWidth(ShareOf(*parentText, shares));
}

void UIAlignRight::OnEnable() {
    constexpr float shares[] = {0, 0.27F, 0.3F, 0.33F, 0.36F, 0.39F, 0.41F, 0.44F, 0.47F};
    if (!parentText) return;
    engine::UiRect& rect = engine::UiRect::Of(Object());
    rect.SetPosition({ShareOf(*parentText, shares), rect.Position().y});
}
