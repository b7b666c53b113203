#pragma once

#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/widgets/ColorPicker.h"
#include "module/app/studio/shop/ShopCategories.h"

class ColorPickerPurchaseController;

class ColorCollectionViewCell : public Quvelo::UI::CollectionViewCellOf<PreviewableColor> {
public:
    engine::Ref<RoundedRectangle> color;
    void RefreshCellView() override { color->color = Data().previewColor; }
};

/// Colours to choose from, in a list beside it.
class ColorPalleteController : public engine::Component,
                               public Quvelo::UI::ICollectionViewDelegate {
public:
    engine::Ref<ColorCollectionViewCell> cellTemplate;
    /// By the user.
    engine::Event<engine::Color> selectedColorChanged;

    /// The one that is exactly `selected` is marked.
    void Show(std::vector<PreviewableColor> colors, engine::Color selected);

    void OnStart() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase&) override { return int(colors_.size()); }
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

private:
    Quvelo::UI::CollectionViewBase& View() const {
        return *Object().Get<Quvelo::UI::CollectionViewBase>();
    }

    std::vector<PreviewableColor> colors_;
    bool isReloading_ = false;
};

/// Free choice of a colour; it begins with `initColor` whenever it is shown.
class ColorPickerController : public engine::Component {
public:
    engine::Ref<ColorPicker> colorPicker;
    engine::Color initColor{1, 1, 1, 1};
    engine::Event<engine::Color> selectedColorChanged;

    void OnCreate() override;
    void OnEnable() override { colorPicker->SetColor(initColor); }
};

/// Colours for a part of the avatar: a few at hand, all in a panel, or any by a picker. It only tells what is chosen;
/// whoever listens applies it.
class ShopColorController : public engine::Component {
public:
    /// The few.
    engine::Ref<ColorPalleteController> presets;
    engine::Ref<ColorPalleteController> colorPalleteController;
    engine::Ref<ColorPickerController> colorPickerController;
    /// On the picker, for who has no pass: his choice goes back when it closes.
    engine::Ref<ColorPickerPurchaseController> passes;
    engine::Event<engine::Color> SelectedColorChanged;
    /// Only tried, or put back after it.
    engine::Event<engine::Color> ColorTried;

    const engine::Color& SelectedColor() const { return selectedColor_; }
    const ShopCategories::SubCategory* Category() const { return category_; }
    void SetCategory(const ShopCategories::SubCategory* category);
    void ReloadColors();
    void SetSelectedColor(engine::Color color);
    /// While the user still chooses.
    void SetSelectedColorWithoutUndo(engine::Color color) { SelectedColorChanged.Raise(color); }

    // Each closes what is open, and opens only if that was something else.
    void OpenColorPallete();
    void OpenColorPicker();
    void CloseColorPanels();

    void OnCreate() override;
    void OnEnable() override { CloseColorPanels(); }

private:
    void ReadColor();
    engine::Routine OfferPasses();

    const ShopCategories::SubCategory* category_ = nullptr;
    engine::Color selectedColor_{1, 1, 1, 1};
};
