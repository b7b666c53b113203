/*
 * Watches the preview's position and scaled height, and on a change moves the bar to the preview's
 * lower edge.
 */
#include "module/app/media-editor/decoration/UITrashAlign.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

ENGINE_COMPONENT(UITrashAlign, "UITrashAlign", preview)

void UITrashAlign::OnStart() {
    if (!preview) return;
    // Taken once, before Align changes the height; otherwise each change would add to the last.
    float baseHeight = engine::UiRect::Of(Object()).Height();
    engine::Watch(
        *this,
        [this] {
            if (!preview) return engine::Vector3(0);
            float scale = preview->Object().LocalScale().y;
            return engine::Vector3(preview->Position(), preview->Height() * scale);
        },
        [this, baseHeight](const auto&) { Align(baseHeight); });
}

void UITrashAlign::Align(float baseHeight) const {
    if (!preview) return;
    auto* around = engine::UiRect::Find(*preview->Object().Parent());
    float scale = preview->Object().LocalScale().y;
    // Measured from the parent's lower edge: 2000 high, with a preview of 1200 centred 100 up,
    // gives 500.
    float lower =
        (around ? around->Height() / 2 : 0) + preview->Position().y - preview->Height() / 2 * scale;
    engine::UiRect& bar = engine::UiRect::Of(Object());
    bar.SetPosition({bar.Position().x, lower});
    // With the edge at 20 and a safe area of 60, the bar grows by 40.
    bar.SetHeight(baseHeight + std::max(QuveloScreen::SafeArea().y - lower, 0.0F));
}
