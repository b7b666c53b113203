/*
 * Shows what can be achieved in a map, lets the user complete what is cleared and moves the way of
 * rewards on. Show() opens the popup only when the manager has its list; OnStart() then fills it
 * and listens for changes. A tap goes from the cell to Complete() and through the manager to the
 * server, and the answer starts ShowCompleted(), which brings up the reward and then redraws the
 * list and the progress. The records stay with the manager, and the views are filled from them
 * again at each refresh.
 */
#include "module/app/world/quest/WorldAchievementPopup.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Layout.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/state/VariableSetters.h"
#include "module/app/world/quest/WorldAchievementRewardPopup.h"
#include "module/app/world/quest/WorldQuestManager.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldAchievementPopup, "QuveloWorld.WorldAchievementPopup", rewards,
                 quests, textTitle, textEnd, textTimer, tooltipQuest, tooltipReward)
ENGINE_COMPONENT(QuveloWorld::AchievementQuestCellView, "QuveloWorld.AchievementQuestCellView",
                 thumbnail, what, questDoing, questDone, questCompleteButton,
                 textQuestCompleteButton, redDot, disableAlpha, normalButtonColor,
                 normalButtonTextColor, disableButtonColor, disableButtonTextColor)
ENGINE_CALLS(QuveloWorld::AchievementQuestCellView, OnClickComplete)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::Extensions;

namespace {

// Looked up anew each time, and null where the room has no manager. OnStart() stops early in that
// case, so neither the listener nor the clock is set up.
WorldQuestManager* Manager() { return RoomController::Find<WorldQuestManager>(); }

std::string TextOf(const std::string& key, std::string_view usual) {
    return WorldLocalization::Get(key.empty() ? usual : std::string_view(key));
}

const engine::HeldKey rewardHint("AchievementPopupTooltipReward");
const engine::HeldKey questHint("AchievementPopupTooltipQuest");
// Due until ShowOnce() has stored a 1 under the key.
bool IsDue(const engine::Key& hint) { return NativePreference::GetInt(hint) < 1; }

}  // namespace

void WorldAchievementPopup::Show() {
    WorldQuestManager* manager = Manager();
    if (!manager || FindActive<WorldAchievementPopup>()) return;
    // The popup doesn't open by itself once the list has come: the toast tells the user, and a
    // later tap finds it loaded.
    if (!manager->IsAchieveLoaded()) {
        manager->LoadAchievement();
        return WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Quest_Error_NotFoundQuest");
    }
    if (auto* popup = Create<WorldAchievementPopup>(LAYER::MENU)) popup->Open();
}

void WorldAchievementPopup::OnStart() {
    WorldBasePopup::OnStart();
    WorldQuestManager* manager = Manager();
    if (!manager) return;
    textTitle->text = TextOf(manager->Texts().title, "KEY_OT_UI_Title");
    // Progress of a quest changes only the rows here. The way of rewards is drawn anew with a new
    // list; after a completion ShowCompleted() moves it on.
    manager->OnRefresh.Add(*this, [this](const std::string& reason, const std::string&) {
        if (reason == "clear" || reason == "achievementload") Refresh();
        if (reason == "achievementload") rewards->Show();
    });
    engine::Every(*this, 0.5, [this](float) { ShowTime(); }, 0);
    Refresh();
    // They keep their room till the end, so that nothing moves below a finger.
    tooltipQuest->Object().Parent()->SetActive(IsDue(rewardHint) || IsDue(questHint));
    // How far it scrolls depends on the width that the panel gives it.
    engine::LayoutGroup::RebuildNow(Object());
    rewards->Show();
}

void WorldAchievementPopup::OnOpened() { Start(ShowHints()); }

// The second hint waits until the first one has gone. The rows are read only then, because a
// refresh in those seconds can change them. Without a row the quest hint isn't used up and stays
// due for the next opening.
engine::Routine WorldAchievementPopup::ShowHints() {
    co_await ShowOnce(tooltipReward, rewards->LastVisibleReward(), rewardHint);
    auto* view = quests->Object().Get<Quvelo::UI::CollectionView>();
    const auto& rows = view->ActiveCells();
    auto* first = rows.empty() ? nullptr : dynamic_cast<AchievementQuestCellView*>(rows.front());
    if (first) co_await ShowOnce(tooltipQuest, first->questCompleteButton->Object(), questHint);
}

engine::Routine WorldAchievementPopup::ShowOnce(engine::Ref<WorldTooltipView> tooltip,
                                                engine::Ref<engine::SceneObject> target,
                                                engine::Key hint) {
    if (!target || !IsDue(hint)) co_return;
    // Stored before the wait, so a hint counts as shown even if the popup is closed within its
    // five seconds. Without a target the line above has returned, and nothing is stored.
    NativePreference::SetInt(hint, 1);
    tooltip->SetParentConstraint(*target);
    tooltip->Show();
    constexpr double seconds = 5;
    co_await engine::Seconds(seconds);
    tooltip->Hide();
}

void WorldAchievementPopup::OnClosed() {
    if (WorldQuestManager* manager = Manager()) manager->MarkNewAchieveQuests();
}

// Once the active groups are completed the rows are emptied and the text takes their place. With a
// quest left open, isOver is false and the active list isn't empty, so the text is hidden and the
// rows are shown.
void WorldAchievementPopup::Refresh() {
    const Achievements& achieved = Manager()->Achieved();
    const auto& texts = Manager()->Texts();
    bool isAll = achieved.IsAllGroupsCompleted();
    bool isOver = isAll || achieved.IsActiveGroupsCompleted();
    textEnd->text = isAll    ? TextOf(texts.next, "KEY_OT_Quest_next")
                    : isOver ? TextOf(texts.completeAll, "KEY_OT_Quest_end")
                             : TextOf(texts.noQuest, "NO_QUEST");
    textEnd->Object().SetActive(isOver || achieved.Active().empty());
    quests->Show(isOver ? QuestList() : achieved.Active());
}

void WorldAchievementPopup::ShowTime() {
    auto remains = Manager()->AchieveRemainSec();
    textTimer->Object().Parent()->SetActive(remains.has_value());
    if (remains) Extensions::SetTime(*textTimer, int64_t(*remains));
}

// --- Completing ------------------------------------------------------------------------------------

void WorldAchievementPopup::Complete(const QuestPtr& quest,
                                     const engine::Shared<engine::Texture>& picture) {
    // Sets the flag and returns if it was set already, so a second tap sends nothing. Both
    // callbacks must clear it, or the popup would take no further tap.
    if (std::exchange(isAsking_, true)) return;
    // The popup may be gone when the answer comes, so the callbacks test this reference before
    // they use it. A failure is reported even then.
    engine::Ref self(this);
    Manager()->RequestComplete(
        quest,
        [self, quest, picture](const qwpb::ResSetQuestCompleted& told) {
            if (!self) return;
            self->isAsking_ = false;
            if (told.quest().completed()) self->Start(self->ShowCompleted(quest, picture));
        },
        [self](const engine::RpcStatus& status, const std::string& label) {
            if (self) self->isAsking_ = false;
            OnRpcException()(status, label);
        });
}

// Takes its arguments by value, as it goes on after the callback that started it has ended. The
// rows and the progress change after Open() has been awaited, or at once if there is no popup.
engine::Routine WorldAchievementPopup::ShowCompleted(QuestPtr quest,
                                                     engine::Shared<engine::Texture> picture) {
    auto* popup =
        WorldAchievementRewardPopup::Show(picture, WorldLocalization::Get("KEY_OT_Quest_complete"));
    if (popup) co_await popup->Open();
    Refresh();
    rewards->SetProgress(quest->Id());
}

// --- A quest ---------------------------------------------------------------------------------------

void AchievementQuestCellView::SetState(STATE state) {
    // OnClickComplete() goes by this state. CLEAR and COMPLETE share questDone; the red dot is for
    // CLEAR alone, the dimmed colours for COMPLETE alone.
    state_ = state;
    bool isDone = state == STATE::COMPLETE;
    questDoing->SetActive(state == STATE::OPEN);
    questDone->SetActive(state != STATE::OPEN);
    redDot->SetActive(state == STATE::CLEAR);
    what->alpha = isDone ? disableAlpha : 1;
    questCompleteButton->color = isDone ? disableButtonColor : normalButtonColor;
    textQuestCompleteButton->color = isDone ? disableButtonTextColor : normalButtonTextColor;
}

void AchievementQuestCellView::RefreshCellView() {
    QuestCellView::RefreshCellView();
    const WorldQuest& quest = *Data();
    ShowThumbnail();
    // Completion is tested first: such a quest can have its full count as well and would otherwise
    // look as if it could still be claimed.
    SetState(quest.record.reward() || quest.record.completed() ? STATE::COMPLETE
             : quest.IsClear()                                 ? STATE::CLEAR
                                                               : STATE::OPEN);
}

void AchievementQuestCellView::ShowThumbnail() {
    auto row = MasterData::QuestThumbnail::Get(Data()->Id());
    // No row, or a row without a picture, gives an empty type. That hides the picture and keeps a
    // null row from being read below.
    std::string type =
        row && !row->thumbnail.empty() ? engine::Text::Lower(row->thumbnail_type) : "";
    const auto& loadPerson = StringVariableThumbnailSetter::loadThumbnail();
    // A person's picture needs a loader that has been set; without one it stays hidden.
    bool isPerson = type == "npc" && loadPerson;
    thumbnail->Object().SetActive(type == "resource" || isPerson);
    if (type == "resource") Extensions::LoadItem(*thumbnail, row->thumbnail);
    if (isPerson) engine::Dispatcher::Start(loadPerson(row->thumbnail, *thumbnail), *this);
}

void AchievementQuestCellView::OnClickComplete() {
    auto* popup = Object().GetAbove<WorldAchievementPopup>();
    // Only a cleared quest can be completed, so a tap on an open or a completed one does nothing.
    if (!popup || state_ != STATE::CLEAR) return;
    // Hidden or still to come, it has the picture of the quest that stood here before.
    bool isSeen = thumbnail->Object().Active() && thumbnail->color.a > 0;
    popup->Complete(Data(), isSeen ? thumbnail->texture : engine::Shared<engine::Texture>());
}

}  // namespace QuveloWorld
