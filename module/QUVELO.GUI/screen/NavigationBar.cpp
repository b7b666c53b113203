/*
 * Pins a bar to the upper or lower edge of the safe area and paints its colour beyond that edge to
 * the end of the screen. The rectangle itself stays inside, so its children do too; just the mesh
 * reaches out. Placing is repeated on enabling and on each change of the safe area.
 */
#include "module/QUVELO.GUI/screen/NavigationBar.h"

#include "engine/base/Record.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

ENGINE_COMPONENT(NavigationBar, "NavigationBar", color, touchable, top, fill, fillWithPadding)

using engine::UiRect;
using engine::Vector2;

void NavigationBar::OnCreate() {
    QuveloScreen::OnSafeAreaChanged().Add(*this, [this] { UpdateSafeArea(); });
}
void NavigationBar::OnEnable() {
    UpdateSafeArea();
    // UpdateSafeArea keeps the position it finds, so the offset from the anchors is cleared here.
    Rect().SetPosition({0, 0});
}

void NavigationBar::UpdateSafeArea() {
    float canvas = QuveloScreen::CanvasSize().y;
    engine::Rect safe = QuveloScreen::SafeArea();
    float above = QuveloScreen::SafeAreaTopPadding();
    float below = QuveloScreen::SafeAreaBottomPadding();
    engine::RectForm form = Rect().Form();
    // On a canvas 1600 high with 80 above the safe area, a top bar is anchored at 0.95.
    float edge = top ? 1 - above / canvas : below / canvas;
    form.anchorMin = {0, edge};
    form.anchorMax = {1, edge};
    form.pivot = {0.5F, top ? 1.0F : 0.0F};
    // The anchors span the full width, so no extra width is needed.
    form.size.x = 0;
    if (fill) {
        form.size.y = top ? canvas - safe.y - (fillWithPadding ? below : 0)
                          : safe.y + safe.height - (fillWithPadding ? above : 0);
    }
    Rect().SetForm(form);
}

float NavigationBar::Beyond() const {
    return top ? QuveloScreen::SafeAreaTopPadding() : QuveloScreen::SafeAreaBottomPadding();
}

bool NavigationBar::HasChanged(float) { return std::exchange(beyond_, Beyond()) != beyond_; }

void NavigationBar::OnFill(engine::UiMesh& mesh) {
    if (color.a == 0) return;
    engine::Rect box = Rect().Local();
    // Half a unit more on each side leaves no gap.
    float below = (top ? 0 : Beyond()) + 0.5F;
    // A top bar with 80 units beyond it is painted 80.5 further up and 0.5 further down.
    float above = (top ? Beyond() : 0) + 0.5F;
    mesh.AddQuad(nullptr, {box.x - 0.5F, box.y - below, box.width + 1, box.height + below + above},
                 engine::Color32(color));
}
