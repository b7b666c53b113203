/*
 * Declares the shop's screen and the cells of its two lists, the tabs and the goods. The popup
 * owns the loaded goods, the open shelf, the sorting and the selection. A goods cell keeps none of
 * this: it reads the selection from the popup above it when drawn, and hands its own goods back to
 * the popup when tapped.
 */
#pragma once

#include <string>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/world/screen/TileView.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"
#include "module/app/world/shop/AvatarView.h"
#include "module/app/world/shop/ShopGoods.h"
#include "module/app/world/shop/TryOn.h"

namespace QuveloWorld {

/// The worlds' shop: what is touched is tried on.
class WorldShopPopup : public WorldBasePopup {
public:
    engine::Ref<WorldList> tabs;
    engine::Ref<WorldList> list;
    engine::Ref<engine::Label> order;
    engine::Ref<engine::SceneObject> orderGroup;
    engine::Ref<engine::Label> nameText;
    engine::Ref<engine::SceneObject> buyButton;
    engine::Ref<AvatarView> preview;
    engine::Ref<TryOn> tryOn;

    /// Chosen at first; "" for none.
    std::string selectedContentId;

    // Null until something is selected. It points into the popup's own copy, so it shows the new
    // goods once another selection is made.
    const WorldShopData* Selected() const { return selected_ ? &*selected_ : nullptr; }
    void OnSelected(const WorldShopData& goods);
    /// The next way to sort.
    void OnClickOrder();
    void OnClickBuy();
    void OnClickCoin();
    void OnClickVokk();

    /// The avatar is seen through it while it fades.
    void Close() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    // May run more than once, as the retry on an empty list starts it again.
    engine::Routine Load();
    engine::Routine AskWhatIsOwned();
    void TellWhyEmpty(Arrival arrival);
    void ShowTabs();
    void ShowTab(int tab);
    void Refresh();
    void ShowSelected();
    void OpenStore(bool vokk);

    ShopGoods goods_;
    ShopGoods::Tab tab_ = ShopGoods::Recommended;
    // Kept when another shelf is opened, so the user's choice holds for the whole visit.
    QuveloContentOrder order_ = QuveloContentOrder::New;
    // A copy rather than a pointer into goods_, so it outlasts the lists that are fetched anew for
    // each shelf and sorting.
    std::optional<WorldShopData> selected_;
};

/// A shelf's name, and whether there is something new on it.
struct ShopTab {
    std::string name;
    bool hasNews = false;

    bool operator==(const ShopTab&) const = default;
};
class WorldShopTabView : public Quvelo::UI::CollectionViewCellOf<ShopTab> {
public:
    engine::Ref<engine::Label> label;
    engine::Ref<engine::SceneObject> mark;
    engine::Ref<engine::SceneObject> badge;

    // Sets the mark to match from the start, without waiting for the first change of selection.
    void OnCreate() override { OnIsSelectedChanged(isSelected()); }
    void RefreshCellView() override;

protected:
    void OnIsSelectedChanged(bool value) override { mark->SetActive(value); }
};

// Its mark follows the popup's selection, not the list's, so the list has to be refreshed whenever
// that selection changes.
class WorldShopPopupCellView : public Quvelo::UI::CollectionViewCellOf<WorldShopData> {
public:
    engine::Ref<engine::Label> textPrice;
    engine::Ref<engine::SceneObject> coin, vokk;
    engine::Ref<engine::SceneObject> groupPrice;
    engine::Ref<engine::SceneObject> groupCheck;

    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;

private:
    WorldShopPopup* Popup() const { return Object().GetAbove<WorldShopPopup>(); }
};

}  // namespace QuveloWorld
