/*
 * Lists the rows of the shop table and shows for each whether the user owns its item. OnStart
 * binds the coin label, has the list refreshed when the game's items change, then hands it the
 * table. A cell looks its item up anew at each refresh and shows either its level or its price. A
 * click opens the confirm popup for the row and ends the guide to the first purchase.
 */
#include "module/app/world/activity/jump-tower/JumpShopPopup.h"

#include "engine/base/Record.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/widgets/ObservableUIExtension.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"
#include "module/app/world/activity/jump-tower/JumpShop.h"
#include "module/app/world/activity/jump-tower/JumpShopConfirmPopup.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpShopPopup, "QuveloWorld.Game.JumpShopPopup", textCoin, list)
ENGINE_COMPONENT(QuveloWorld::Game::JumpShopPopupItem, "QuveloWorld.Game.JumpShopPopupItem", thumb,
                 textName, equipEffect, level, textLevel, cost, textCoin)

namespace QuveloWorld::Game {

using MasterData::TowerOfHellShop;
using MasterData::WorldLocalization;

void JumpShopPopup::OnStart() {
    WorldBasePopup::OnStart();
    ObservableUIExtension::ObserveText(*textCoin, &JumpGameUser::Coins, "{0:n0}");
    if (auto* game = RoomController::Find<JumpGame>()) {
        game->OnItems.Add(*this, [this] { list->Refresh(); });
    }
    list->Show(TowerOfHellShop::All());
}

void JumpShopPopupItem::RefreshCellView() {
    const auto& row = Data();
    auto* game = RoomController::Find<JumpGame>();
    auto* shop = RoomController::Find<JumpShop>();
    // Without the game nobody knows what is owned, so the cell stays as it was. A missing shop
    // merely costs the guide.
    if (!row || !game) return;
    auto owned = game->Owned(row->item_id);
    textName->text = WorldLocalization::Get(row->localize_title);
    equipEffect->SetActive(owned && JumpGame::Worn() == owned->item_level);
    level->SetActive(owned != nullptr);
    cost->SetActive(!owned);
    if (owned) textLevel->text = WorldLocalization::Get("JumpGame_ITEM_Level", owned->level);
    textCoin->text = std::to_string(row->cost);
    VezeZurozu::Net::Extensions::LoadItem(*thumb, row->thumb);

    bool isPointedAt =
        shop && shop->NeedPurchaseGuide() && row == TowerOfHellShop::GetMimimumCostItem();
    // A refresh may come at any time: a ring that no longer belongs here goes, and one already
    // shown isn't started over.
    if (!isPointedAt) return guide_.Clear();
    if (guide_.Get()) return;
    // Round the whole tile, whatever its pivot.
    guide_.Show("Jump/UIFX_Jump_Guide_Large", Object(),
                [](engine::SceneObject& ring) { engine::UiRect::Of(ring).SetPosition({}); });
}

void JumpShopPopupItem::OnClick(const engine::PointerEvent& event) {
    CollectionViewCellOf::OnClick(event);
    if (!Data()) return;
    JumpShopConfirmPopup::Show(Data());
    if (auto* shop = RoomController::Find<JumpShop>()) shop->EndPurchaseGuide();
    guide_.Clear();
}

}  // namespace QuveloWorld::Game
