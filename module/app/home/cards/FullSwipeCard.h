#pragma once

#include "module/QUVELO.GUI/widgets/SwipeablePage.h"
#include "module/app/home/cards/CardBase.h"

class FullSwipeCard;

/// The pages of a card.
class FullSwipeCardPager : public SwipeablePage<std::shared_ptr<QuveloCardModel>> {
public:
    engine::Ref<FullSwipeCard> fullSwipeCard;

    void SetItemCount(int count, int index);

protected:
    std::shared_ptr<QuveloCardModel> GetData(int index) override;
    bool IsValidIndex(int index) override { return index >= 0 && index < itemCount_; }

private:
    int itemCount_ = 0;
};

class FullSwipeCardPage : public SwipeablePageView<std::shared_ptr<QuveloCardModel>> {
public:
    engine::Ref<engine::Graphic> thumbnailImage;
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::Label> headerText;
    engine::Ref<engine::Label> descriptionText;
    engine::Ref<engine::SceneObject> button;
    engine::Ref<engine::Label> buttonText;

    void RefreshView() override;
    void OnButtonClick();

    /// Ids of those whose button was used; kept on the device, the first 30.
    static std::vector<std::string> LastSeenCards();
    static void SetLastSeenCards(std::vector<std::string> ids);
};

/// Cards that are leafed through. It begins with one that the user hasn't used yet.
class FullSwipeCard : public ReferenceableCardBase<QuveloCardModel> {
public:
    engine::Ref<FullSwipeCardPager> picker;

    /// Null for an index that it doesn't have.
    std::shared_ptr<QuveloCardModel> GetCard(int index) const;

protected:
    void UpdateDefaultContents() override;

private:
    int RecommendedIndex() const;
    std::vector<std::shared_ptr<QuveloCardModel>> cards_;
};
