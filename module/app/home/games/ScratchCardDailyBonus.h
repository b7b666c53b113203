#pragma once

#include "module/app/home/cards/CardBase.h"

/// Leads to the day's wheel as long as there is a bonus to get.
class ScratchCardDailyBonus : public CardBase {
public:
    /// By what is known; the service is asked meanwhile, for the next time.
    bool IsValid(const Card& card) const override;
    void OnPrimaryButtonClick() override;

private:
    static engine::Routine OpenWheel(engine::Ref<::CardsController> list,
                                     std::shared_ptr<Card> card);
};
