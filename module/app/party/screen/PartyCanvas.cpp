/*
 * Refits a canvas to the screen's size, and shifts panels into line with objects that a camera
 * sees.
 */
#include "module/app/party/screen/PartyCanvas.h"

#include <utility>

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.GUI/screen/FitDesign.h"

ENGINE_COMPONENT(QuveloParty::PartyCanvas, "QuveloParty.PartyCanvas")

void QuveloParty::PartyCanvas::OnCreate() {
    auto size = [] { return std::pair(engine::Screen::Width(), engine::Screen::Height()); };
    engine::Watch(*this, size, [this](const auto& screen) {
        auto* canvas = Object().Get<engine::Canvas>();
        if (!canvas) return;
        FitDesign(*canvas, screen.first < screen.second);
        canvas->Fit();
    });
}

void QuveloParty::LineUp(engine::SceneObject& panel, const engine::SceneObject& place,
                         const engine::Camera& camera) {
    auto& rect = engine::UiRect::Of(panel);
    float middle = panel.Parent()->PointToLocal(camera.ToScreen(place.Position())).x;
    float present = rect.InParent().Center().x;
    // Both values are x coordinates within the parent, which the panel must have, so their
    // difference is the shift: with 120 wanted and 100 present it moves by 20. Its height stays,
    // and a panel in line isn't written to.
    if (middle != present) rect.SetPosition(rect.Position() + engine::Vector2(middle - present, 0));
}
