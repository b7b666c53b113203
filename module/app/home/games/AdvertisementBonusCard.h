#pragma once

#include "engine/base/Date.h"
#include "module/app/home/cards/CardBase.h"

/// Five adverts a day, with growing pauses between them; the fifth brings coins. The device keeps how far the user is.
class AdvertisementBonusCard : public CardBase {
public:
    std::vector<engine::Ref<engine::Graphic>> progressDots;
    engine::Ref<engine::Label> progressText;

    void OnPrimaryButtonClick() override;
    /// Seconds that the user must still wait.
    static double GetTimeReaming();

protected:
    void UpdateDefaultContents() override;
    engine::Routine ReloadContents() override;

private:
    void UpdateTimerText();
    static engine::Routine Show(engine::Ref<AdvertisementBonusCard> self);
    static engine::Routine Complete(engine::Ref<AdvertisementBonusCard> self, engine::Date began);

    engine::RoutineHandle showing_;
};
