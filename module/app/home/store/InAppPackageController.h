#pragma once

#include "engine/ui/Label.h"
#include "module/app/home/store/InAppPurchaser.h"

/// An offer that lasts for a while. True when the user has bought it.
class InAppPackageController : public PopupBase<bool> {
public:
    engine::Ref<engine::Label> headerText;
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::Label> descriptionText;
    engine::Ref<engine::Label> expireText;
    engine::Ref<engine::Label> priceText;
    engine::Ref<engine::Label> costPriceText;
    engine::Ref<engine::Graphic> backgroundImage;
    engine::Ref<engine::Graphic> badgeImage;
    engine::Ref<engine::SceneObject> dontShowAgainButton;
    engine::Ref<engine::SceneObject> expireTimeGroup;

    std::string InAppCode;
    /// How long it is offered to this user.
    int64_t AvailableSec = 0;

    // --- True: one was shown, and has closed

    /// The day's package, unless it was bought within a day or isn't wanted this week.
    static engine::RoutineOf<bool> OpenDayPackagePopup();
    /// What the service has chosen for this user.
    static engine::RoutineOf<bool> OpenUserCareProductPopup();

    static bool CanShowPopup(const std::string& code);
    /// False hides the offer for a week; 3 minutes in test modes.
    static void SetCanShowPurchase(const std::string& code, bool canShowPurchase);
    static std::shared_ptr<QuveloCurrencyPackageModel> GetVaildDayPackage();

    void Purchase();
    void WeekDontShowAgain();

    void OnStart() override;

private:
    static engine::RoutineOf<bool> Show(std::string code, int64_t availableSec);
    engine::Routine Load();
    void Present(const QuveloCurrencyPackageModel& package);
    engine::Routine CountDown(engine::Date end, std::string format);
    engine::Routine Buy();

    engine::RoutineHandle buying_;
};
