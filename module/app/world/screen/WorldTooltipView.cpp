#include "module/app/world/screen/WorldTooltipView.h"

#include "engine/animation/Constraint.h"
#include "engine/base/Record.h"

ENGINE_COMPONENT(WorldTooltipView, "WorldTooltipView", tweenAlpha)
ENGINE_CALLS(WorldTooltipView, Show, Hide)

void WorldTooltipView::Show() {
    Object().SetActive(true);
    if (tweenAlpha) tweenAlpha->Play();
}

void WorldTooltipView::SetParentConstraint(engine::SceneObject& parent) {
    auto* constraint = Object().Get<engine::Constraint>();
    if (!constraint) return;
    if (constraint->sources.empty()) constraint->sources.emplace_back();
    constraint->sources.front() = {engine::Ref(parent), 1};
    constraint->SetEnabled(true);
}
