/*
 * Moves a hint sideways each frame so that it stays centred on its target as far as its parent's
 * width allows, while the tip goes on pointing at the target. Nothing moves until
 * SetParentConstraint has named one.
 */
#include "module/app/world/screen/WorldTooltipView.h"

#include <algorithm>

#include "engine/base/Record.h"

ENGINE_COMPONENT(WorldTooltipView, "WorldTooltipView", tweenAlpha, tip)
ENGINE_CALLS(WorldTooltipView, Show, Hide)

void WorldTooltipView::Show() {
    Object().SetActive(true);
    if (tweenAlpha) tweenAlpha->Play();
}

void WorldTooltipView::OnLateFrame() {
    const engine::UiRect* aim = aim_ ? engine::UiRect::Find(*aim_) : nullptr;
    if (!aim || !tip) return;
    const engine::SceneObject& parent = *Object().Parent();
    engine::UiRect& own = engine::UiRect::Of(Object());
    engine::Vector2 place = aim->Box().Center();
    float at = parent.PointToLocal({place, 0}).x - engine::UiRect::Find(parent)->Local().Center().x;
    // How far the hint may leave the parent's centre. In a parent 400 wide, a hint of 100 has 150
    // to each side, so a target at 180 puts the hint at 150 and the tip at 30. A hint wider than
    // its parent gets 0, which also keeps the clamp's bounds in order.
    float free = std::max((engine::UiRect::Find(parent)->Width() - own.Width()) / 2, 0.0F);
    float middle = std::clamp(at, -free, free);
    own.SetPosition({middle, own.Position().y});
    tip->SetPosition({at - middle, tip->Position().y});
}
