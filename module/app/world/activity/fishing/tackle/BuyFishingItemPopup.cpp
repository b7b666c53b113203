/*
 * Sells baits and rods: the popup loads what is offered, a cell passes a click up to it, and the
 * confirm popup answers with a count for the purchase. The shop's answer comes back through a
 * callback, which raises FishingTackle::Changed so that lists and their marks are drawn anew. The
 * popup may have been closed by then, so the callback holds it by a reference that it checks.
 */
#include "module/app/world/activity/fishing/tackle/BuyFishingItemPopup.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/activity/fishing/tackle/WorldFishingItemController.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/shop/IWorldShop.h"

ENGINE_COMPONENT(QuveloWorld::BuyFishingItemPopup, "QuveloWorld.BuyFishingItemPopup", list)
ENGINE_COMPONENT(QuveloWorld::WorldFishingItemCellView, "QuveloWorld.WorldFishingItemCellView",
                 thumbnail, title, cost, iconCoin, iconVokk, selectedMark, badge)
ENGINE_COMPONENT(QuveloWorld::BuyFishingItemConfirmPopup, "QuveloWorld.BuyFishingItemConfirmPopup",
                 iconImage, iconCoin, iconVokk, costText, groupRod, groupBait, title, description,
                 countText)
ENGINE_CALLS(QuveloWorld::BuyFishingItemConfirmPopup, OnMore, OnFewer)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::Extensions;

namespace {

// Called once the shop reports no error, so neither the event nor the toast tells of a purchase
// that failed.
void OnPurchase(const WorldFishingItemData& item, int count) {
    QuveloAnalytics::CustomEvent(
        "qw_stackable_buy", engine::Json::Object().Set("id", item.content.id).Set("count", count));
    WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_PurchaseComplete", item.info->GetName(),
                     count);
    QuveloAnalyticsExtensions::SendAnalytics("quveloworld.fishing.revenue",
                                             {{"type", item.content.isVokk ? "vokk" : "coin"},
                                              {"item", engine::Text::Lower(item.info->item_type)},
                                              {"quantity", std::to_string(count)}},
                                             int(AnalyticsType::Ferrow));
}

}  // namespace

// isCurrent is a function, so the fishing flag is read when it is called and not when the question
// is put together.
WorldBasePopup::End BuyFishingItemPopup::AskForBait() {
    return WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT",
                                  .text = "QW_Popup_LinkShop_NotEnoughBait",
                                  .confirm = "QW_COMMON_CONFIRM_OK",
                                  .cancel = "QW_COMMON_CONFIRM_CANCLE",
                                  .isCurrent = [] { return WorldFlags::Is(isFishingMode); }});
}

// A shop that is already open stays as it is, and the function passed here is then dropped without
// being called. closed_ is set before Open, so that OnClosed finds it however soon it comes.
void BuyFishingItemPopup::Enter(std::function<void()> closed) {
    if (FindActive<BuyFishingItemPopup>()) return;
    auto* popup = Create<BuyFishingItemPopup>(LAYER::MENU);
    if (!popup) return;
    popup->closed_ = std::move(closed);
    popup->Open();
}

void BuyFishingItemPopup::OnClosed() {
    if (closed_) closed_();
}

void BuyFishingItemPopup::OnStart() {
    WorldBasePopup::OnStart();
    // The mark goes with the choice, whatever the service still has to say.
    FishingTackle::Changed().Add(*this, [this] { list->Refresh(); });
    Start(LoadItems());
}

// Runs at the start, again after a purchase, and as the retry that TellWhyEmpty hands over. When
// loading fails it ends before Show, so the list isn't given new items.
engine::Routine BuyFishingItemPopup::LoadItems() {
    TellWhyEmpty(Arrival::Waits);
    auto found = co_await FishingTackle::Load();
    TellWhyEmpty(found ? Arrival::HasCome : Arrival::HasFailed);
    if (!found) co_return;
    std::vector<WorldFishingItemData> items = std::move(*found);
    // A rod that is owned or free goes, while a bait stays however many the user has: with 1
    // owned, a rod is no longer for sale, but more bait can be bought.
    std::erase_if(items, [](const WorldFishingItemData& item) {
        bool isSold = !item.content.isLock && !item.content.isExpired;
        return !isSold || (item.IsRod() && !item.IsForSale());
    });
    // Stable, so items of equal order keep the table's order, in which Load returns them.
    std::ranges::stable_sort(items, {}, [](const auto& item) { return item.info->order; });
    list->Show(std::move(items), true);
}

void BuyFishingItemPopup::TellWhyEmpty(Arrival arrival) {
    list->empty->Get<WhyEmpty>()->Tell(arrival, "QW_Gesture_Empty", [this] { Start(LoadItems()); });
}

void BuyFishingItemPopup::OnClickItem(const WorldFishingItemData& item) { Start(Purchase(item)); }

// Takes the item by value, because the routine goes on after a wait, when the cell's data it was
// started with may have changed.
engine::Routine BuyFishingItemPopup::Purchase(WorldFishingItemData item) {
    auto* popup = Create<BuyFishingItemConfirmPopup>();
    auto* shop = VezeZurozu::Net::RoomController::Find<IWorldShop>();
    if (!popup || !shop) co_return;
    popup->SetItem(item);
    std::optional<int> count = co_await popup->Ask();
    if (!count) co_return;
    // The callback keeps its own copies of item and count, as the routine may have ended before
    // the answer comes. IsForSale asks the account for the quantity anew, so even the copied item
    // tells whether the rod is owned by now.
    shop->StartPurchase(item.content, *count, IWorldShop::Question::None,
                        [item, count, popup = engine::Ref(*this)](const std::string& error) {
                            // The list below this one shows it, too, and may be all that is left.
                            FishingTackle::Changed().Raise();
                            // It may have turned out that the user has it already.
                            if (!error.empty() && item.IsRod() && !item.IsForSale() && popup)
                                popup->Start(popup->LoadItems());
                            // An error gives no toast and no event, and the chosen bait stays.
                            if (!error.empty()) return;
                            OnPurchase(item, *count);
                            // Whoever buys bait as theirs is used up wants to fish with it.
                            if (!item.IsRod() && !FishingTackle::CheckSelectedCount())
                                FishingTackle::Select(item);
                            // A rod is sold once.
                            if (popup) popup->Start(popup->LoadItems());
                        });
}

void WorldFishingItemCellView::RefreshCellView() {
    const WorldFishingItemData& item = Data();
    if (!item.info) return;
    title->text = item.info->GetName();
    cost->text = engine::Format("{0:n0}", item.content.price);
    iconCoin->SetActive(!item.content.isVokk);
    iconVokk->SetActive(item.content.isVokk);
    // Read from the stored choice whenever the cell is refreshed, which is why the popup refreshes
    // its list on Changed.
    selectedMark->SetActive(WorldFishingItemController::IsSelected(item));
    badge->Show(item.content.Badge());
    Extensions::LoadTexture(*thumbnail, item.Picture());
}

void WorldFishingItemCellView::OnClick(const engine::PointerEvent&) {
    if (auto* popup = Object().GetAbove<BuyFishingItemPopup>()) popup->OnClickItem(Data());
}

// --- How many --------------------------------------------------------------------------------------

void BuyFishingItemConfirmPopup::SetItem(const WorldFishingItemData& item) {
    // Set first, since OnSelectItemCount below takes the kind and the price from item_.
    item_ = item;
    groupRod->SetActive(item.IsRod());
    groupBait->SetActive(!item.IsRod());
    title->text = item.info->GetName();
    description->text = WorldLocalization::Get(item.info->localize_disc);
    iconCoin->SetActive(!item.content.isVokk);
    iconVokk->SetActive(item.content.isVokk);
    Extensions::LoadTexture(*iconImage, item.Picture());
    OnSelectItemCount(1);
}

void BuyFishingItemConfirmPopup::OnSelectItemCount(int count) {
    constexpr int most = 99;
    // OnMore at 99 asks for 100 and stays at 99; OnFewer at 1 asks for 0 and stays at 1. A rod is
    // 1 whatever is asked.
    count_ = item_.IsRod() ? 1 : std::clamp(count, 1, most);
    countText->text = std::to_string(count_);
    // The price of all together: 3 baits at 50 show 150.
    costText->text = engine::Format("{0:n0}", item_.content.price * float(count_));
}

}  // namespace QuveloWorld
