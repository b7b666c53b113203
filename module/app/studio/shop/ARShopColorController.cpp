/*
 * Shows a colour picker, passes on each colour it reports, and calls one of two callbacks when the
 * user saves or cancels. `Open` replaces both callbacks, and either may be empty.
 */
#include "module/app/studio/shop/ARShopColorController.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(ARShopColorController, "ARShopColorController", colorPicker, SelectedColorChanged)
ENGINE_CALLS(ARShopColorController, Save, Cancel)

void ARShopColorController::OnCreate() {
    colorPicker->selectedColorChanged.Add(
        *this, [this](const engine::Color& color) { SelectedColorChanged.Raise(color); });
}

void ARShopColorController::Open(std::function<void()> cancelled, std::function<void()> saved,
                                 engine::Color color) {
    cancelCallback_ = std::move(cancelled);
    saveCallback_ = std::move(saved);
    colorPicker->SetColor(color);
    Object().SetActive(true);
}

void ARShopColorController::Close() { Object().SetActive(false); }

void ARShopColorController::Save() {
    // Closed before the callback runs, so what is called there finds the picker hidden already.
    Close();
    if (saveCallback_) saveCallback_();
}

void ARShopColorController::Cancel() {
    Close();
    if (cancelCallback_) cancelCallback_();
}
