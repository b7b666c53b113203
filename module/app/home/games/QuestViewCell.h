#pragma once

#include <memory>

#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/home/games/PrizeIcon.h"

class QuestController;

/// A quest: what is to do, what it brings, and the button for what comes next.
class QuestViewCell : public Quvelo::UI::CollectionViewCellOf<std::shared_ptr<QuveloQuestModel>> {
public:
    engine::Ref<PrizeIcon> icon;
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::Label> rewardCountText;
    engine::Ref<engine::Label> waitTimeText;
    engine::Ref<engine::SceneObject> skipButton;
    engine::Ref<engine::SceneObject> linkButton;
    engine::Ref<engine::SceneObject> startButton;
    engine::Ref<engine::SceneObject> waitTimeButton;
    engine::Ref<engine::SceneObject> completeButton;
    engine::Ref<engine::SceneObject> rewardedButton;

    bool AlwaysRefreshCell() const override { return true; }
    void RefreshCellView() override;
    void OnLinkClick();
    void OnADSkip();
    void OnStartClick();
    void OnCompleteClick();

private:
    QuestController* Controller() const;
    void ShowReward();
    void ShowButtons();
    /// False when there is nothing to wait for any more.
    bool ShowWaitTime();

    engine::Connection timer_;
};
