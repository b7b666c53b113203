/*
 * Adds a list of colours to a popup with tabs, both served by the same delegate, which tells them
 * apart by the address of the list that asks. OnOpened builds the colour cells once from the slots
 * its owner has switched on. A tap on a cell goes to OnSelectedColor, which either reports the
 * colour through OnColor or opens the free picker, whose steps arrive at OnColor too. The mark in
 * the list follows CurrentColorId, so a derived class has to have taken over the new colour by the
 * time OnColor returns.
 */
#include "module/app/media-editor/panels/DecoPopupColorTabPresenter.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/camera/screen/CameraConst.h"

ENGINE_COMPONENT(CameraColorCollectionViewCell, "CameraColorCollectionViewCell", thumbnail, icon,
                 extraNotificationIcon, selection, cameraIcon, colorPickerIcon, transparentIcon)

using ColorPopup = DecoPopupColorTabPresenter;

namespace {
const engine::HeldKey pickerSeen(ColorPopup::ColorPicker);
}  // namespace

// The camera and picker slots have fixed ids, as they have no colour of their own to make one
// from. The transparent slot goes by its colour like a normal one. RefreshColorCells compares
// these ids with CurrentColorId.
std::string ColorCell::Id() const {
    switch (Property) {
        case ColorSlot::CameraBgSlot: return ColorPopup::CameraBg;
        case ColorSlot::ColorPickerSlot: return ColorPopup::ColorPicker;
        default: return ColorId::ConvertToBgId(Color);
    }
}

// --- A cell ----------------------------------------------------------------------------------------

bool CameraColorCollectionViewCell::HasNotice() const {
    return Data().Property == ColorSlot::ColorPickerSlot &&
           NativePreference::GetInt(pickerSeen) == 0;
}

void CameraColorCollectionViewCell::RefreshCellView() {
    const ColorCell& cell = Data();
    Object().name = cell.Id();
    bool isPlain = cell.Property == ColorSlot::NormalSlot;
    // Slots with an icon get opaque white here; the transparent slot's own colour has alpha 0.
    thumbnail->color = isPlain ? cell.Color : engine::Color{1, 1, 1, 1};
    icon->Object().SetActive(!isPlain);
    icon->texture = cell.Property == ColorSlot::CameraBgSlot      ? cameraIcon
                    : cell.Property == ColorSlot::ColorPickerSlot ? colorPickerIcon
                                                                  : transparentIcon;
    if (extraNotificationIcon) extraNotificationIcon->SetActive(HasNotice());
}

void CameraColorCollectionViewCell::OnClick(const engine::PointerEvent& event) {
    if (HasNotice()) {
        NativePreference::SetInt(pickerSeen, 1);
        if (extraNotificationIcon) extraNotificationIcon->SetActive(false);
    }
    // Within the popup the base's click handling is skipped, since OnSelectedColor sets the
    // selection itself.
    if (auto* popup = Object().GetAbove<ColorPopup>()) return popup->OnSelectedColor(*this);
    CollectionViewCellOf::OnClick(event);
}

void CameraColorCollectionViewCell::OnIsSelectedChanged(bool value) {
    CollectionViewCellOf::OnIsSelectedChanged(value);
    if (selection) selection->SetActive(value);
}

// --- The list --------------------------------------------------------------------------------------

void ColorPopup::OnOpened() {
    // The order here is the order on screen, and the index given to SetSelectedIndex. With the
    // camera slot but no transparent one, the picker is at 1 and the first background colour at 2;
    // with both, that colour is at 3.
    if (useCameraBgSlot) colors_.push_back({.Property = CellProperty::CameraBgSlot});
    colors_.push_back({.Property = CellProperty::ColorPickerSlot});
    if (useTransparentSlot) {
        // Alpha is 0 either way, but the id is made from the whole colour, so the booth's {0, 0,
        // 0, 0} and the other {1, 1, 1, 0} are distinct values.
        float white = isBooth ? 0 : 1;
        colors_.push_back({CellProperty::TransparentSlot, {white, white, white, 0}});
    }
    for (engine::Color color : CameraConst::BackgroundColors()) {
        colors_.push_back({CellProperty::NormalSlot, color});
    }
    if (colorCollectionView) colorCollectionView->SetDelegate(this);
    if (shopColorController) {
        shopColorController->SelectedColorChanged.Add(
            *this, [this](engine::Color color) { OnColor(CellProperty::ColorPickerSlot, color); });
    }
    DecoPopupTabPresenter::OnOpened();
    RefreshColorCells();
}

void ColorPopup::OnBackKeyDown() {
    bool isPicking = shopColorController && shopColorController->Active();
    if (isPicking && IsTouchable()) return shopColorController->Cancel();
    DecoPopupTabPresenter::OnBackKeyDown();
}

void ColorPopup::RefreshColorCells() {
    if (!colorCollectionView) return;
    // A colour that has no cell gives -1, which leaves the list without a mark.
    auto present = std::ranges::find(colors_, CurrentColorId(), &ColorCell::Id);
    colorCollectionView->SetSelectedIndex(
        present == colors_.end() ? -1 : int(present - colors_.begin()));
}

bool ColorPopup::IsColorList(const Quvelo::UI::CollectionViewBase& list) const {
    return &list == colorCollectionView.Get();
}

int ColorPopup::GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) {
    return IsColorList(scroller) ? int(colors_.size())
                                 : DecoPopupTabPresenter::GetNumberOfCells(scroller);
}

Quvelo::UI::CollectionViewCell* ColorPopup::GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                        int dataIndex, int cellIndex) {
    if (!IsColorList(scroller)) {
        return DecoPopupTabPresenter::GetCellView(scroller, dataIndex, cellIndex);
    }
    auto* cell = scroller.GetCellView(*colorCellTemplate);
    if (!cell) return nullptr;
    cell->SetData(colors_[size_t(dataIndex)]);
    cell->Object().SetActive(true);
    return cell;
}

void ColorPopup::OnSelectedColor(const CameraColorCollectionViewCell& cell) {
    // A colour takes the place of what was chosen in the tabs, so the mark there goes first.
    if (collectionView) collectionView->SetSelectedIndex(-1);
    if (cell.Data().Property != CellProperty::ColorPickerSlot) {
        OnColor(cell.Data().Property, cell.Data().Color);
        return RefreshColorCells();
    }
    if (!shopColorController) return;
    engine::Color first = PickerColor();
    // Restorer is called now, while the old state is still there, and not when the user cancels.
    // The OnColor below already changes the picture, so it has to stay after this call.
    shopColorController->Open(
        [this, restore = Restorer()] {
            restore();
            RefreshColorCells();
            ShowPresent();
        },
        [this] { RefreshColorCells(); }, first);
    OnColor(CellProperty::ColorPickerSlot, first);
}

engine::Color ColorPopup::PickerColor() const {
    auto color = Read(CurrentColorId());
    // An unreadable id or a fully transparent colour starts the picker at opaque white, so that
    // the first step can be seen.
    return color && color->a > 0 ? *color : engine::Color{1, 1, 1, 1};
}
