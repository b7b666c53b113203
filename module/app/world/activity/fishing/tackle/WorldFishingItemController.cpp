/*
 * Lets the user choose a rod or a bait, mark favourites and go on to the shop. LoadItems fills
 * items_ with both kinds, and Refresh copies the kind of the open tab into the list. The choice
 * itself lives in FishingTackle, whose Changed event redraws the marks, while changes to
 * favourites go through OnStar to both the store and items_.
 */
#include "module/app/world/activity/fishing/tackle/WorldFishingItemController.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/world/activity/fishing/ShowPicture.h"
#include "module/app/world/activity/fishing/tackle/BuyFishingItemPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldFishingItemController, "QuveloWorld.WorldFishingItemController",
                 toggleRod, toggleBait, list)
ENGINE_CALLS(QuveloWorld::WorldFishingItemController, OnOpenItemShop)
ENGINE_COMPONENT(QuveloWorld::WorldFishingTackleCellView, "QuveloWorld.WorldFishingTackleCellView",
                 thumbnail, title, description, selectedMark, badge, favoriteIcon, count,
                 priceGroup, cost, iconCoin, iconVokk, hasItem, enabledIconColor, disabledIconColor)
ENGINE_CALLS(QuveloWorld::WorldFishingTackleCellView, OnStar)

namespace QuveloWorld {

using MasterData::WorldLocalization;

// Uses the popup that is already there, so a second call merely switches its tab.
void WorldFishingItemController::Show(bool openRodTab) {
    auto* popup = FindActive<WorldFishingItemController>();
    if (!popup) popup = Create<WorldFishingItemController>(LAYER::MENU);
    if (!popup) return;
    popup->Open();
    (openRodTab ? popup->toggleRod : popup->toggleBait)->SetOn(true);
}

void WorldFishingItemController::OnStart() {
    WorldBasePopup::OnStart();
    // Refresh tells the tabs apart by toggleRod->isOn alone, so listening to this toggle covers a
    // switch in either direction.
    toggleRod->changed.Add(*this, [this](bool) { Refresh(true); });
    FishingTackle::Changed().Add(*this, [this] { list->Refresh(); });
    Start(LoadItems());
}

engine::Routine WorldFishingItemController::LoadItems() {
    TellWhyEmpty(Arrival::Waits);
    auto found = co_await FishingTackle::Load();
    TellWhyEmpty(found ? Arrival::HasCome : Arrival::HasFailed);
    if (!found) co_return;
    items_ = std::move(*found);
    // Unlike the shop, this keeps an expired item while the user has some: with 2 left it stays,
    // with 0 it goes. A locked one goes even if it is owned.
    std::erase_if(items_, [](const WorldFishingItemData& item) {
        return item.content.isLock || (item.content.isExpired && item.Owned() < 1);
    });
    Refresh(true);
}

void WorldFishingItemController::TellWhyEmpty(Arrival arrival) {
    list->empty->Get<WhyEmpty>()->Tell(arrival, "QW_Gesture_Empty", [this] { Start(LoadItems()); });
}

// With jumps, the items are sorted anew, favourites first, and the selected one is chosen in the
// list. Without, the order of items_ stays as it is, so that a cell doesn't move away under the
// user's finger.
void WorldFishingItemController::Refresh(bool jumps) {
    if (jumps) FishingTackle::SortFavorites(items_);
    std::vector<WorldFishingItemData> shown;
    std::ranges::copy_if(items_, std::back_inserter(shown),
                         [this](const auto& item) { return item.IsRod() == toggleRod->isOn; });
    auto selected = std::ranges::find_if(shown, IsSelected);
    // Worked out before shown is moved into the list, as the iterators can't be used on it
    // afterwards. It is -1 when the selected item isn't among those shown, and then none is
    // chosen.
    int place = selected == shown.end() ? -1 : int(selected - shown.begin());
    list->Show(std::move(shown), !jumps);
    if (jumps && place >= 0) list->Choose(place);
}

// Compares with the choice of the item's own kind; the shop's cells use it for their mark, too.
bool WorldFishingItemController::IsSelected(const WorldFishingItemData& item) {
    return item.info->key == (item.IsRod() ? FishingTackle::Rod() : FishingTackle::Bait());
}

// What is owned or free is selected at once, even a free bait with 0 left. For the rest, a rod
// leads straight to the shop, while a bait that has run out asks first.
void WorldFishingItemController::OnClickItem(const WorldFishingItemData& item) {
    if (!item.IsForSale()) {
        FishingTackle::Select(item);
    } else if (item.IsRod()) {
        OnOpenItemShop();
    } else {
        Start(OfferBait());
    }
}

engine::Routine WorldFishingItemController::OfferBait() {
    if (co_await BuyFishingItemPopup::AskForBait()) OnOpenItemShop();
}

void WorldFishingItemController::OnOpenItemShop() {
    // Sorts and chooses anew after the shop closes, since a purchase may have selected another
    // bait. The reference is checked because this popup may be gone before the shop is.
    BuyFishingItemPopup::Enter([popup = engine::Ref(*this)] {
        if (popup) popup->Refresh(true);
    });
}

void WorldFishingItemController::OnStar(const WorldFishingItemData& item) {
    // Refused when ten others of its kind are favourites already; then nothing is redrawn, and the
    // star stays as it was.
    if (!FishingTackle::SetFavorite(item, !item.isFavorite)) return;
    // The item comes from a cell, which holds a copy, so the one in items_ is looked up by its row
    // and changed before Refresh copies it again.
    auto found = std::ranges::find(items_, item.info, &WorldFishingItemData::info);
    if (found != items_.end()) found->isFavorite = !item.isFavorite;
    // The order stays until it is opened again.
    Refresh(false);
}

// --- One of them -----------------------------------------------------------------------------------

void WorldFishingTackleCellView::RefreshCellView() {
    const WorldFishingItemData& item = Data();
    if (!item.info) return;
    int owned = item.Owned();
    bool isForSale = item.IsForSale();
    title->text = item.info->GetName();
    description->text = WorldLocalization::Get(item.info->localize_disc);
    selectedMark->SetActive(WorldFishingItemController::IsSelected(item));
    badge->Show(item.content.Badge());
    favoriteIcon->color =
        item.isFavorite ? *engine::Color::Parse("#FFC94D") : *engine::Color::Parse("#D3CDEB");
    // A bait shows its number and no price; a rod shows either its price or the mark that the user
    // has it, never both.
    count->Object().SetActive(!item.IsRod());
    count->text = std::to_string(owned);
    priceGroup->SetActive(item.IsRod() && isForSale);
    hasItem->SetActive(item.IsRod() && !isForSale);
    cost->text = engine::Format("{0:n0}", item.content.price);
    iconCoin->SetActive(!item.content.isVokk);
    iconVokk->SetActive(item.content.isVokk);
    // A free rod counts as there without being owned, but a bait needs at least 1, so a free bait
    // with 0 left is shown pale.
    bool isThere = item.IsRod() ? !isForSale : owned > 0;
    // isThere is captured by value, so the tone fits the item this refresh was for.
    ShowPicture(*this, *thumbnail, item.Picture(), [this, isThere] {
        thumbnail->color = isThere ? enabledIconColor : disabledIconColor;
    });
}

void WorldFishingTackleCellView::OnClick(const engine::PointerEvent&) {
    Popup()->OnClickItem(Data());
}
void WorldFishingTackleCellView::OnStar() { Popup()->OnStar(Data()); }

}  // namespace QuveloWorld
