/*
 * Tells the user that coins or vokk are short and leads to the shop or, for coins, to the free
 * chances. isCoin has to be set before OnStart, which picks icon and text by it; Move uses it
 * again for the place in the shop.
 */
#include "module/app/home/store/NotEnoughCoinController.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/application/Links.h"
#include "module/app/bridge/NativeProxyPurchasing.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/home/cards/Card.h"

ENGINE_COMPONENT(NotEnoughCoinController, "NotEnoughCoinController", isCoin, coinIcon, vokkIcon,
                 messageText, freeGetButton, hintChanceText)
ENGINE_CALLS(NotEnoughCoinController, Move, OnMovePlay)

void NotEnoughCoinController::OnStart() {
    PopupBase::OnStart();
    coinIcon->SetActive(isCoin);
    vokkIcon->SetActive(!isCoin);
    messageText->text =
        Localization::Get(isCoin ? "GIFTSHOP_NOT_ENOUGH_COIN" : "GIFTSHOP_NOT_ENOUGH_VOKK");
    freeGetButton->SetActive(isCoin);
    // Cards that aren't loaded count as 0 chances.
    size_t chances = Card::GetCards("PLAY").value_or(Card::List()).size();
    hintChanceText->text = Localization::Get("COMMON_NUM_OF_CHANCES", chances);
}

void NotEnoughCoinController::Move() {
    // The shop may close after this popup has gone, so the popup is checked first. The balances
    // are synced in either case.
    auto closed = [self = engine::Ref(*this)] {
        engine::Log::Info("CreditShopClosed.");
        NativeProxyService::SyncCredit();
        if (self) self->Close(true);
    };
    NativeProxyCreditShop::Open(
        isCoin ? CreditShopInitialPosition::Coin : CreditShopInitialPosition::Vokk,
        Place.empty() ? "notenough" : Place, closed);
}

void NotEnoughCoinController::OnMovePlay() {
    std::string link = "quvelo://HOME/PLAY/LUCKY?preserve=true&place=" + Place;
    // A listener gets the link instead, and then nothing is opened from here.
    if (OnMovePlayListener) return OnMovePlayListener(link);
    Links::OpenWithUrl(link, true);
}
