/*
 * Shows the user's active items as a row of views, each with a gauge of the time left. The list is
 * read afresh from the room's items on every change that concerns the user and also five times a
 * second, so that the gauges run down. A tap on a view is handed to Items with the key it shows.
 */
#include "module/app/world/item/WorldActivatedItemList.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/master-data/Items.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/item/Items.h"

ENGINE_COMPONENT(QuveloWorld::WorldActivatedItemView, "QuveloWorld.WorldActivatedItemView", icon,
                 gauge)
ENGINE_CALLS(QuveloWorld::WorldActivatedItemView, OnClick)
ENGINE_COMPONENT(QuveloWorld::WorldActivatedItemList, "QuveloWorld.WorldActivatedItemList",
                 itemView)

namespace QuveloWorld {

using VezeZurozu::Net::Account;
using VezeZurozu::Net::RoomController;

void WorldActivatedItemView::SetData(const std::string& item) {
    // The exchange stores the new key and gives back the old one. As the list is refreshed all the
    // time, the icon is loaded only when the key differs.
    if (std::exchange(item_, item) == item) return;
    auto row = MasterData::Item::Get(item);
    if (row) VezeZurozu::Net::Extensions::LoadItem(*icon, row->icon);
}

void WorldActivatedItemView::OnClick() {
    if (auto* items = RoomController::Find<Items>()) items->OnClickActivatedItem(item_);
}

void WorldActivatedItemList::OnStart() {
    // Hidden until the first update, and for good if the room has no items.
    for (const auto& view : itemView) view->Object().SetActive(false);
    auto* items = RoomController::Find<IItems>();
    if (!items) return;
    items->OnChanged().Add(*this, [this](const std::string& user) {
        if (Account::IsMe(user)) UpdateItemList();
    });
    constexpr float tick = 0.2F;
    engine::Every(*this, tick, [this](float) { UpdateItemList(); });
}

void WorldActivatedItemList::UpdateItemList() const {
    auto* items = RoomController::Find<IItems>();
    if (!items) return;
    auto active = items->GetActivatedList(Account::id());
    // Oldest first, so a new item joins at the end; with more items than views, the newest are not
    // shown.
    std::ranges::stable_sort(active, {}, &IItems::ActivatedItem::since);
    for (size_t i = 0; i < itemView.size(); ++i) {
        WorldActivatedItemView& view = *itemView[i];
        bool isShown = i < active.size();
        view.Object().SetActive(isShown);
        if (!isShown) continue;
        view.SetData(active[i].key);
        double whole = active[i].until - active[i].since;
        // The share of time left: an item from 100 to 110 has 0.25 at 107.5.
        view.UpdateGauge(float((active[i].until - engine::Time::Real()) / whole));
    }
}

}  // namespace QuveloWorld
