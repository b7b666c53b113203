/*
 * Lets the user pick a colour for one subcategory from a row of presets, a palette or a free
 * picker, and raises events with the result. It reads the avatar's present colour to mark or start
 * from, but leaves changing the avatar to its listeners. Choices go out as SelectedColorChanged;
 * while the panel for passes is up, colours go out as ColorTried instead and are put back when it
 * closes. For that reason panels are closed before the category changes or another colour is
 * chosen.
 */
#include "module/app/studio/shop/ShopColorController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/studio/shop/ColorPickerPurchaseController.h"

ENGINE_COMPONENT(ColorCollectionViewCell, "ColorCollectionViewCell", color)
ENGINE_COMPONENT(ColorPalleteController, "ColorPalleteController", cellTemplate)
ENGINE_COMPONENT(ColorPickerController, "ColorPickerController", colorPicker, initColor)
ENGINE_COMPONENT(ShopColorController, "ShopColorController", presets, colorPalleteController,
                 colorPickerController, passes)
ENGINE_CALLS(ShopColorController, OpenColorPallete, OpenColorPicker, CloseColorPanels)

using engine::Color;
using Quvelo::UI::CollectionViewBase;

// --- Lists of colours ------------------------------------------------------------------------------

void ColorPalleteController::OnStart() {
    // The template only serves to make cells, so it is hidden here and GetCellView switches on
    // each cell it hands out.
    cellTemplate->Object().SetActive(false);
    View().SetDelegate(this);
    View().SelectedIndexChanged.Add(*this, [this] {
        auto index = size_t(View().SelectedIndex());
        // No selection is -1, which as size_t is the largest value and so fails the range check
        // too. The flag keeps out selections that Show makes itself.
        if (!isReloading_ && index < colors_.size())
            selectedColorChanged.Raise(colors_[index].color);
    });
}

void ColorPalleteController::Show(std::vector<PreviewableColor> colors, Color selected) {
    colors_ = std::move(colors);
    // Setting the delegate or the index below can raise SelectedIndexChanged. Without the flag,
    // merely showing the list would count as a choice and recolour the avatar.
    isReloading_ = true;
    View().SetDelegate(this);
    // The first exact match is marked: a colour found third gives index 2, one that isn't in the
    // list gives -1.
    auto found = std::ranges::find(colors_, selected, &PreviewableColor::color);
    View().SetSelectedIndex(found == colors_.end() ? -1 : int(found - colors_.begin()));
    isReloading_ = false;
}

Quvelo::UI::CollectionViewCell* ColorPalleteController::GetCellView(CollectionViewBase& scroller,
                                                                    int dataIndex, int) {
    auto* cell = scroller.GetCellView(*cellTemplate);
    cell->SetData(colors_.at(size_t(dataIndex)));
    cell->Object().SetActive(true);
    return cell;
}

void ColorPickerController::OnCreate() {
    colorPicker->selectedColorChanged.Add(
        *this, [this](const Color& color) { selectedColorChanged.Raise(color); });
}

// --- All three -------------------------------------------------------------------------------------

void ShopColorController::OnCreate() {
    auto choose = [this](const Color& color) {
        if (passes && passes->Active()) CloseColorPanels();  // or its end would take this one back
        SetSelectedColor(color);
    };
    if (presets) presets->selectedColorChanged.Add(*this, choose);
    if (colorPalleteController) colorPalleteController->selectedColorChanged.Add(*this, choose);
    if (colorPickerController) {
        colorPickerController->selectedColorChanged.Add(*this, [this](const Color& color) {
            // Both panels have the same picker.
            bool isTried = passes && passes->Active();
            // While the passes are up, colours reach listeners as ColorTried; raising them here
            // too would make them lasting choices. This path leaves selectedColor_ as it was.
            if (!isTried) SetSelectedColorWithoutUndo(color);
        });
    }
    if (passes) {
        passes->selectedColorChanged.Add(*this,
                                         [this](const Color& color) { ColorTried.Raise(color); });
    }
}

void ShopColorController::SetCategory(const ShopCategories::SubCategory* category) {
    if (category == category_) return;
    CloseColorPanels();  // what was tried goes back to where it was tried
    // Changed only after the panels have closed: who hears ColorTried asks Category() which
    // property to colour, and must still get the old one then.
    category_ = category;
    ReloadColors();
}

void ShopColorController::ReloadColors() {
    // Presets decide whether the whole component shows: a category with an empty preset row stays
    // hidden even if its palette has colours.
    bool hasPresets = category_ && category_->colors && !category_->colors->presets.empty();
    Object().SetActive(hasPresets);
    if (!hasPresets) return;
    ReadColor();
    presets->Show(category_->colors->presets, selectedColor_);
}

void ShopColorController::ReadColor() {
    const Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    // The avatar is the source, since undo, redo and the picker change its colour without setting
    // selectedColor_. Without a category or an avatar the last value stays.
    if (category_ && avatar) selectedColor_ = avatar->Metadata.GetColor(category_->property);
}

void ShopColorController::SetSelectedColor(Color color) {
    selectedColor_ = color;
    SelectedColorChanged.Raise(color);
}

void ShopColorController::CloseColorPanels() {
    if (passes) passes->Object().SetActive(false);
    if (colorPalleteController) colorPalleteController->Object().SetActive(false);
    // This also calls off an offer of passes that is still waiting: OfferPasses finds the picker
    // inactive and ends.
    if (colorPickerController) colorPickerController->Object().SetActive(false);
}

void ShopColorController::OpenColorPallete() {
    if (!colorPalleteController) return;
    ReadColor();
    // Has to be asked before closing; afterwards it would be false each time, and a second tap on
    // the button would open the palette again instead of closing it.
    bool wasOpen = colorPalleteController->Object().Active();
    CloseColorPanels();
    if (wasOpen || !category_ || !category_->colors) return;
    colorPalleteController->Object().SetActive(true);
    colorPalleteController->Show(category_->colors->colors, selectedColor_);
}

void ShopColorController::OpenColorPicker() {
    if (!colorPickerController) return;
    ReadColor();
    bool wasOpen = colorPickerController->Object().Active();
    CloseColorPanels();
    if (wasOpen) return;
    // Set before the picker is activated, because its OnEnable reads initColor at that moment.
    colorPickerController->initColor = selectedColor_;
    colorPickerController->Object().SetActive(true);
    if (passes) engine::Dispatcher::Start(OfferPasses(), *this);
}

engine::Routine ShopColorController::OfferPasses() {
    auto loading = Loading::Create();
    auto valid = co_await ColorPickerPurchaseController::HavingColorPickers();
    // Who has a valid pass needs no offer. The picker is checked again because the user may have
    // closed it during the wait.
    if (!valid.empty() || !colorPickerController->Object().Active()) co_return;
    passes->initColor = selectedColor_;
    passes->Object().SetActive(true);
}
