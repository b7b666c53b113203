#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/room-common/OneCall.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeRewardPopup.h"
#include "module/app/world/activity/jump-practice/JumpPracticeQuests.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld::Game {

/// The week's quests on the practice courses, with a reward each and one for all of them.
class JumpGamePracticeQuestPopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> textVokk;
    engine::Ref<engine::Label> textCoin;
    engine::Ref<engine::Label> textDesc;
    engine::Ref<engine::Label> textRemainTime;
    engine::Ref<engine::Label> textProgress;
    /// 0 to 1.
    engine::Ref<engine::Slider> progress;
    engine::Ref<engine::Picture> imgReward;
    engine::Ref<engine::Label> textRewardCount;
    /// Glows while the reward for all can be collected.
    engine::Ref<engine::SceneObject> rewardRoot;
    engine::Ref<engine::SceneObject> rewardComplete;
    engine::Ref<WorldList> missions;

    /// Nothing before the server has told of the quests.
    static void Show();
    /// Of a week that ends at that moment.
    static std::string RemainTime(double seasonClearTime);

    void OnStart() override;
    /// The reward for all.
    void OnClickGetReward();
    /// The room's owner puts up the course that a quest is about.
    void GoTo(const std::string& course);

private:
    void Refresh();
    void ShowSummary();

    OneCall change_;
    VezeZurozu::Net::PoolSlot glow_;
};

class JumpGamePracticeQuestPopupItem
    : public Quvelo::UI::CollectionViewCellOf<JumpPracticeQuests::Quest> {
public:
    engine::Ref<engine::Graphic> bg;
    engine::Ref<engine::Label> textDesc;
    /// Rewarded; not yet; and cleared, so that the reward can be collected.
    engine::Ref<engine::SceneObject> goComplete;
    engine::Ref<engine::SceneObject> goReward;
    engine::Ref<engine::SceneObject> goClear;
    engine::Ref<engine::Picture> imgReward;
    engine::Ref<engine::Label> textRewardCount;
    engine::Ref<engine::Label> textProgressCount;
    /// Its course stands in the map; the room's owner can put it there.
    engine::Ref<engine::SceneObject> goSelected;
    engine::Ref<engine::SceneObject> goGoto;
    engine::Ref<engine::Label> textStatus;

    void RefreshCellView() override;
    bool AlwaysRefreshCell() const override { return true; }
    void OnClickReward();
    void OnClickGoto();

private:
    void ShowDescription(const MasterData::TowerOfTrainingQuestRow& row, bool isRewarded) const;
    void ShowStatus(const MasterData::TowerOfTrainingQuestRow& row, bool isOpen) const;
};

/// What one of them has brought.
class JumpGamePracticeQuestRewardPopup : public WorldBasePopup {
public:
    engine::Ref<JumpGamePracticeCash> cash;

    static void Show(const qwpb::CashItem& cash);
};

}  // namespace QuveloWorld::Game
