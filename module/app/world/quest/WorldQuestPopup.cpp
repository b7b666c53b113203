/*
 * Shows the day's quests in a popup and lets the user take the reward of a cleared one. The popup
 * draws its list from the manager on start and again at every refresh the manager announces, so
 * cells hold no truth of their own. A click travels from the cell up to the popup, which asks the
 * manager and lets one request run at a time. Closing the popup marks the quests as seen.
 */
#include "module/app/world/quest/WorldQuestPopup.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world/quest/WorldAchievementRewardPopup.h"
#include "module/app/world/quest/WorldQuestManager.h"

ENGINE_COMPONENT(QuveloWorld::WorldQuestPopup, "QuveloWorld.WorldQuestPopup", textTimer, quests)
ENGINE_COMPONENT(QuveloWorld::WorldQuestCellView, "QuveloWorld.WorldQuestCellView", reward,
                 rewardCount, rewardCountGround, progress, get, done)
ENGINE_CALLS(QuveloWorld::WorldQuestCellView, OnClickReward)

namespace QuveloWorld {

namespace {
WorldQuestManager* Manager() { return RoomController::Find<WorldQuestManager>(); }
}  // namespace

void WorldQuestPopup::OnStart() {
    WorldBasePopup::OnStart();
    WorldQuestManager* manager = Manager();
    if (!manager) return;
    auto show = [this, manager] { quests->Show(manager->Daily().GetViewDailyQuest()); };
    manager->OnRefresh.Add(*this, [show](const std::string&, const std::string&) { show(); });
    show();
    auto remains = [manager] { return manager->RemainSec(); };
    engine::Watch(*this, remains, [this, manager](int seconds) {
        // Until the quests are loaded the timer's text stays as it is.
        if (manager->IsDailyLoaded()) VezeZurozu::Net::Extensions::SetTime(*textTimer, seconds);
    });
}

void WorldQuestPopup::OnClosed() {
    if (WorldQuestManager* manager = Manager()) manager->ClearNewQuestFlag();
}

void WorldQuestPopup::TakeReward(const QuestPtr& quest) {
    // The manager is checked first, so that without one the flag isn't left set. A second click
    // before the answer finds it true and is dropped.
    if (!Manager() || std::exchange(isAsking_, true)) return;
    engine::Ref self(this);
    Manager()->RequestReward(
        quest,
        [self, quest](const qwpb::ResGetReward& told) {
            // The popup may be gone by the time the answer comes.
            if (!self) return;
            self->isAsking_ = false;
            if (!told.quest().questid().empty()) WorldAchievementRewardPopup::Show(quest->Id());
        },
        [self](const engine::RpcStatus& status, const std::string& label) {
            // Failure must free the flag too, or this popup would ignore all further clicks.
            if (self) self->isAsking_ = false;
            OnRpcException()(status, label);
        });
}

// --- A quest ---------------------------------------------------------------------------------------

void WorldQuestCellView::SetState(STATE state) {
    state_ = state;
    progress->SetActive(state == STATE::PROGRESS);
    get->SetActive(state == STATE::GET);
    done->SetActive(state == STATE::DONE);
    const char* ground = state == STATE::GET ? "#5C46FF" : "#323232";
    rewardCountGround->color = *engine::Color::Parse(state == STATE::DONE ? "#00000000" : ground);
    rewardCount->color = *engine::Color::Parse(state == STATE::DONE ? "#CCCCD3" : "#FFFFFF");
}

void WorldQuestCellView::RefreshCellView() {
    QuestCellView::RefreshCellView();
    const WorldQuest& quest = *Data();
    // The reward is checked before clearing: a quest with both is DONE, not offered again.
    SetState(quest.record.reward() ? STATE::DONE : quest.IsClear() ? STATE::GET : STATE::PROGRESS);
    auto row = MasterData::QuestReward::Get(quest.Id());
    rewardCount->text = std::to_string(row ? row->cnt : 0);
    // Without a row the count is 0 and the icon comes from a default row.
    reward->SetRewardIcon(row ? *row : MasterData::QuestRewardRow());
}

void WorldQuestCellView::OnClickReward() {
    if (auto* popup = Object().GetAbove<WorldQuestPopup>()) popup->TakeReward(Data());
}

}  // namespace QuveloWorld
