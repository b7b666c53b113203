#pragma once

#include "module/QUVELO.API/economy/RewardGameRequests.h"
#include "module/app/home/cards/CardBase.h"

/// A scratch game of a list: what it costs, what it may bring, and when it can be played again.
class ScratchCardItem : public engine::Component {
public:
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::Label> descriptionText;
    engine::Ref<engine::Label> rewardText;
    engine::Ref<engine::Label> costText;
    engine::Ref<engine::SceneObject> advertHint;
    engine::Ref<engine::SceneObject> timePanel;
    engine::Ref<engine::Label> timeText;
    engine::Ref<engine::Graphic> backgroundImage;
    engine::Ref<engine::Graphic> badge;
    engine::Ref<engine::Label> badgeText;

    void SetScratch(std::shared_ptr<QuveloScratchModel> scratch);
    void StartScratch();

    void OnStart() override;

private:
    using Self = engine::Ref<ScratchCardItem>;
    using Game = std::shared_ptr<QuveloScratchModel>;
    void Reload();
    void ShowCost();
    void ShowBadge();
    void ShowTime();
    /// Whether the user may play now, after adverts and questions. Who has left meanwhile may the next time.
    static engine::RoutineOf<bool> MayPlay(Self self, Game game);
    static engine::RoutineOf<bool> EndPause(Game game);
    static engine::Routine Play(Self self, Game game);

    Game scratch_;
    engine::RoutineHandle play_;
};

/// Games below each other.
class ScratchCard : public ReferenceableCardBase<QuveloScratchModel> {
public:
    /// Games may have begun or ended meanwhile.
    bool AlwaysRefreshCell() const override { return true; }
    /// The template's own for each game.
    float GetCardHeight(const Card& card, float width) const override;
    /// Asks for all games of the list at once when they can be played.
    void OnListed(const Card::List& cards) const override;

protected:
    void Show(engine::SceneObject& child,
              const std::shared_ptr<QuveloScratchModel>& scratch) override {
        child.Get<ScratchCardItem>()->SetScratch(scratch);
    }
};
