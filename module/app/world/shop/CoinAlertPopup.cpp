/*
 * Tells the user which of the two currencies is short: one flag picks both the icon and the title.
 * Without a popup the caller gets an empty End.
 */
#include "module/app/world/shop/CoinAlertPopup.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/Localization.h"

ENGINE_COMPONENT(QuveloWorld::CoinAlertPopup, "QuveloWorld.CoinAlertPopup", coinIcon, vokkIcon,
                 title)

namespace QuveloWorld {

WorldBasePopup::End CoinAlertPopup::Ask(bool vokk) {
    auto* popup = Create<CoinAlertPopup>();
    if (!popup) return {};
    popup->coinIcon->SetActive(!vokk);
    popup->vokkIcon->SetActive(vokk);
    popup->title->text =
        Localization::Get(vokk ? "QW_GIFTSHOP_NOT_ENOUGH_VOKK" : "QW_GIFTSHOP_NOT_ENOUGH_COIN");
    return popup->Open();
}

}  // namespace QuveloWorld
