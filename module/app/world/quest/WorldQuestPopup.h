#pragma once

#include "module/app/master-data/RewardIcon.h"
#include "module/app/world/quest/QuestRows.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// The quests of the day, their rewards, and how long the day lasts.
class WorldQuestPopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> textTimer;
    engine::Ref<QuestRows> quests;

    /// What the quest has brought is the user's.
    void TakeReward(const QuestPtr& quest);

    void OnStart() override;

protected:
    void OnClosed() override;

private:
    bool isAsking_ = false;
};

class WorldQuestCellView : public QuestCellView {
public:
    /// Under way; its reward can be taken; was taken.
    enum class STATE : int32_t { NONE, PROGRESS, GET, DONE };
    engine::Ref<MasterData::RewardIcon> reward;
    engine::Ref<engine::Label> rewardCount;
    engine::Ref<engine::Graphic> rewardCountGround;
    engine::Ref<engine::SceneObject> progress;
    engine::Ref<engine::SceneObject> get;
    engine::Ref<engine::SceneObject> done;

    STATE State() const { return state_; }
    void RefreshCellView() override;
    void OnClickReward();

private:
    void SetState(STATE state);

    STATE state_ = STATE::NONE;
};

}  // namespace QuveloWorld
