#pragma once

#include "engine/base/Date.h"
#include "module/app/home/cards/CardBase.h"
#include "module/app/home/store/InAppPurchaser.h"

/// An offer that lasts for a while, on a card.
class IAPOfferCard : public ReferenceableCardBase<QuveloCurrencyPackageModel> {
public:
    engine::Ref<engine::Label> timeText;
    engine::Ref<engine::SceneObject> timeGroup;
    engine::Ref<engine::Graphic> badge;
    /// Turns while the service is asked.
    engine::Ref<engine::SceneObject> loadingView;

protected:
    using Package = QuveloCurrencyPackageModel;

    void Present(const QuveloCurrencyPackageModelBase& package, const std::string& price);
    /// Until that moment.
    engine::Routine CountDown(engine::Date end, std::string format);
    std::shared_ptr<Package> First() const;
};

/// Once a day, with a box of chance that the service prepares; who buys the package gets another one.
class IAPPackageCard : public IAPOfferCard {
public:
    void OnPrimaryButtonClick() override;
    /// What is known of the day's offers, for another user or day.
    static void clearCache();

protected:
    engine::Routine ReloadContents() override;

private:
    void ShowOffer();
    static engine::RoutineOf<bool> Cook(std::string code, bool isAfterPurchase);
    static engine::Routine Buy(engine::Ref<IAPPackageCard> self, std::shared_ptr<Package> package);
    static engine::Routine OpenBox(engine::Ref<IAPPackageCard> self, std::string code);

    engine::RoutineHandle action_;
};

/// What the service offers a new user; without an offer the card goes.
class IAPNDUPackageCard : public IAPOfferCard {
public:
    bool IsValid(const Card& card) const override;
    void OnPrimaryButtonClick() override;

protected:
    engine::Routine ReloadContents() override;

private:
    engine::Routine Buy();
    void RemoveCard(const std::shared_ptr<Card>& row);

    std::string product_;
    engine::RoutineHandle buying_;
};
