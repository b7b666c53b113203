/*
 * Keeps the layers that popups live in, finds and closes the open ones, passes on the back key and
 * places the shade behind a popup that dims. Find does the walking for Open, CloseAll, ClosePanels
 * and OnLateFrame. The shade is settled late in each frame from what is open then, so popups
 * needn't report to it.
 */
#include "module/app/world/screen/WorldPopupUIController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "module/app/popup/Popup.h"
#include "module/app/state/WorldFlags.h"

ENGINE_COMPONENT(QuveloWorld::WorldPopupUIController, "QuveloWorld.WorldPopupUIController", layers,
                 shade, folder)

namespace QuveloWorld {

using engine::SceneObject;

void WorldPopupUIController::OnCreate() {
    auto* canvas = Object().GetAbove<engine::Canvas>();
    if (canvas) canvas->layer = engine::Canvas::Layer::Room;
    engine::Watch(
        *this, WorldFlags::IsBusy,
        [](bool isBusy) {
            if (isBusy) ClosePanels();
        },
        engine::First::Skip);
}

WorldPopupUIController* WorldPopupUIController::Instance() {
    return engine::Scenes::First<WorldPopupUIController>();
}

SceneObject* WorldPopupUIController::GetLayer(LAYER layer) const {
    return size_t(layer) < layers.size() ? layers[size_t(layer)].Get() : nullptr;
}

void WorldPopupUIController::SetLayerActive(LAYER layer, bool active) {
    for (size_t i = 0; i < layers.size(); ++i) {
        if ((layer == LAYER::ALL || size_t(layer) == i) && layers[i]) layers[i]->SetActive(active);
    }
}

WorldBasePopup* WorldPopupUIController::Find(
    LAYER layer, const std::function<bool(WorldBasePopup&)>& test) const {
    // Both loops run backwards, so the popup found is the foremost one that passes the test.
    for (size_t i = layers.size(); i-- > 0;) {
        if (!layers[i] || (layer != LAYER::ALL && size_t(layer) != i)) continue;
        for (size_t child = layers[i]->ChildCount(); child-- > 0;) {
            auto* popup = layers[i]->Child(child).Get<WorldBasePopup>();
            if (popup && popup->IsOpen() && test(*popup)) return popup;
        }
    }
    return nullptr;
}

std::vector<WorldBasePopup*> WorldPopupUIController::Open(LAYER layer) const {
    std::vector<WorldBasePopup*> open;
    Find(layer, [&open](WorldBasePopup& popup) {
        open.push_back(&popup);
        // Refusing each popup makes Find go through them all, which lists them from front to back.
        return false;
    });
    return open;
}

void WorldPopupUIController::CloseAll() {
    // The list is complete before the first popup goes, so changes to the layers don't upset the
    // loop.
    for (WorldBasePopup* popup : Open()) popup->TakeAway();
}

void WorldPopupUIController::ClosePanels() {
    WorldPopupUIController* controller = Instance();
    if (!controller) return;
    for (WorldBasePopup* popup : controller->Open()) {
        if (popup->isPanel) popup->Close();
    }
}

bool WorldPopupUIController::OnBackKeyDown() {
    // An active Popup ends the matter: the key counts as taken and nobody below is asked.
    if (Popup::ActivePopup()) return true;
    auto isDialog = [this](IBackKeyTaker* taker) {
        auto* popup = dynamic_cast<WorldBasePopup*>(taker);
        SceneObject* layer = popup ? popup->Object().Parent() : nullptr;
        return layer && (layer == GetLayer(LAYER::POPUP) || layer == GetLayer(LAYER::TOPMOST));
    };
    std::vector<IBackKeyTaker*> takers = engine::Scenes::All<IBackKeyTaker>();
    // Dialogs come first, then whoever opened last: a dialog opened at 5 is asked before a panel
    // opened at 9, as (true, 5) is greater than (false, 9). The first taker that returns true ends
    // the round.
    std::ranges::sort(takers, std::greater(), [&](IBackKeyTaker* taker) {
        return std::pair(isDialog(taker), taker->Opened());
    });
    return std::ranges::any_of(takers, &IBackKeyTaker::OnBackKeyDown);
}

void WorldPopupUIController::OnLateFrame() {
    if (!shade) return;
    WorldBasePopup* popup = Find(LAYER::ALL, [](WorldBasePopup& each) { return each.dims; });
    if (popup && popup != shaded_.Get()) {
        // Right below it, above what it darkens.
        SceneObject& object = shade->Object();
        object.SetParent(popup->Object().Parent(), engine::Keep::Local);
        size_t place = popup->Object().Place();
        // Taking the shade out from below moves the popup down by one. With the shade at 1 and the
        // popup at 4, the shade goes to 3 and the popup stays at 4; with the shade at 6, it takes
        // 4 and pushes the popup to 5.
        object.SetPlace(object.Place() < place ? place - 1 : place);
    }
    shaded_ = engine::Ref<WorldBasePopup>(popup);
    if (std::exchange(isShaded_, popup != nullptr) == isShaded_) return;
    isShaded_ ? shade->Show() : shade->Hide();
}

}  // namespace QuveloWorld
