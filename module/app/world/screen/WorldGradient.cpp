/*
 * Moves a gradient into the screen's margin by offsetting its mesh. Shift works out the offset
 * from the safe area, HasChanged brings the stored one up to date, and OnFill adds that to the
 * vertices the base class has made.
 */
#include "module/app/world/screen/WorldGradient.h"

#include "engine/base/Record.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

ENGINE_COMPONENT(WorldGradient, "WorldGradient", ignoreSafeAreaPadding, safeAreaPaddingDirection)

engine::Vector2 WorldGradient::Shift() const {
    if (!ignoreSafeAreaPadding) return {};
    bool isVertical = direction == Edge::Top || direction == Edge::Bottom;
    switch (safeAreaPaddingDirection) {
        case Edge::Left: return {-QuveloScreen::SafeAreaLeftPadding(), 0};
        case Edge::Right: return {QuveloScreen::SafeAreaRightPadding(), 0};
        case Edge::Top: return {0, isVertical ? QuveloScreen::SafeAreaTopPadding() : 0};
        case Edge::Bottom: return {0, isVertical ? -QuveloScreen::SafeAreaBottomPadding() : 0};
    }
    return {};
}

bool WorldGradient::HasChanged(float scale) {
    bool hasMoved = std::exchange(shift_, Shift()) != shift_;
    // The offset is stored before the base class is asked, since `||` skips its right side once
    // the base has reported a change.
    return Gradient::HasChanged(scale) || hasMoved;
}

void WorldGradient::OnFill(engine::UiMesh& mesh) {
    Gradient::OnFill(mesh);
    // The band in the margin, which comes after it, stays.
    auto& vertices = mesh.parts.front().vertices;
    for (size_t i = 0; i < 4; ++i) vertices[i].position += engine::Vector3(shift_, 0);
}
