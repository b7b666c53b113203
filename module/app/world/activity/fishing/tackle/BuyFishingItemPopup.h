/*
 * Offers baits and rods in a list and asks for a count before buying. A cell looks for the
 * BuyFishingItemPopup above itself on a click, so it does nothing when placed elsewhere. The
 * confirm popup needs SetItem before it is asked, since its price, kind and limit come from that
 * item.
 */
#pragma once

#include <functional>
#include <vector>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/widgets/ContentBadge.h"
#include "module/app/widgets/WhyEmpty.h"
#include "module/app/world/activity/fishing/tackle/FishingTackle.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// The shop by the water: baits, and rods that the user doesn't have.
class BuyFishingItemPopup : public WorldBasePopup {
public:
    engine::Ref<WorldList> list;

    static void Enter(std::function<void()> closed = {});
    /// There is none left: does the user want to buy some?
    static End AskForBait();

    // Starts Purchase as a routine of this popup, which then waits for the count.
    void OnClickItem(const WorldFishingItemData& item);
    void OnStart() override;

protected:
    void OnClosed() override;

private:
    engine::Routine LoadItems();
    void TellWhyEmpty(Arrival arrival);
    engine::Routine Purchase(WorldFishingItemData item);

    // Called by OnClosed; empty when Enter was given none, which is checked there.
    std::function<void()> closed_;
};

class WorldFishingItemCellView : public Quvelo::UI::CollectionViewCellOf<WorldFishingItemData> {
public:
    engine::Ref<engine::Picture> thumbnail;
    engine::Ref<engine::Label> title;
    engine::Ref<engine::Label> cost;
    engine::Ref<engine::SceneObject> iconCoin;
    engine::Ref<engine::SceneObject> iconVokk;
    engine::Ref<engine::SceneObject> selectedMark;
    engine::Ref<ContentBadge> badge;

    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;
};

/// Asks how many.
class BuyFishingItemConfirmPopup : public WorldPopupOf<int> {
public:
    engine::Ref<engine::Picture> iconImage;
    engine::Ref<engine::SceneObject> iconCoin;
    engine::Ref<engine::SceneObject> iconVokk;
    engine::Ref<engine::Label> costText;
    engine::Ref<engine::SceneObject> groupRod;
    engine::Ref<engine::SceneObject> groupBait;
    engine::Ref<engine::Label> title;
    engine::Ref<engine::Label> description;
    engine::Ref<engine::Label> countText;

    /// Before it opens.
    void SetItem(const WorldFishingItemData& item);
    // Takes a number beyond the limits, too: it is brought into 1 to 99, or to 1 for a rod, and
    // both texts follow.
    void OnSelectItemCount(int count);
    void OnMore() { OnSelectItemCount(count_ + 1); }
    void OnFewer() { OnSelectItemCount(count_ - 1); }
    void OnConfirm() override { Choose(count_); }

private:
    WorldFishingItemData item_;
    // Kept within the limits by OnSelectItemCount, so OnConfirm passes it on unchecked.
    int count_ = 1;
};

}  // namespace QuveloWorld
