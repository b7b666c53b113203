/*
 * Shows one item of the jump shop, to be bought, raised a level, put on or taken off. The popup is
 * in one of three types, BUY, OWNED or LEVELUP: Refresh picks it from what the game says is owned,
 * ShowType writes the texts, and ShowButtons and ShowPrice do the buttons. Buying and raising run
 * as orders that outlive the popup, while putting on goes through the game's own shopping call.
 * Changes come back through the game's OnItems, which refreshes the popup.
 */
#include "module/app/world/activity/jump-tower/JumpShopConfirmPopup.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/screen/PriceTag.h"
#include "module/app/orders/Orders.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpShopConfirmPopup, "QuveloWorld.Game.JumpShopConfirmPopup",
                 thumb, equipped, textName, textLevel, textItemEffect, textDesc, levelUp,
                 textBefore, textAfter, levelUpEffect, buttonNo, textNo, buttonYes, fadeYes,
                 textYes, cost, textCost, buttonMax)
ENGINE_CALLS(QuveloWorld::Game::JumpShopConfirmPopup, OnClickNo)

namespace QuveloWorld::Game {

using MasterData::TowerOfHellItem;
using MasterData::WorldLocalization;
using Server = World::RpcManager;

namespace {

// Looked up anew at each use: the user may leave the map while an answer is awaited, and then it
// is null.
JumpGame* Game() { return RoomController::Find<JumpGame>(); }

std::string LevelText(int32_t level) {
    return WorldLocalization::Get("JumpGame_ITEM_Level", level);
}

/// The popup stays as it was, unless only the answer was lost.
VezeZurozu::Net::OnCallFailed LogFailure(std::string call, std::string item) {
    return [call = std::move(call), item = std::move(item)](const engine::RpcStatus& status,
                                                            const std::string&) {
        Debug::LogErrorFormat("[{0}] {1} >> {2}", call, item, status.detail);
        if (VezeZurozu::Net::IsLost(status) && Game()) Game()->OnDoubt.Raise();
    };
}

}  // namespace

void JumpShopConfirmPopup::Show(const MasterData::TowerOfHellShop::Found& shop) {
    auto* popup = Game() ? Create<JumpShopConfirmPopup>() : nullptr;
    if (!popup) return;
    popup->shop_ = shop;
    popup->textName->text = WorldLocalization::Get(shop->localize_title);
    VezeZurozu::Net::Extensions::LoadItem(*popup->thumb, shop->thumb);
    // Either kind of call counts as paying, an order of this popup or the game's call for putting
    // on.
    popup->cost->Get<PriceTag>()->isPaying = [popup] {
        return !popup->buying_.Done() || (Game() && Game()->shopping.Running());
    };
    popup->Refresh();
    Game()->OnItems.Add(*popup, [popup] { popup->Refresh(); });
    popup->Open();
}

void JumpShopConfirmPopup::Refresh() {
    Level owned = Game()->Owned(shop_->item_id);
    if (!owned) return ShowType(TYPE::BUY);
    // The step with the price stays only while there is a higher level. Raised from 1 to 2 of 3,
    // it shows the price of 3; raised to the last, it falls back to OWNED.
    bool rises = type_ == TYPE::LEVELUP && TowerOfHellItem::GetNextLevel(owned->item_level);
    ShowType(rises ? TYPE::LEVELUP : TYPE::OWNED);
}

std::string JumpShopConfirmPopup::Effects(const Level& level) const {
    std::string effects = WorldLocalization::Get(shop_->localize_option1,
                                                 level ? level->item_option_1_display : 0.0F);
    if (shop_->localize_option2.empty()) return effects;
    return effects + "\n" +
           WorldLocalization::Get(shop_->localize_option2,
                                  level ? level->item_option_display_2 : 0.0F);
}

void JumpShopConfirmPopup::ShowType(TYPE type) {
    type_ = type;
    Level owned = Game()->Owned(shop_->item_id);
    // What isn't owned yet is shown with the effects of its first level, or with 0 if the table
    // has none.
    Level shown = owned ? owned : TowerOfHellItem::Get(shop_->item_id, 1);
    bool rises = type == TYPE::LEVELUP;
    // The type has to be asked first, since owned is null for BUY.
    equipped->SetActive(type == TYPE::OWNED && JumpGame::Worn() == owned->item_level);
    textLevel->text = type == TYPE::OWNED ? LevelText(owned->level) : "";
    textItemEffect->text = rises ? "" : Effects(shown);
    textDesc->text = rises ? "" : WorldLocalization::Get("JumpGame_Shop_UI_Desc_ItemRule");
    levelUp->SetActive(rises);
    if (rises) {
        Level next = TowerOfHellItem::GetNextLevel(owned->item_level);
        textBefore->text = LevelText(owned->level) + "\n" + Effects(owned);
        textAfter->text = LevelText(next->level) + "\n" + Effects(next);
    }
    // A type only has to clear the texts it doesn't use; their labels vanish here.
    for (engine::Label* label : {textLevel.Get(), textItemEffect.Get(), textDesc.Get()}) {
        label->Object().SetActive(!label->text.empty());
    }
    ShowButtons(owned);
}

void JumpShopConfirmPopup::ShowButtons(const Level& owned) {
    bool hasNext = owned && TowerOfHellItem::GetNextLevel(owned->item_level);
    buttonNo->SetActive(type_ == TYPE::OWNED);
    // An owned item keeps this button as the way to its next level; at the last level buttonMax
    // stands in its place.
    buttonYes->SetActive(type_ != TYPE::OWNED || hasNext);
    buttonMax->SetActive(type_ == TYPE::OWNED && !hasNext);
    switch (type_) {
        case TYPE::BUY: return ShowPrice("JumpGame_Shop_Button_Buy", shop_->cost);
        case TYPE::LEVELUP: return ShowPrice("JumpGame_Shop_Button_LevelUp", owned->up_cost);
        case TYPE::OWNED: break;
    }
    bool isWorn = JumpGame::Worn() == owned->item_level;
    textNo->text = WorldLocalization::Get(isWorn ? "JumpGame_Shop_Button_Remove"
                                                 : "JumpGame_Shop_Button_Equip");
    // The price comes with the next step.
    ShowPrice("JumpGame_Shop_Button_LevelUp", 0);
}

void JumpShopConfirmPopup::ShowPrice(std::string_view text, int32_t price) {
    constexpr float pale = 0.5F;
    // OnConfirm compares the coins with this, so it must match the price shown. For OWNED it is 0,
    // which also keeps the button from looking pale.
    price_ = price;
    textYes->text = WorldLocalization::Get(text);
    textCost->text = engine::Format("{0:n0}", price);
    cost->SetActive(type_ != TYPE::OWNED);
    // Without a first level in the table BuyItem has nothing to order, so buying looks pale then
    // too, however many coins there are.
    bool canAfford = JumpGameUser::Coins() >= price &&
                     (type_ != TYPE::BUY || TowerOfHellItem::Get(shop_->item_id, 1));
    fadeYes->alpha = canAfford ? 1 : pale;
}

void JumpShopConfirmPopup::OnConfirm() {
    // The first confirmation of an owned item only brings up the price; the second one pays.
    if (type_ == TYPE::OWNED) return ShowType(TYPE::LEVELUP);
    if (JumpGameUser::Coins() < price_) {
        return WorldToast::Show(TOAST_PRESET::NORMAL, "JumpGame_Shop_Toast_ShortJumpCoin");
    }
    type_ == TYPE::BUY ? Buy() : LevelUp();
}

void JumpShopConfirmPopup::OnCancel() {
    type_ == TYPE::LEVELUP ? ShowType(TYPE::OWNED) : WorldBasePopup::OnCancel();
}

namespace {

/// `send` makes the call that brings this level of an item; `take` takes its answer. The log knows it by `name`.
template <typename Make, typename Take>
engine::RoutineOf<Orders::Word> Send(std::string name, Make send, Take take) {
    if (!Static<Server>::Instance()) co_return Orders::Word::Unsent;
    auto told = co_await send(*Static<Server>::Instance());
    if (told) {
        // Lists that are shown anew tell what is worn.
        take(*told);
        if (Game())
            Game()->SetItems({told->itemlist().begin(), told->itemlist().end()}, told->coin());
        co_return Orders::Word::Yes;
    }
    auto status = VezeZurozu::Net::CallFailure(told.Error());
    Debug::LogErrorFormat("{0} >> {1}", name, status.detail);
    // Silence leaves open whether the server has done it, while No means that it has refused.
    co_return VezeZurozu::Net::IsLost(status) ? Orders::Word::Silence : Orders::Word::No;
}

/// The map asks until it is told what the user owns.
engine::RoutineOf<Orders::Found> LookForItem(engine::Json before) {
    // Bring files the order under the level it is to fetch, and that key is read back here.
    const std::string level(before.MemberAt(0).key);
    // Who has left the map is told at the next visit.
    if (!Game()) co_return Orders::Found{Orders::Word::Unsent};
    // Counted before asking, so that an answer that comes at once isn't missed by the wait below.
    const int told = Game()->TimesTold();
    Game()->OnDoubt.Raise();
    co_await engine::Until([told] { return !Game() || Game()->TimesTold() != told; });
    if (!Game()) co_return Orders::Found{Orders::Word::Unsent};
    // Yes says that the question was answered, not that the item is there: if it isn't, come stays
    // empty.
    Orders::Found found{.word = Orders::Word::Yes};
    if (std::ranges::count(Game()->user.items, level) > 0) found.come = {level};
    co_return found;
}

template <typename Make, typename Take>
engine::RoutineOf<bool> Bring(std::string level, std::string name, Make send, Take take) {
    Orders::One order{.kind = Orders::Kind::Use, .look = LookForItem};
    // The level that is to come, not the one that is had: raising "tower_umbrella_1" waits for
    // "tower_umbrella_2".
    order.things.Set(level, nullptr);
    order.make = [name, send, take](const auto&) { return Send(name, send, take); };
    co_return co_await Orders::Make(std::move(order)) == Orders::End::Come;
}

}  // namespace

void JumpShopConfirmPopup::Buy() {
    // Who has gone on meanwhile has it all the same.
    buying_ = engine::Dispatcher::Start(BuyItem(*this, shop_));
}

engine::Routine JumpShopConfirmPopup::BuyItem(engine::Ref<JumpShopConfirmPopup> self,
                                              MasterData::TowerOfHellShop::Found shop) {
    auto buy = [item = shop->item_id](Server& server) { return server.BuyJumpGameItem(item); };
    const std::string name = "[BuyJumpGameItem] item_id:" + shop->item_id;
    // Its name is needed to recognise the purchase among the user's items, so without it nothing
    // is sent.
    const Level first = TowerOfHellItem::Get(shop->item_id, 1);
    if (!first || !co_await Bring(first->item_level, name, buy, [](const auto&) {})) co_return;
    // The toast comes even if the popup has been closed meanwhile; only closing needs it to be
    // there.
    WorldToast::Show(TOAST_PRESET::NORMAL, "JumpGame_Shop_Toast_BuyComplete",
                     WorldLocalization::Get(shop->localize_title));
    if (self) self->Close();
}

void JumpShopConfirmPopup::LevelUp() {
    // Reached from LEVELUP only, so the item is owned and has a next level.
    buying_ =
        engine::Dispatcher::Start(RaiseItem(*this, Game()->Owned(shop_->item_id)->item_level));
}

engine::Routine JumpShopConfirmPopup::RaiseItem(engine::Ref<JumpShopConfirmPopup> self,
                                                std::string item) {
    auto raise = [item](Server& server) { return server.LevelupJumpGameItem(item); };
    // Raising changes the item's name, so what is worn has to be taken from the same answer.
    auto wear = [](const qwpb::ResLevelUpTowerOfHellItem& told) {
        JumpGame::Wear(told.equipitemid());
    };
    const std::string name = "[LevelupJumpGameItem] item_level:" + item;
    const std::string next = TowerOfHellItem::GetNextLevel(item)->item_level;
    if (!co_await Bring(next, name, raise, wear) || !self) co_return;
    // Switching it off first starts the effect again if it is still on from the last raise.
    self->levelUpEffect->SetActive(false);
    self->levelUpEffect->SetActive(true);
}

void JumpShopConfirmPopup::OnClickNo() {
    // The button is there for OWNED only, so there is a level to read.
    std::string item = Game()->Owned(shop_->item_id)->item_level;
    // The same call puts it on and off; the answer says what the user wears now.
    Game()->shopping.Ask([&] { return Static<Server>::Instance()->EquipJumpGameItem(item); },
                         [self = engine::Ref(this)](const qwpb::ResEquipTowerOfHellItem& told) {
                             JumpGame::Wear(told.itemid());
                             // This answer carries no list of items and doesn't pass through
                             // SetItems, so whoever shows what is worn is told here.
                             Game()->OnItems.Raise();
                             if (self) self->Close();
                         },
                         LogFailure("EquipJumpGameItem", "item_level:" + item));
}

}  // namespace QuveloWorld::Game
