/*
 * Declares a popup with a rod tab, a bait tab and one list, and the cell that draws a single rod
 * or bait in it. The cell holds no pointer to its popup but looks for it among the objects above
 * its own, so it has to sit below the popup in the scene. The popup keeps its rows in a vector of
 * its own.
 */
#pragma once

#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/widgets/ContentBadge.h"
#include "module/app/widgets/WhyEmpty.h"
#include "module/app/world/activity/fishing/tackle/FishingTackle.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// The rods and baits to choose from.
class WorldFishingItemController : public WorldBasePopup {
public:
    engine::Ref<engine::Toggle> toggleRod;
    engine::Ref<engine::Toggle> toggleBait;
    engine::Ref<WorldList> list;

    static void Show(bool openRodTab);

    void OnClickItem(const WorldFishingItemData& item);
    void OnStar(const WorldFishingItemData& item);
    void OnOpenItemShop();
    // Static, so the answer can't come from `items_` or the tabs; it can be asked without a popup
    // at hand.
    static bool IsSelected(const WorldFishingItemData& item);

    void OnStart() override;

private:
    engine::Routine LoadItems();
    void TellWhyEmpty(Arrival arrival);
    /// `jumps`: to the chosen one.
    void Refresh(bool jumps);
    engine::Routine OfferBait();

    std::vector<WorldFishingItemData> items_;
};

/// One of them.
class WorldFishingTackleCellView : public Quvelo::UI::CollectionViewCellOf<WorldFishingItemData> {
public:
    engine::Ref<engine::Picture> thumbnail;
    engine::Ref<engine::Label> title;
    engine::Ref<engine::Label> description;
    engine::Ref<engine::SceneObject> selectedMark;
    engine::Ref<ContentBadge> badge;
    engine::Ref<engine::Graphic> favoriteIcon;
    /// Of a bait.
    engine::Ref<engine::Label> count;
    /// Of what isn't the user's yet.
    engine::Ref<engine::SceneObject> priceGroup;
    engine::Ref<engine::Label> cost;
    engine::Ref<engine::SceneObject> iconCoin;
    engine::Ref<engine::SceneObject> iconVokk;
    /// A rod that is the user's.
    engine::Ref<engine::SceneObject> hasItem;
    engine::Color enabledIconColor{1, 1, 1, 1};
    // The same white at 40 percent opacity: the icon keeps its hue and only fades.
    engine::Color disabledIconColor{1, 1, 1, 0.4F};

    void RefreshCellView() override;
    bool AlwaysRefreshCell() const override { return true; }
    void OnClick(const engine::PointerEvent& event) override;
    void OnStar();

private:
    // Searched anew on each call, so a cell that moves to another parent never holds a stale
    // pointer.
    WorldFishingItemController* Popup() const {
        return Object().GetAbove<WorldFishingItemController>();
    }
};

}  // namespace QuveloWorld
