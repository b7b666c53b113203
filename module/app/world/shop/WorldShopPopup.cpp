/*
 * Shows the worlds' shop: shelves of goods as tabs, the open shelf's goods as a list, and the
 * selected one on the avatar. Load fills goods_ and then opens a shelf, mostly by way of
 * tabs->chosen, and ShowTab settles what is selected there and redraws. The screen is drawn from
 * tab_, order_ and selected_, and the rows ask the popup what is selected, so these have to be set
 * before the list is refreshed. Paying is left to the confirm popup, which calls back so that
 * prices and the buy button can be redrawn.
 */
#include "module/app/world/shop/WorldShopPopup.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/avatar/AvatarThumbnail.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/shop/WorldShopController.h"
#include "module/app/world/shop/WorldShopPopupConfirmView.h"

ENGINE_COMPONENT(QuveloWorld::WorldShopPopup, "QuveloWorld.WorldShopPopup", tabs, list, order,
                 orderGroup, nameText, buyButton, preview, tryOn)
ENGINE_CALLS(QuveloWorld::WorldShopPopup, OnClickOrder, OnClickBuy, OnClickCoin, OnClickVokk)
ENGINE_COMPONENT(QuveloWorld::WorldShopTabView, "QuveloWorld.WorldShopTabView", label, mark, badge)
ENGINE_COMPONENT(QuveloWorld::WorldShopPopupCellView, "QuveloWorld.WorldShopPopupCellView",
                 textPrice, coin, vokk, groupPrice, groupCheck)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::RoomController;

namespace {

// A name's place here is its ShopGoods::Tab: ShowTabs and ShowTab cast the plain index, so this
// table and that enum have to keep the same order.
constexpr const char* tabNames[] = {"QW_SHOP_TAB_RECOMMENDED", "QW_SHOP_TAB_VEHICLES",
                                    "QW_SHOP_TAB_ITEMS", "QW_SHOP_TAB_GESTURES",
                                    "QW_SHOP_TAB_POSES"};

struct Sorting {
    QuveloContentOrder order;
    const char* name;
};
// OnClickOrder goes through these in turn, and Refresh looks up the current one without checking
// that it was found, so each value that order_ can take needs its row here.
constexpr Sorting orders[] = {{QuveloContentOrder::New, "QW_SHOP_SORT_NEW"},
                              {QuveloContentOrder::HighPrice, "QW_SHOP_SORT_HIGH"},
                              {QuveloContentOrder::LowPrice, "QW_SHOP_SORT_LOW"}};

}  // namespace

void WorldShopPopup::OnStart() {
    WorldPopupUIController::ClosePanels();
    // Has to come before Load, which opens the first shelf by choosing a tab; if nobody heard
    // that, no goods would be shown.
    tabs->chosen.Add(*this, [this](int tab) { ShowTab(tab); });
    // Nothing is selected yet, so this hides the name and the buy button until goods have arrived.
    ShowSelected();
    TellWhyEmpty(Arrival::Waits);
    engine::Dispatcher::Start(Load(), *this);
    engine::Dispatcher::Start(AskWhatIsOwned(), *this);
}

/// Another device may have bought something since.
engine::Routine WorldShopPopup::AskWhatIsOwned() {
    // Load goes on meanwhile and either may finish first, which is why the button below allows for
    // nothing being selected yet.
    co_await AccountSync::Ask();
    // The rows ask CanBuy again as they are drawn, so a price turns into a check mark for what is
    // owned by now.
    list->Refresh();
    buyButton->SetActive(selected_ && selected_->CanBuy());
}

// Load calls this again with its outcome. The retry given here first goes back to waiting and then
// runs Load once more, so it can be repeated as often as loading fails.
void WorldShopPopup::TellWhyEmpty(Arrival arrival) {
    list->empty->Get<WhyEmpty>()->Tell(arrival, "QW_Gesture_Empty", [this] {
        TellWhyEmpty(Arrival::Waits);
        engine::Dispatcher::Start(Load(), *this);
    });
}

void WorldShopPopup::Close() {
    if (tryOn) DestroyNow(*tryOn);
    WorldBasePopup::Close();
}

void WorldShopPopup::OnDestroy() {
    // Told here rather than in Close, so that it also happens when the popup is destroyed in
    // another way. The room's shop may be gone by then.
    if (auto* shop = RoomController::Find<WorldShopController>()) shop->OnShopClosed();
}

engine::Routine WorldShopPopup::Load() {
    co_await goods_.Load();
    TellWhyEmpty(goods_.HowFar());
    const WorldShopData* wished = goods_.Find(selectedContentId);
    // A copy, set before the shelf is opened, so that ShowTab finds it there and keeps it instead
    // of taking the first goods.
    if (wished) selected_ = *wished;
    ShowTabs();
    // The wished goods' own shelf comes first, then the one already open, then the first: with no
    // tab chosen, Chosen() is negative and becomes 0.
    int tab = wished ? wished->tabIndex : std::max(tabs->Chosen(), 0);
    // Asked again it is open already.
    tabs->Chosen() == tab ? ShowTab(tab) : tabs->Choose(tab);
}

void WorldShopPopup::ShowTabs() {
    std::vector<ShopTab> shown;
    for (size_t i = 0; i < std::size(tabNames); ++i) {
        shown.push_back({WorldLocalization::Get(tabNames[i]), goods_.HasNews(ShopGoods::Tab(i))});
    }
    tabs->Show(std::move(shown), true);
}

void WorldShopPopup::ShowTab(int tab) {
    // A negative index means that no tab is chosen, and there is no shelf to match it.
    if (tab < 0) return;
    tab_ = ShopGoods::Tab(tab);
    if (goods_.HasNews(tab_)) {
        // Marked as seen before the tabs are drawn again, as ShowTabs asks HasNews for their
        // badges; the other way round the badge would stay.
        goods_.SetSeen(tab_);
        ShowTabs();
    }
    auto goods = goods_.Get(tab_, order_);
    // A selection that is also on this shelf is kept; otherwise its first goods are selected. An
    // empty shelf leaves the earlier selection, and what is tried on, as it was.
    bool isHere = selected_ && std::ranges::find(goods, *selected_) != goods.end();
    if (!isHere && !goods.empty()) selected_ = goods.front();
    Refresh();
    ShowSelected();
}

void WorldShopPopup::Refresh() {
    orderGroup->SetActive(tab_ != ShopGoods::Recommended);
    const Sorting& shown = *std::ranges::find(orders, order_, &Sorting::order);
    order->text = WorldLocalization::Get(shown.name);
    auto goods = goods_.Get(tab_, order_);
    auto selected = selected_ ? std::ranges::find(goods, *selected_) : goods.end();
    // Worked out before the goods are moved into the list, since the iterators are of no use
    // afterwards. It is -1 when the selected goods aren't on this shelf.
    int place = selected == goods.end() ? -1 : int(selected - goods.begin());
    list->Show(std::move(goods));
    list->Reveal(place);
}

void WorldShopPopup::OnClickOrder() {
    // Wraps around at the end: from LowPrice, at place 2, next is 3, and 3 % 3 leads back to New
    // at 0.
    size_t next = size_t(std::ranges::find(orders, order_, &Sorting::order) - orders) + 1;
    order_ = orders[next % std::size(orders)].order;
    Refresh();
}

void WorldShopPopup::OnSelected(const WorldShopData& goods) {
    // Copied first, because the rows compare themselves with the popup's selection while the list
    // refreshes.
    selected_ = goods;
    list->Refresh();
    ShowSelected();
}

void WorldShopPopup::ShowSelected() {
    buyButton->SetActive(selected_ && selected_->CanBuy());
    nameText->text = selected_ ? selected_->Name() : "";
    nameText->Object().Parent()->SetActive(selected_.has_value());
    if (!selected_) return;
    if (tryOn) tryOn->Show(*selected_);
    const auto& shop = selected_->shop;
    // Goods without a shop entry bring no camera of their own, so they are seen from this fixed
    // place.
    if (!shop) return preview->Look({0, -0.25F, 2.8F}, false);
    preview->Look({shop->Camera_pos_x, shop->Camera_pos_y, shop->Camera_pos_z}, true,
                  {shop->Camera_rot_x, shop->Camera_rot_y, shop->Camera_rot_z});
}

void WorldShopPopup::OnClickBuy() {
    if (!selected_) return;
    // The purchase may end after this popup has closed, so the callback holds a Ref and looks
    // whether it is still there.
    WorldShopPopupConfirmView::Ask(*selected_, [popup = engine::Ref(*this)] {
        if (!popup) return;
        popup->list->Refresh();
        popup->buyButton->SetActive(popup->selected_ && popup->selected_->CanBuy());
    });
}

void WorldShopPopup::OpenStore(bool vokk) {
    if (auto* shop = RoomController::Find<IWorldShop>()) shop->OpenInAppPurchasePopup(vokk);
}
void WorldShopPopup::OnClickCoin() { OpenStore(false); }
void WorldShopPopup::OnClickVokk() { OpenStore(true); }

// --- Rows ------------------------------------------------------------------------------------------

void WorldShopTabView::RefreshCellView() {
    label->text = Data().name;
    badge->SetActive(Data().hasNews);
}

// Either the price or the check mark is seen, depending on CanBuy. The star is left out on the
// recommended shelf, and where it is shown it takes the place of the content's badge.
void WorldShopPopupCellView::RefreshCellView() {
    auto& tile = *Object().Get<TileView>();
    const QuveloContent& content = Data().content;
    const WorldShopData* selected = Popup() ? Popup()->Selected() : nullptr;
    bool isRecommended =
        Data().shop && Data().shop->recommend > 0 && Data().tabIndex != ShopGoods::Recommended;
    tile.title->text = Data().Name();
    tile.mark->SetActive(selected && selected->content.id == content.id);
    tile.star->SetActive(isRecommended);
    tile.ShowStar(true);
    tile.badge->Show(isRecommended ? "" : content.Badge());
    groupPrice->SetActive(Data().CanBuy());
    groupCheck->SetActive(!Data().CanBuy());
    // Groups the thousands and leaves out fractions: 1200 is shown as 1,200.
    textPrice->text = engine::Format("{0:#,0}", content.price);
    coin->SetActive(!content.isVokk);
    vokk->SetActive(content.isVokk);
    // Goods with info have a picture of their own, found by name; the others are shown as a
    // close-up of the avatar.
    if (Data().info) return tile.LoadPicture("Item/" + Data().info->thumb);
    AvatarThumbnail picture{.asset = content.thumbnail, .look = AvatarThumbnail::CloseUp};
    tile.ShowPicture(picture.asset, [&picture] { return picture.Take(); });
}

void WorldShopPopupCellView::OnClick(const engine::PointerEvent&) { Popup()->OnSelected(Data()); }

}  // namespace QuveloWorld
