#include "module/QUVELO.GUI/screen/RectTransformExtensions.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"

ENGINE_COMPONENT(RectTransformExtender, "RectTransformExtender", target, margin)
ENGINE_ENUM(QuveloContentSizeFitter::FitMode, Unconstrained, MinSize, PreferredSize)
ENGINE_COMPONENT(QuveloContentSizeFitter, "QuveloContentSizeFitter", horizontalFit, verticalFit,
                 maxWidth, maxHeight)
ENGINE_COMPONENT(AutoSizeFlowLayout, "AutoSizeFlowLayout", padding, align, spacing)

using engine::UiRect;
using engine::Vector2;
using engine::Vector4;

Vector4 RectTransformExtensions::Margins(const UiRect& rect) {
    const engine::RectForm& form = rect.Form();
    Vector2 least = form.position - form.size * form.pivot;
    Vector2 most = least + form.size;
    return {least.x, least.y, -most.x, -most.y};
}

void RectTransformExtensions::SetMargins(UiRect& rect, Vector4 margins) {
    engine::RectForm form = rect.Form();
    Vector2 least(margins.x, margins.y);
    form.size = -Vector2(margins.z, margins.w) - least;
    form.position = least + form.size * form.pivot;
    rect.SetForm(form);
}

void RectTransformExtensions::Set(UiRect& rect, int edge, float value) {
    Vector4 margins = Margins(rect);
    margins[edge] = value;
    SetMargins(rect, margins);
}

void RectTransformExtender::OnCreate() {
    if (!target) return;
    engine::Watch(
        *target, [this] { return target->Size(); },
        [self = engine::Ref(*this)](Vector2) {
            if (self) self->UpdateRectTransform();
        });
    engine::Watch(
        *target, [this] { return target->Object().ToWorld(); },
        [self = engine::Ref(*this)](const engine::Matrix4&) {
            if (self) self->UpdateRectTransform();
        });
}

void RectTransformExtender::UpdateRectTransform() {
    UiRect& own = UiRect::Of(Object());
    own.SetForm(target->Form());
    Vector4 margins = RectTransformExtensions::Margins(*target);
    RectTransformExtensions::SetMargins(own,
                                        margins - Vector4(margin.x, margin.w, margin.z, margin.y));
}

void QuveloContentSizeFitter::OnCreate() {
    engine::Watch(
        *this, [this] { return engine::Canvas::Above(Object()); },
        [this](const engine::Canvas* canvas) {
            if (canvas) canvasScaleFactor = canvas->Scale();
        },
        engine::First::Skip);
}

float QuveloContentSizeFitter::Length(int axis, float preferred) const {
    if (Mode(axis) == FitMode::MinSize) {
        return engine::WishOf(Object(), axis).least / canvasScaleFactor;
    }
    int32_t most = axis == 0 ? maxWidth : maxHeight;
    float length = preferred / canvasScaleFactor;
    return most >= 1 ? std::min(length, float(most)) : length;
}

void AutoSizeFlowLayout::Sign(engine::Signature& signature) const {
    LayoutGroup::Sign(signature);
    signature.AddAll(spacing.x, spacing.y);
}

Vector2 AutoSizeFlowLayout::Arrange(bool places) const {
    std::vector<UiRect*> children = Placed();
    float room = UiRect::Of(Object()).Width() - padding.x - padding.z;
    Vector2 at;
    Vector2 most;
    float row = 0;
    for (size_t i = 0; i < children.size(); ++i) {
        UiRect& child = *children[i];
        Vector2 size = child.Size();
        if (i > 0 && at.x + size.x + spacing.x > room) {
            at = {0, at.y + row + spacing.y};
            row = 0;
        }
        if (places) {
            engine::RectForm form = child.Form();
            form.anchorMin = form.anchorMax = {0, 1};
            form.size = size;
            form.position = {padding.x + at.x + size.x * form.pivot.x,
                             -padding.w - at.y - size.y * (1 - form.pivot.y)};
            child.SetForm(form);
        }
        row = std::max(row, size.y);
        most = glm::max(most, Vector2(at.x + size.x, at.y + row));
        at.x += size.x + spacing.x;
    }
    return most + Vector2(padding.x + padding.z, padding.y + padding.w);
}
