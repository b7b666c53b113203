#pragma once

#include "engine/ui/Label.h"
#include "module/app/home/games/CreditBox.h"
#include "module/app/popup/Popup.h"

/// What a scratch card has brought besides its prize. True when the user pays for one more pick.
class CurrencyRewardController : public PopupBase<bool> {
public:
    engine::Ref<engine::SceneObject> coinIcon;
    engine::Ref<engine::SceneObject> vokkIcon;
    engine::Ref<engine::Label> messageText;
    engine::Ref<engine::Label> onceMoreCoinText;
    engine::Ref<engine::SceneObject> oneMoreButton;

    static engine::RoutineOf<bool> Ask(Credits won, int32_t onceMoreCoin, bool isOneMoreShow);
    void SetCurrencyText(int32_t coin, int32_t vokk);
    void OnOneMoreButtonClick() { Close(true); }
};
