#pragma once

#include "module/app/home/cards/CardBase.h"
#include "module/app/home/store/InAppPurchaser.h"

/// A package of coins or vokks, and the button that buys it.
class IAPCardItem : public engine::Component {
public:
    engine::Ref<engine::Label> valueText;
    engine::Ref<engine::Label> priceText;
    engine::Ref<engine::Graphic> priceRectangle;
    engine::Ref<engine::Graphic> thumbnail;
    engine::Ref<engine::SceneObject> coinIcon;
    engine::Ref<engine::SceneObject> vokkIcon;
    engine::Ref<engine::SceneObject> roundBadge;
    engine::Ref<engine::Graphic> roundBadgeRing;
    engine::Ref<engine::Label> badgeText;
    engine::Ref<engine::Label> bonusDescriptionText;
    engine::Ref<engine::Graphic> badge;

    void SetContent(std::shared_ptr<QuveloCurrencyPackageModel> content);
    void Purchase();
    /// A package that can be bought once gives way to the ordinary one when the user has it.
    void Reload();

private:
    void ShowAmount();
    void ShowBadges();
    engine::Routine Buy();

    std::shared_ptr<QuveloCurrencyPackageModel> content_;
    QuveloCurrencyPackageModel shown_;
    engine::RoutineHandle buying_;
};

/// Packages beside each other.
class IAPCard : public ReferenceableCardBase<QuveloCurrencyPackageModel> {
public:
    bool AlwaysRefreshCell() const override { return true; }
    /// As many rows as its packages take.
    float GetCardHeight(const Card& card, float width) const override;

protected:
    void Show(engine::SceneObject& child,
              const std::shared_ptr<QuveloCurrencyPackageModel>& package) override;
    engine::Routine ReloadContents() override;
};

/// Sells the next place for a character, which the service names.
class IAPSlotCard : public ReferenceableCardBase<QuveloCurrencyPackageModel> {
public:
    bool IsValid(const Card& card) const override;
    void OnPrimaryButtonClick() override;

protected:
    void UpdateDefaultContents() override;
    engine::Routine ReloadContents() override;

private:
    engine::Routine Buy();

    std::string next_;
    engine::RoutineHandle buying_;
};

/// What the law wants to be said; folded until somebody wants to read it.
class IAPLegalNoticeCard : public CardBase {
public:
    engine::Ref<engine::SceneObject> contentPanel;
    engine::Ref<engine::SceneObject> foldButton;

    void OnPrimaryButtonClick() override { UpdateLayout(true); }
    void Fold() { UpdateLayout(false); }

protected:
    void UpdateDefaultContents() override;

private:
    void UpdateLayout(bool isExpanded);
};
