#pragma once

#include "engine/base/Key.h"
#include "engine/ui/Mask.h"
#include "module/app/world/quest/AchievementRewardsView.h"
#include "module/app/world/quest/QuestRows.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldTooltipView.h"

namespace QuveloWorld {

/// What can be achieved in this map: the way through it with its rewards, and what to do next.
class WorldAchievementPopup : public WorldBasePopup {
public:
    engine::Ref<AchievementRewardsView> rewards;
    engine::Ref<QuestRows> quests;
    engine::Ref<engine::Label> textTitle;
    /// In place of the list: all is done, all of this map is done, or there is nothing.
    engine::Ref<engine::Label> textEnd;
    engine::Ref<engine::Label> textTimer;
    /// Each is shown once on a device.
    engine::Ref<WorldTooltipView> tooltipQuest;
    engine::Ref<WorldTooltipView> tooltipReward;

    /// When they couldn't be loaded yet, the user hears so, and they are asked for again.
    static void Show();
    /// The user confirms what he has achieved.
    void Complete(const QuestPtr& quest, const engine::Shared<engine::Texture>& picture);

    void OnStart() override;

protected:
    void OnOpened() override;
    void OnClosed() override;

private:
    void Refresh();
    void ShowTime();
    /// One after the other.
    engine::Routine ShowHints();
    static engine::Routine ShowOnce(engine::Ref<WorldTooltipView> tooltip,
                                    engine::Ref<engine::SceneObject> target, engine::Key hint);
    engine::Routine ShowCompleted(QuestPtr quest, engine::Shared<engine::Texture> picture);

    bool isAsking_ = false;
};

class AchievementQuestCellView : public QuestCellView {
public:
    /// Not met yet; met, so that the user can confirm it; confirmed.
    enum class STATE : int32_t { NONE, OPEN, CLEAR, COMPLETE };
    engine::Ref<engine::Picture> thumbnail;
    /// Picture and texts, which fade when it is confirmed.
    engine::Ref<engine::Fade> what;
    engine::Ref<engine::SceneObject> questDoing;
    engine::Ref<engine::SceneObject> questDone;
    engine::Ref<engine::Graphic> questCompleteButton;
    engine::Ref<engine::Label> textQuestCompleteButton;
    engine::Ref<engine::SceneObject> redDot;
    float disableAlpha = 0.5F;
    engine::Color normalButtonColor, normalButtonTextColor;
    engine::Color disableButtonColor, disableButtonTextColor;

    STATE State() const { return state_; }
    void RefreshCellView() override;
    void OnClickComplete();

private:
    void SetState(STATE state);
    void ShowThumbnail();

    STATE state_ = STATE::NONE;
};

}  // namespace QuveloWorld
