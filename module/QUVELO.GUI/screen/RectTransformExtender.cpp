/*
 * Copies another rectangle's form and widens it by a margin, again whenever the target's size or
 * its place in the world changes. The watches belong to the target, so each call first checks that
 * this object still exists.
 */
#include "module/QUVELO.GUI/screen/RectTransformExtender.h"

#include "engine/base/Record.h"
#include "engine/base/Ref.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/screen/RectTransformExtensions.h"

using engine::UiRect;
using engine::Vector2;
using engine::Vector4;

ENGINE_COMPONENT(RectTransformExtender, "RectTransformExtender", target, margin)

void RectTransformExtender::OnCreate() {
    // A target given after creation isn't followed.
    if (!target) return;
    // The target may outlive this one.
    engine::Watch(
        *target, [followed = target] { return followed->Size(); },
        [self = engine::Ref(*this)](Vector2) {
            if (self) self->UpdateRectTransform();
        });
    // A target that only moves keeps its size, so the first watch wouldn't notice.
    engine::Watch(
        *target, [followed = target] { return followed->Object().ToWorld(); },
        [self = engine::Ref(*this)](const engine::Matrix4&) {
            if (self) self->UpdateRectTransform();
        });
}

void RectTransformExtender::UpdateRectTransform() {
    UiRect& own = UiRect::Of(Object());
    own.SetForm(target->Form());
    // Margins count inwards, so subtracting widens. Theirs run left, bottom, right, top, hence the
    // swap of `w` and `y`. A margin of {1, 2, 3, 4} makes 300 by 200 into 304 by 206.
    Vector4 margins = RectTransformExtensions::Margins(*target);
    RectTransformExtensions::SetMargins(own,
                                        margins - Vector4(margin.x, margin.w, margin.z, margin.y));
}
