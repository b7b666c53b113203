/*
 * Fills the popups that ask before something is bought. Both Create methods go the same way: they
 * get a popup of their own class for the layer, give up with null if there is none, then set the
 * content and the price. SetPrice is shared by both.
 */
#include "module/app/world/screen/BuyConfirmPopup.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"

ENGINE_RECORD(QuveloWorld::BuyConfirmPopup, price, coin, vokk)
ENGINE_COMPONENT(QuveloWorld::BuyActionConfirmPopup, "QuveloWorld.BuyActionConfirmPopup")
ENGINE_COMPONENT(QuveloWorld::BuyGestureConfirmPopup, "QuveloWorld.BuyGestureConfirmPopup")

namespace QuveloWorld {

void BuyConfirmPopup::SetPrice(float amount, bool isVokk) {
    price->text = engine::Format("{0:n0}", amount);
    // Both signs are set each time, in opposite ways, so a popup that gets another price never
    // shows two currencies.
    coin->SetActive(!isVokk);
    vokk->SetActive(isVokk);
}

BuyActionConfirmPopup* BuyActionConfirmPopup::Create(const Content& content,
                                                     const QuveloContent& bought, LAYER layer) {
    auto* popup = WorldBasePopup::Create<BuyActionConfirmPopup>(layer);
    // Null goes on to the caller, who has to check for it before using the popup.
    if (!popup) return nullptr;
    popup->SetContent(content);
    popup->SetPrice(bought.price, bought.isVokk);
    return popup;
}

BuyGestureConfirmPopup* BuyGestureConfirmPopup::Create(const Content& content, float coins,
                                                       LAYER layer) {
    auto* popup = WorldBasePopup::Create<BuyGestureConfirmPopup>(layer);
    if (!popup) return nullptr;
    popup->SetContent(content);
    popup->SetPrice(coins, false);
    return popup;
}

}  // namespace QuveloWorld
