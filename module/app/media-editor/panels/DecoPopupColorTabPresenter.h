#pragma once

#include <functional>

#include "engine/ui/Picture.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/media-editor/panels/DecoPopupPresenter.h"
#include "module/app/studio/shop/ARShopColorController.h"

/// What a cell of the colour list is for.
enum class ColorSlot : int32_t { NormalSlot, CameraBgSlot, ColorPickerSlot, TransparentSlot };

struct ColorCell {
    ColorSlot Property = ColorSlot::NormalSlot;
    engine::Color Color;

    std::string Id() const;
    friend bool operator==(const ColorCell&, const ColorCell&) = default;
};

/// A colour, or one of those with a picture in place of one. The free picker has a dot until somebody has tapped it.
class CameraColorCollectionViewCell : public Quvelo::UI::CollectionViewCellOf<ColorCell> {
public:
    engine::Ref<engine::Picture> thumbnail;
    engine::Ref<engine::Picture> icon;
    engine::Ref<engine::SceneObject> extraNotificationIcon;
    engine::Ref<engine::SceneObject> selection;
    engine::Shared<engine::Texture> cameraIcon;
    engine::Shared<engine::Texture> colorPickerIcon;
    engine::Shared<engine::Texture> transparentIcon;

    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;

protected:
    void OnIsSelectedChanged(bool value) override;

private:
    bool HasNotice() const;
};

/// Beside the tabs there is a list of colours.
class DecoPopupColorTabPresenter : public DecoPopupTabPresenter<QuveloContent>, public ColorId {
public:
    using CellProperty = ColorSlot;
    static constexpr const char* CameraBg = "COLOR_CAMERA";
    static constexpr const char* ColorPicker = "COLOR_PICKER";

    // Set by whoever opens it.

    bool useCameraBgSlot = false;
    bool useTransparentSlot = false;
    /// What is transparent is black there, else white.
    bool isBooth = false;

    // Of the template.

    engine::Ref<Quvelo::UI::CollectionView> colorCollectionView;
    engine::Ref<CameraColorCollectionViewCell> colorCellTemplate;
    engine::Ref<ARShopColorController> shopColorController;

    void OnSelectedColor(const CameraColorCollectionViewCell& cell);

    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

protected:
    /// Also each step in the free picker.
    virtual void OnColor(CellProperty slot, engine::Color color) = 0;
    /// The id whose cell is the chosen one.
    virtual std::string CurrentColorId() const = 0;
    /// The free picker begins with it.
    virtual engine::Color PickerColor() const;
    /// Puts back what is there now, when the free picker was cancelled.
    virtual std::function<void()> Restorer() = 0;

    void OnOpened() override;
    /// Leads out of the free picker first.
    void OnBackKeyDown() override;
    void RefreshColorCells();

private:
    bool IsColorList(const Quvelo::UI::CollectionViewBase& list) const;

    std::vector<ColorCell> colors_;
};
