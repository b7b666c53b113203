#pragma once

#include "module/app/home/games/FortuneCards.h"

/// A present that the service has already given: a box to open, or cards of which the user turns one. Until it is seen the
/// balances stay as they were before it. Code outside of the module offers it.
class BonusTimeController : public PopupBase<bool> {
public:
    /// With the balances before it; null for an offer that is neither.
    static BonusTimeController* Offer(QuveloBonusTimeModel offer, Credits before);

    engine::Ref<engine::Graphic> titleImage;
    engine::Ref<engine::Label> title;
    engine::Ref<engine::Label> description;
    engine::Ref<engine::Label> bottomDescription;
    engine::Ref<engine::SceneObject> boxGroup;
    engine::Ref<engine::Graphic> box;
    engine::Ref<FortuneCards> cards;

    void BoxOpenClick();
    void OnDestroy() override;

protected:
    void OnOpened() override;
    /// Who leaves without a look has it all the same, and is told.
    void OnLeave() override;

private:
    void Present(QuveloBonusTimeModel offer);
    static engine::Routine Take(engine::Ref<BonusTimeController> self, int index);

    QuveloBonusTimeModel offer_;
    Credits before_;
    std::optional<CreditsHold> hold_;
    bool isOpened_ = false;
    bool isShown_ = false;
};
