/*
 * Fills and opens the popup that tells what a scratch card brought, then waits for the user's
 * choice. Texts and icons are set before it opens, and the answer travels back as the popup's
 * result.
 */
#include "module/app/home/games/CurrencyRewardController.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/popup/ResultOf.h"

ENGINE_COMPONENT(CurrencyRewardController, "CurrencyRewardController", coinIcon, vokkIcon,
                 messageText, onceMoreCoinText, oneMoreButton)
ENGINE_CALLS(CurrencyRewardController, OnOneMoreButtonClick)

engine::RoutineOf<bool> CurrencyRewardController::Ask(Credits won, int32_t onceMoreCoin,
                                                      bool isOneMoreShow) {
    auto* popup = TemplateFactory::Instantiate<CurrencyRewardController>();
    // Without a popup the answer is false, as if no further pick were wanted.
    if (!popup) co_return false;
    popup->SetCurrencyText(won.coin, won.vokk);
    popup->onceMoreCoinText->text = engine::Format("{0:#,0}", onceMoreCoin);
    popup->oneMoreButton->SetActive(isOneMoreShow);
    popup->Open();
    co_return co_await ResultOf(popup);
}

void CurrencyRewardController::SetCurrencyText(int32_t coin, int32_t vokk) {
    bool isNothing = coin < 1 && vokk < 1;
    // When neither amount reaches 1, the coin icon's parent is hidden and the icons are left as
    // they are.
    coinIcon->Parent()->SetActive(!isNothing);
    if (isNothing) {
        messageText->text = Localization::Get("SCRATCH_RESULT");
        return;
    }
    coinIcon->SetActive(coin >= 1);
    vokkIcon->SetActive(vokk >= 1);
    // 0 coins and 3 vokk give the vokk sentence; the one with both needs at least 1 of each.
    messageText->text = coin < 1 ? Localization::Get("SCRATCH_CONGRAT_VOKK_GOT", vokk)
                        : vokk < 1
                            ? Localization::Get("SCRATCH_CONGRAT_COIN_GOT", coin)
                            : Localization::Get("SCRATCH_CONGRAT_COIN_AND_VOKK_GOT", coin, vokk);
}
