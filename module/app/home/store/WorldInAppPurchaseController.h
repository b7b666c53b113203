#pragma once

#include "engine/ui/Button.h"
#include "module/app/home/cards/CardsController.h"
#include "module/app/home/store/InAppPurchaser.h"

/// The store inside of worlds: coins and vokks, nothing else.
class WorldInAppPurchaseController : public PopupBase<bool> {
public:
    enum class TAB : int32_t { COIN, VOKK, MAX };

    engine::Ref<CardsController> list;
    /// By tab.
    std::vector<engine::Ref<engine::Toggle>> toggles;

    /// With that tab; null without its template.
    static WorldInAppPurchaseController* Open(TAB tab);
    void SetToggle(TAB tab);
    void OnToggleCoinTab(bool isActive);
    void OnToggleVokkTab(bool isActive);

    void OnStart() override;

private:
    engine::Routine Load();
    void ShowPackages(std::string_view currency);

    bool isReady_ = false;
};
