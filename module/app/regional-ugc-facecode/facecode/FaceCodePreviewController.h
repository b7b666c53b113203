#pragma once

#include <optional>

#include "engine/ui/Button.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/app/popup/Popup.h"
#include "module/app/regional-ugc-facecode/facecode/FaceOffer.h"
#include "module/app/regional-ugc-facecode/facecode/FaceStage.h"

namespace QuveloHesparo {

/// One of the face's things, by its place among them, with its price and a tick.
class FaceCodePreViewItemListViewCell : public Quvelo::UI::CollectionViewCellOf<int> {
public:
    engine::Ref<engine::Picture> thumbnail;
    engine::Ref<engine::Label> title;
    /// With the icon of its currency.
    engine::Ref<engine::SceneObject> coinIcon;
    engine::Ref<engine::SceneObject> diamondIcon;
    engine::Ref<engine::Label> priceText;
    /// Shown on what is the user's, or costs nothing.
    engine::Ref<engine::SceneObject> hasIcon;
    engine::Ref<engine::SceneObject> tick;

    bool AlwaysRefreshCell() const override { return true; }
    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;
};

/// The user's avatar with another face, the things that it takes, and what they cost.
class FaceCodePreviewController : public PopupBase<bool>,
                                  public Quvelo::UI::ICollectionViewDelegate {
public:
    engine::Ref<FaceStage> stage;
    engine::Ref<Quvelo::UI::CollectionView> items;
    engine::Ref<FaceCodePreViewItemListViewCell> cellTemplate;
    engine::Ref<engine::Label> itemCount;
    engine::Ref<engine::Label> coinCount;
    engine::Ref<engine::Label> vokkCount;
    engine::Ref<engine::Button> buyButton;
    engine::Ref<engine::Label> buyText;

    // Set before it opens.

    std::string faceCode;
    /// Looked up unless it is known.
    std::optional<FaceCodeData> face;

    /// None until all of it is there.
    const std::optional<FaceOffer>& Offer() const { return offer_; }
    /// Puts on or takes off what stands there in the list.
    void Tick(int item);
    void BuyBtnClick();

    void OnStart() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

private:
    using Self = engine::Ref<FaceCodePreviewController>;
    engine::Routine Load();
    void ShowCosts();
    static engine::Routine Save(Self self, FaceOffer offer);
    static void ShowNotEnough(bool isCoin);

    std::optional<FaceOffer> offer_;
    /// The latest look counts.
    engine::RoutineHandle dressing_;
    engine::RoutineHandle saving_;
};

}  // namespace QuveloHesparo
