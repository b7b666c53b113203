/*
 * Fits the room's canvas to the way the phone is held and passes each turn on to the open popups
 * that implement IPopupOrientationChanged. Two signals lead here: QuveloScreen's event gives the
 * popups their pre-call, while the watch on the screen's width and height refits the canvas and
 * gives the post-call. Both go through isUpright_, so a turn has one pre-call, whichever signal
 * comes first.
 */
#include "module/app/world/screen/WorldScreen.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.GUI/screen/FitDesign.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/world/screen/WorldPopupUIController.h"

ENGINE_COMPONENT(QuveloWorld::WorldScreen, "QuveloWorld.WorldScreen", hud)

namespace QuveloWorld {

using engine::Orientation;

void WorldScreen::OnCreate() {
    isUpright_ = engine::Screen::Width() < engine::Screen::Height();
    Turn(isUpright_);
    QuveloScreen::OnOrientationChanged().Add(*this, [this](Orientation next) {
        if (next == Orientation::Auto) return;
        // Every value up to PortraitUpsideDown counts as upright, so this rests on the order of
        // the enum.
        bool isUpright = next <= Orientation::PortraitUpsideDown;
        // Stores the new way and compares the old one with it: a turn from one landscape side to
        // the other tells nobody.
        if (std::exchange(isUpright_, isUpright) != isUpright) Tell(isUpright, true);
    });
    engine::Watch(
        *this, [] { return engine::Screen::Width() < engine::Screen::Height(); },
        [this](bool isUpright) {
            // The phone may have been turned without a wish of ours.
            if (std::exchange(isUpright_, isUpright) != isUpright) Tell(isUpright, true);
            // Comes before the post-call, so popups place themselves on a canvas that already has
            // its new measures.
            Turn(isUpright);
            Tell(isUpright, false);
        },
        engine::First::Skip);
}

void WorldScreen::Turn(bool isUpright) {
    auto* canvas = Object().Get<engine::Canvas>();
    if (!canvas) return;
    FitDesign(*canvas, isUpright);
    canvas->Fit();
}

void WorldScreen::Tell(bool isUpright, bool isBefore) {
    auto* popups = WorldPopupUIController::Instance();
    if (!popups) return;
    for (WorldBasePopup* popup : popups->Open()) {
        auto* listener = dynamic_cast<IPopupOrientationChanged*>(popup);
        if (!listener) continue;
        if (isBefore) {
            isUpright ? listener->OnPrePortrait() : listener->OnPreLandscape();
        } else {
            isUpright ? listener->OnPostPortrait(false) : listener->OnPostLandscape(false);
        }
    }
}

}  // namespace QuveloWorld
