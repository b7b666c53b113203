/*
 * Draws a rectangle whose corners take one of two colours by `direction`, and a strip in one
 * colour beyond its top or bottom edge to fill the safe area. HasChanged compares direction,
 * second colour and margin with those last seen, so a new safe area counts as a change just as a
 * new colour does.
 */
#include "module/QUVELO.GUI/shapes/Gradient.h"

#include "engine/base/Record.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

ENGINE_ENUM(Gradient::Edge, Left, Right, Top, Bottom)
ENGINE_COMPONENT(Gradient, "Gradient", color, touchable, direction, withSafeArea, safeAreaIsTop,
                 color2)

float Gradient::Margin() const {
    if (!withSafeArea) return 0;
    return safeAreaIsTop ? QuveloScreen::SafeAreaTopPadding()
                         : QuveloScreen::SafeAreaBottomPadding();
}

bool Gradient::HasChanged(float) {
    Look now{direction, color2, Margin()};
    if (now == look_) return false;
    look_ = now;
    return true;
}

void Gradient::OnFill(engine::UiMesh& mesh) {
    engine::Rect box = Rect().Local();
    engine::Color32 one(color);
    engine::Color32 two(color2);
    mesh.AddQuad(nullptr, box, one);
    // Corners: bottom left, top left, top right, bottom right.
    constexpr bool takesTwo[4][4] = {{true, true, false, false},
                                     {false, false, true, true},
                                     {false, true, true, false},
                                     {true, false, false, true}};
    auto& vertices = mesh.parts.back().vertices;
    for (size_t i = 0; i < 4; ++i) {
        if (takesTwo[size_t(direction)][i]) vertices[i].color = two;
    }
    float margin = Margin();
    if (margin <= 0) return;
    bool isTopEdge = direction == Edge::Top;
    float y = safeAreaIsTop ? box.y + box.height : box.y - margin;
    // The strip goes on in the colour of the edge it touches: at the top, direction Top makes both
    // sides true and gives `two`, while Bottom gives `one`.
    mesh.AddQuad(nullptr, {box.x, y, box.width, margin}, safeAreaIsTop == isTopEdge ? two : one);
}
