#pragma once

#include "engine/ui/Layout.h"
#include "module/app/home/cards/CardBase.h"

/// Stands above others: what they are, how long they are there, and a button that brings other ones.
class HeaderCard : public CardBase {
public:
    engine::Ref<engine::LineLayout> contentLayoutGroup;

    float GetCardHeight(const Card& card, float width) const override;
    void OnPrimaryButtonClick() override;
    void Refresh();

protected:
    void UpdateDefaultContents() override;

private:
    void ShowTimeLeft();
    engine::Connection countdown_;
};

/// One large picture.
class FullCard : public CardBase {
public:
    float GetCardHeight(const Card& card, float width) const override;

protected:
    void UpdateDefaultContents() override;
};

/// An advert of the service's own.
class AdvertisementCard : public CardBase {};
