/*
 * Puts localized texts into labels on creation and fits rectangles to their texts. QuveloText
 * measures again each late frame, while the two Fit components measure once, at their start, and
 * do not follow later changes.
 */
#include "module/QUVELO.GUI/QuveloText.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.Common/Localization.h"

ENGINE_COMPONENT(QuveloText, "QuveloText", useLocalization, localizationKey, horizontalFit,
                 verticalFit, padding)
ENGINE_COMPONENT(LocalizationTextHelper, "LocalizationTextHelper", key)
ENGINE_COMPONENT(FitRectByTextSize, "FitRectByTextSize", padding, rect, label)
ENGINE_COMPONENT(FitWidthByTextSize, "FitWidthByTextSize", margin, rect, label)

using engine::Vector2;

void QuveloText::OnCreate() {
    if (useLocalization && !localizationKey.empty()) text = Localization::Get(localizationKey);
}

void QuveloText::OnLateFrame() {
    if (!horizontalFit && !verticalFit) return;
    Vector2 size = Rect().Size();
    if (horizontalFit) size.x = PreferredSize().x + 2 * padding.x;
    // Width comes first, as the height is measured for the width inside the padding: 120 with a
    // padding of 10 leaves 100.
    if (verticalFit) size.y = PreferredSize(size.x - 2 * padding.x).y + 2 * padding.y;
    if (size != Rect().Size()) Rect().SetSize(size);
}

void LocalizationTextHelper::OnCreate() {
    auto* label = Object().Get<engine::Label>();
    if (label && !engine::Text::Trim(key).empty()) label->text = Localization::Get(key);
}

void FitRectByTextSize::OnStart() {
    engine::RectForm form = rect->Form();
    // Padding is added once here, so it is the total of both sides, unlike in QuveloText.
    form.size = label->PreferredSize() + padding;
    rect->SetForm(form);
}

void FitWidthByTextSize::OnStart() {
    engine::RectForm form = rect->Form();
    form.size.x = label->PreferredSize().x + margin;
    rect->SetForm(form);
}
