#pragma once

#include "module/app/home/games/RewardController.h"

/// What the wheel has brought. The user has it once the service has confirmed it; an advert doubles it. True then.
class LuckySpinRewardController : public RewardController {
public:
    static LuckySpinRewardController* Open(int32_t amount);
    void DailyBonusReceive();
    void Double();
    /// Receives it and goes on to the store.
    void OpenInAppPurchasePage();

private:
    void Present(int32_t from, int32_t to);
    void ShowDoubled(bool isDoubled);
    static engine::Routine Receive(engine::Ref<LuckySpinRewardController> self, bool isAdvertising);
    engine::Routine WatchAdvert();
    void FollowAdvert();
    engine::Routine CloseAfter(engine::RoutineHandle earlier);

    int32_t amount_ = 0;
    bool isAdShown_ = false;
    engine::RoutineHandle action_;
};
