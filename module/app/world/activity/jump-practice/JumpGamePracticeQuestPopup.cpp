/*
 * Shows the quests of the practice courses, their progress and the reward for finishing them all.
 * JumpPracticeQuests holds the state; the popup reads it anew on each refresh and hands every row
 * to a cell. Refreshes come from the quests, a change of owner and a change of course, since a
 * cell's button depends on all three. Collecting goes back to JumpPracticeQuests, while going to a
 * course is asked of the server directly. A small second popup shows the cash that a reward
 * brought.
 */
#include "module/app/world/activity/jump-practice/JumpGamePracticeQuestPopup.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/widgets/ObservableUIExtension.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/activity/jump-practice/JumpPractice.h"
#include "module/app/world/activity/jump-tower/JumpGameConsts.h"
#include "module/app/world/item/Balance.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeQuestPopup,
                 "QuveloWorld.Game.JumpGamePracticeQuestPopup", textVokk, textCoin, textDesc,
                 textRemainTime, textProgress, progress, imgReward, textRewardCount, rewardRoot,
                 rewardComplete, missions)
ENGINE_CALLS(QuveloWorld::Game::JumpGamePracticeQuestPopup, OnClickGetReward)
ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeQuestPopupItem,
                 "QuveloWorld.Game.JumpGamePracticeQuestPopupItem", bg, textDesc, goComplete,
                 goReward, goClear, imgReward, textRewardCount, textProgressCount, goSelected,
                 goGoto, textStatus)
ENGINE_CALLS(QuveloWorld::Game::JumpGamePracticeQuestPopupItem, OnClickReward, OnClickGoto)
ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeQuestRewardPopup,
                 "QuveloWorld.Game.JumpGamePracticeQuestRewardPopup", cash)

namespace QuveloWorld::Game {

using MasterData::WorldLocalization;
using VezeZurozu::Net::Extensions;

namespace {

// Looked up each time and not kept; null in a room without these quests.
JumpPracticeQuests* Quests() { return RoomController::Find<JumpPracticeQuests>(); }

}  // namespace

void JumpGamePracticeQuestPopup::Show() {
    auto* quests = Quests();
    // The popup isn't even created before the quests' info has arrived, as there would be nothing
    // to fill it with.
    auto* popup = quests && quests->Info() ? Create<JumpGamePracticeQuestPopup>() : nullptr;
    if (popup) popup->Open();
}

void JumpGamePracticeQuestPopup::OnStart() {
    WorldBasePopup::OnStart();
    ObservableUIExtension::ObserveText(
        *textCoin, [] { return Balance::Of(Balance::Coin); }, "{0:n0}");
    ObservableUIExtension::ObserveText(
        *textVokk, [] { return Balance::Of(Balance::Vokk); }, "{0:n0}");
    engine::Every(
        *this, 1,
        [this](float) {
            auto* quests = Quests();
            // The info may be gone while the timer runs; the last text then stays.
            if (!quests || !quests->Info()) return;
            textRemainTime->text = RemainTime(quests->Info()->seasoncleartime());
        },
        0);
    if (Quests()) Quests()->OnRefreshPracticeQuest.Add(*this, [this] { Refresh(); });
    // Another owner, or another course.
    engine::Watch(*this, &JumpPractice::IsOwner, [this](bool) { Refresh(); });
    // Which row counts as "there", and which may offer to go, changes with the course.
    if (auto* practice = RoomController::Find<JumpPractice>()) {
        practice->OnRefresh.Add(*this, [this] { Refresh(); });
    }
}

std::string JumpGamePracticeQuestPopup::RemainTime(double seasonClearTime) {
    constexpr int64_t minute = 60;
    constexpr int64_t hour = 60 * minute;
    constexpr int64_t day = 24 * hour;
    // Servers may say "never".
    constexpr double longest = 9999 * day;
    // Limited before the cast, since turning a double that is too large into an int64_t is
    // undefined. A season that is over gives 0, and "never" gives 9999 days.
    auto left = int64_t(std::min(longest, std::max(0.0, seasonClearTime - Misc::ServerTime())));
    const std::string key = "JumpPractice_Quest_RemainingTime_";
    if (left <= 0) return WorldLocalization::Get(key + "Minute", "00");
    if (left <= minute) return WorldLocalization::Get(key + "Minute", left);
    // Two units are shown, the smaller one cut off and not rounded: 5400 seconds give 1 hour and
    // 30 minutes.
    if (left < day) return WorldLocalization::Get(key + "Hour", left / hour, left % hour / minute);
    // From exactly one day on: 183600 seconds give 2 days and 3 hours.
    return WorldLocalization::Get(key + "Day", left / day, left % day / hour);
}

void JumpGamePracticeQuestPopup::Refresh() {
    // This check also covers ShowSummary, which uses the info without a test of its own.
    if (!Quests() || !Quests()->Info()) return;
    ShowSummary();
    missions->Show(Quests()->Listed(), true);
}

void JumpGamePracticeQuestPopup::ShowSummary() {
    const auto& info = *Quests()->Info();
    // A group without a row in the table keeps the picture and number that are there.
    if (auto all = MasterData::TowerOfTrainingQuestGroupReward::Get(info.groupid())) {
        Extensions::LoadTexture(*imgReward, all->icon);
        textRewardCount->text = std::to_string(all->value);
    }
    int done = info.completequestlist_size();
    int total = info.questlist_size();
    // The reward for all is due when each quest is complete and it hasn't been collected: 5 of 5
    // is due, 4 of 5 isn't, and after collecting it no longer is.
    bool isDue = done >= total && !info.totalreward();
    textProgress->text = std::to_string(done) + " / " + std::to_string(total);
    // Cast before dividing, as whole numbers would give 0 for 3 of 5 instead of 0.6. Without
    // quests the bar is empty and nothing is divided by zero.
    progress->SetValue(total > 0 ? float(done) / float(total) : 0);
    rewardComplete->SetActive(info.totalreward());
    textDesc->text =
        WorldLocalization::Get(info.totalreward() ? "JumpPractice_Quest_Bonus_Completed"
                                                  : "JumpPractice_Quest_Bonus_Desc");
    if (!isDue) return glow_.Clear();
    // Refresh runs often; a glow that is there already is left to play on.
    if (glow_.Get()) return;
    // Round the whole reward, whatever its pivot.
    glow_.Show("Jump/UIFX_Jump_RewardSquare", *rewardRoot,
               [](engine::SceneObject& ring) { engine::UiRect::Of(ring).SetPosition({}); });
}

void JumpGamePracticeQuestPopup::OnClickGetReward() { Quests()->CollectTotal(); }

void JumpGamePracticeQuestPopup::GoTo(const std::string& course) {
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) return;
    // The popup closes once the server has accepted the course. On an error it stays open and only
    // the log tells.
    change_.Ask([&] { return server->SetJumpGamePractice(course); },
                [this](const qwpb::ResSetJumpPracticeKiosk&) { Close(); },
                [](const engine::RpcStatus& status, const std::string&) {
                    Debug::LogErrorFormat("[JumpGame.SetJumpGamePractice] error: {0}",
                                          status.detail);
                });
}

// --- A quest ---------------------------------------------------------------------------------------

void JumpGamePracticeQuestPopupItem::RefreshCellView() {
    const JumpPracticeQuests::Quest& row = Data();
    // A quest needs both its table row and its progress from the server; without either the cell
    // stays untouched.
    const auto* quest = row ? Quests()->Progress(row->quest_id) : nullptr;
    if (!quest) return;
    bool isRewarded = Quests()->IsRewarded(row->quest_id);
    bool isClear = Quests()->IsClear(*quest);
    ShowDescription(*row, isRewarded);
    // A quest is open, clear or rewarded. Open shows the reward alone, clear adds `goClear` to it,
    // and rewarded shows only `goComplete`.
    goComplete->SetActive(isRewarded);
    goReward->SetActive(!isRewarded);
    goClear->SetActive(!isRewarded && isClear);
    bool isCounted = row->ClearType() == MasterData::TowerOfTrainingQuestRow::Type::clear_count;
    bool isOpen = !isRewarded && !isClear;
    // Only a quest that counts clears has a number to show, such as "3/10", and only while it is
    // open. The text is emptied otherwise, so a reused cell doesn't keep an old one.
    textProgressCount->text =
        isOpen && isCounted ? std::to_string(quest->cnt()) + "/" + std::to_string(row->clear_value)
                            : "";
    ShowStatus(*row, isOpen);
    // The reward is hidden by now, so its picture needn't be loaded.
    if (isRewarded) return;
    Extensions::LoadTexture(*imgReward, row->reward_icon);
    textRewardCount->text = std::to_string(row->value);
}

void JumpGamePracticeQuestPopupItem::ShowDescription(const MasterData::TowerOfTrainingQuestRow& row,
                                                     bool isRewarded) const {
    using Look = JumpGameConsts;
    using Type = MasterData::TowerOfTrainingQuestRow::Type;
    auto course = row.Level();
    if (row.ClearType() != Type::none) {
        // Both texts take the same two values, the course's title and `clear_value`, which is a
        // number of clears in one and a time in the other. A course that isn't in the table gives
        // an empty title.
        textDesc->text = WorldLocalization::Get(
            row.ClearType() == Type::clear_count ? "JumpPractice_Quest_Clearcount"
                                                 : "JumpPractice_Quest_Cleartime",
            course ? course->ColorTitleText() : "", row.clear_value);
    }
    textDesc->color = isRewarded ? Look::COLOR_REWARD_TEXT_GET : Look::COLOR_REWARD_TEXT_READY;
    bg->color = isRewarded ? Look::COLOR_REWARD_BG_GET : Look::COLOR_REWARD_BG_READY;
}

void JumpGamePracticeQuestPopupItem::ShowStatus(const MasterData::TowerOfTrainingQuestRow& row,
                                                bool isOpen) const {
    auto* practice = RoomController::Find<JumpPractice>();
    bool isThere = practice && practice->PracticeLevel() == row.level;
    // Only the owner can change the course, and only an open quest is worth going to. A quest that
    // is clear but not collected offers no way there, yet still shows when its course is the
    // present one.
    bool canGo = isOpen && !isThere && JumpPractice::IsOwner();
    goSelected->SetActive(isThere);
    goGoto->SetActive(canGo);
    textStatus->text = isThere ? WorldLocalization::Get("JumpPractice_LevelList_Selection")
                       : canGo ? WorldLocalization::Get("JumpPractice_LevelList_Change")
                               : "";
}

void JumpGamePracticeQuestPopupItem::OnClickReward() { Quests()->Collect(Data()->quest_id); }
void JumpGamePracticeQuestPopupItem::OnClickGoto() {
    // The request belongs to the popup, which has to close afterwards; the cell only passes on its
    // course.
    if (auto* popup = Object().GetAbove<JumpGamePracticeQuestPopup>()) popup->GoTo(Data()->level);
}

// --- What it brings --------------------------------------------------------------------------------

void JumpGamePracticeQuestRewardPopup::Show(const qwpb::CashItem& cash) {
    // Nothing was gained, so there is nothing to announce.
    if (cash.changedcash() <= 0) return;
    auto* popup = Create<JumpGamePracticeQuestRewardPopup>();
    if (!popup) return;
    popup->cash->Show(cash);
    popup->Open();
}

}  // namespace QuveloWorld::Game
