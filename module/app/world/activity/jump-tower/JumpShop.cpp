/*
 * Opens the jump shop from its button and decides when a guide points there. Two stored
 * preferences end the two guides for good: one is set when the shop opens, the other by
 * EndPurchaseGuide. In between, needPurchaseGuide_ keeps the pointer up even though the shop was
 * opened.
 */
#include "module/app/world/activity/jump-tower/JumpShop.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/master-data/TowerOfHell.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"
#include "module/app/world/activity/jump-tower/JumpShopPopup.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_COMPONENT(QuveloWorld::JumpShop, "QuveloWorld.JumpShop")

namespace QuveloWorld {

namespace {

/// The shop was opened; something was looked at there while it was pointed at.
const engine::HeldKey shopKey("world.game.jumpgame.shop.guide");
const engine::HeldKey purchaseKey("world.game.jumpgame.purchase.guide");

}  // namespace

void JumpShop::Init() {
    WorldButtonBind::Pressed("JumpShop").Add(*this, [this] { Open(); });
}

void JumpShop::OnMapLoaded() {
    if (WorldFlags::Is(isJumpGame) && NativePreference::GetInt(shopKey) == 0) PointAtButton();
}

void JumpShop::PointAtButton() {
    engine::SceneObject* button = JumpGame::Button("JumpShop");
    // Both guides share one slot, so one that is already up isn't started anew.
    if (button && !guide_.Get()) guide_.Show("Jump/UIFX_Jump_Guide_small", *button);
}

void JumpShop::Open() {
    if (WorldBasePopup::FindActive<Game::JumpShopPopup>()) return;
    auto* popup = WorldBasePopup::Create<Game::JumpShopPopup>(WorldBasePopup::LAYER::MENU);
    if (!popup) return;
    popup->Open();
    // Set only once there is a popup; if none could be made, the guide stays for the next try.
    NativePreference::SetInt(shopKey, 1);
    if (!needPurchaseGuide_) guide_.Clear();
}

void JumpShop::CheckPurchaseGuide() {
    auto* game = Find<JumpGame>();
    auto cheapest = MasterData::TowerOfHellShop::GetMimimumCostItem();
    if (!game || !game->user.items.empty() || NativePreference::GetInt(purchaseKey) != 0) return;
    // Having exactly the price is enough: at a cost of 100, 99 coins end here and 100 go on.
    if (!cheapest || JumpGameUser::Coins() < cheapest->cost) return;
    needPurchaseGuide_ = true;
    PointAtButton();
}

void JumpShop::EndPurchaseGuide() {
    // Without a purchase guide that is due, nothing is stored, so the guide can still come later.
    if (!std::exchange(needPurchaseGuide_, false)) return;
    NativePreference::SetInt(purchaseKey, 1);
    guide_.Clear();
}

}  // namespace QuveloWorld
