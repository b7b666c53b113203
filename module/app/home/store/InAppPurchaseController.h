#pragma once

#include "module/app/home/cards/CardsController.h"
#include "module/app/home/store/InAppPurchaser.h"
#include "module/app/world-network/lobby/OnlineStatusScope.h"

/// The store outside of worlds: packages of currency, places for characters and what else the service offers.
/// Code outside of the module opens it.
class InAppPurchaseController : public PopupBase<bool> {
public:
    static constexpr const char* CARD_ID = "IAP";

    engine::Ref<CardsController> cardsController;
    /// Where the list begins.
    CreditShopInitialPosition initialPosition = CreditShopInitialPosition::None;

protected:
    void OnOpened() override;

private:
    void AskToSignUp();
    engine::Routine Load();
    void MoveToSlot();

    std::optional<OnlineStatusScope> status_;
};
