/*
 * Passes the values of running tweens on to the interface object that carries them. Each OnUpdate
 * looks its target up anew, so one that is added or removed during a tween is picked up or skipped
 * from the next value on. The combined tween turns one share into a position and an alpha, while
 * the others write the value as it comes.
 */
#include "module/QUVELO.GUI/motion/QuveloTweens.h"

#include "engine/base/Record.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Mask.h"
#include "engine/ui/ScrollView.h"

ENGINE_COMPONENT(QuveloTweenAlpha, "QuveloTweenAlpha")
ENGINE_COMPONENT(QuveloTweenAnchoredPosition, "QuveloTweenAnchoredPosition")
ENGINE_COMPONENT(QuveloTweenPivot, "QuveloTweenPivot")
ENGINE_COMPONENT(QuveloTweenSizeDelta, "QuveloTweenSizeDelta")
ENGINE_COMPONENT(QuveloTweenScrollPosition, "QuveloTweenScrollPosition")
ENGINE_COMPONENT(QuveloTweenColor, "QuveloTweenColor")
ENGINE_COMPONENT(QuveloTweenAnchoredPositionWithAlpha, "QuveloTweenAnchoredPositionWithAlpha",
                 startPosition, endPosition, startAlpha, endAlpha)

using engine::SceneObject;
using engine::UiRect;

namespace {

// With a Fade on the object, the graphic's own alpha stays untouched, so the two never multiply.
void SetAlpha(SceneObject& object, float alpha) {
    if (auto* fade = object.Get<engine::Fade>()) {
        fade->alpha = alpha;
    } else if (auto* graphic = object.Get<engine::Graphic>()) {
        graphic->color.a = alpha;
    }
}

}  // namespace

void QuveloTweenAlpha::OnUpdate(const float& value) { SetAlpha(Object(), value); }

void QuveloTweenAnchoredPosition::OnUpdate(const engine::Vector2& value) {
    if (UiRect* rect = UiRect::Find(Object())) rect->SetPosition(value);
}

void QuveloTweenPivot::OnUpdate(const engine::Vector2& value) {
    if (UiRect* rect = UiRect::Find(Object())) rect->SetPivot(value);
}

void QuveloTweenSizeDelta::OnUpdate(const engine::Vector2& value) {
    if (UiRect* rect = UiRect::Find(Object())) {
        // Position, anchors and pivot are kept, because the whole form is written back with a new
        // size.
        engine::RectForm form = rect->Form();
        form.size = value;
        rect->SetForm(form);
    }
}

void QuveloTweenScrollPosition::OnUpdate(const engine::Vector2& value) {
    if (auto* view = Object().Get<engine::ScrollView>()) view->SetPosition(value);
}

void QuveloTweenColor::OnUpdate(const engine::Color& value) {
    if (auto* graphic = Object().Get<engine::Graphic>()) graphic->color = value;
}

void QuveloTweenAnchoredPositionWithAlpha::OnUpdate(const float& value) {
    // An easing that overshoots, say 1.09, is held at 1 here; a share of 0.25 between 0 and 200
    // gives 50.
    float share = engine::Clamp01(value);
    if (UiRect* rect = UiRect::Find(Object())) {
        rect->SetPosition(startPosition + (endPosition - startPosition) * share);
    }
    // Stands outside the check above, so an object without a UiRect still fades.
    SetAlpha(Object(), startAlpha + (endAlpha - startAlpha) * share);
}
