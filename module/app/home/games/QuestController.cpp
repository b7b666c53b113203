/*
 * Fetches the quest list, shows it with its header and milestones, and follows the time until the
 * next one. Initialize and FollowNextTime both go through Fetch, which sorts the list and hands it
 * to SetData; that stores it in data_, redraws and restarts the countdown. data_ is null until the
 * first good answer, and a failed one leaves the former list in place. Between fetches, Changed
 * and ProgressIncrease write progress into data_ and renew the reward flag in QuveloUserInfo.
 */
#include "module/app/home/games/QuestController.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/OfUser.h"
#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/home/games/FortuneController.h"
#include "module/app/popup/Popup.h"

ENGINE_COMPONENT(QuestController, "QuestController", head, progressBar, middleRewardButton,
                 finalRewardButton, currentProgressText, totalCountText, nextTimeBox, nextTimeText,
                 title, headerTextGroup, collectionView, cellTemplate, why, reset, cards)
ENGINE_CALLS(QuestController, Reset, OnMiddleRewardClick, OnFinalRewardClick, OpenCards)

using namespace Quvelo::Services;
using engine::Date;

namespace {

/// As it stands in the preferences.
engine::OfUser<std::optional<Date>> refreshTime;

// The user's id is part of the key, so accounts on the same device keep separate times.
const engine::HeldKey refreshed("QUEST_REFRESH_TIME_{0}");
engine::Key RefreshKey() { return refreshed.Of(QuveloUserInfo::Instance().userId); }

void SetQuestRefreshTime(Date time) {
    *refreshTime = time;
    engine::Preferences::SetText(RefreshKey(), std::to_string(time.Ticks()));
}

// A lower rank stands higher in the list: rewards to collect first, then running waits, then open
// quests, then the rest.
int RankOf(const QuveloQuestModel& quest) {
    switch (quest.QuestState()) {
        case QuestStateType::COMPLETED: return 0;
        case QuestStateType::STARTING: return 1;
        case QuestStateType::ACTIVATED: return 2;
        default: return 3;
    }
}

/// These are the first steps: others follow as soon as they are done.
bool IsFirstStep(const QuveloQuestModel& quest) {
    return quest.questCode == "T_A_01_N" || quest.questCode == "T_B_01_N";
}

}  // namespace

Date QuestController::QuestRefreshTime() {
    if (!*refreshTime) {
        // Read once per user and then kept in memory. A missing or unreadable text counts as 0
        // ticks.
        auto ticks = engine::Text::Read<int64_t>(engine::Preferences::Text(RefreshKey()));
        *refreshTime = Date::OfTicks(ticks.value_or(0), Date::Zone::Utc);
    }
    return **refreshTime;
}

// --- The list --------------------------------------------------------------------------------------

void QuestController::OnStart() {
    cellTemplate->Object().SetActive(false);
    // Whoever comes back from the cards, by whatever way, has turned one or not.
    engine::Watch(*this, Popup::ActivePopup, [this](Popup*) { ShowCorner(); });
    Prize::Changed().Add(*this, [this] { ShowCorner(); });
}

// Cards and reset share one place, so at most one is active: cards while a turn is earned,
// otherwise reset, and that only in INHOUSE mode.
void QuestController::ShowCorner() {
    using Mode = QuveloRuntimeSettings::RuntimeServiceMode;
    const bool isForTesters = QuveloRuntimeSettings::Active().runtimeMode == Mode::INHOUSE;
    const bool mayTurn = FortuneController::Turn().IsEarned();
    cards->SetActive(mayTurn);
    reset->SetActive(isForTesters && !mayTurn);
}

void QuestController::OpenCards() { PopupExtensions::OpenPopuphPage<FortuneController>(); }

void QuestController::Initialize() {
    if (!isFetching_) engine::Dispatcher::Start(FetchWithNotice(), *this);
}

engine::Routine QuestController::FetchWithNotice() {
    auto loading = Loading::Create();
    TellWhyEmpty(Arrival::Waits);
    bool isThere = co_await Fetch();
    TellWhyEmpty(isThere ? Arrival::HasCome : Arrival::HasFailed);
    if (!isThere) Toast::Show(Toast::Type::Error, Localization::Get("QUEST_ERROR_NO_REASON"));
}

/// Quests that were there before stay.
void QuestController::TellWhyEmpty(Arrival arrival) {
    // It would stand behind the sign for loading, which says the same.
    why->Object().SetActive(!data_ && arrival != Arrival::Waits);
    why->Tell(arrival, "QW_Gesture_Empty", [this] { Initialize(); });
}

engine::RoutineOf<bool> QuestController::Fetch() {
    isFetching_ = true;
    auto answer = co_await QuveloServiceManager::QuestListRequest();
    // Cleared right after the wait, before any return: left set, it would block Initialize and
    // FollowNextTime from then on.
    isFetching_ = false;
    auto data = answer.isSuccess() ? answer.Value() : nullptr;
    // An empty list counts as failure. So data_, once set, has a first quest, which RunMilestone
    // relies on.
    if (!data || data->questViews.empty()) co_return false;
    // Stable, so the service's order holds within a rank: ACTIVATED, COMPLETED, STARTING,
    // COMPLETED becomes second, fourth, third, first.
    std::ranges::stable_sort(data->questViews, {}, RankOf);
    // Has to come before SetData, which reads the remaining time for the stored moment, the header
    // and the countdown.
    if (std::ranges::any_of(data->questViews, IsFirstStep)) data->nextQuestTime = -10000;
    SetData(std::move(data));
    co_return true;
}

void QuestController::SetData(std::shared_ptr<QuveloQuestReponseModel> data) {
    data_ = std::move(data);
    // Stored as a moment, not a duration: two hours left at 10:00 UTC gives 12:00 UTC.
    SetQuestRefreshTime(Date::UtcNow() + data_->ReamingTime());
    collectionView->SetDelegate(this);
    UpdateHeader();
    // If FollowNextTime called Fetch, this stops the very routine that led here. Its successor
    // goes on from pause_, which survives as a field.
    nextTime_.Stop();
    nextTime_ = engine::Dispatcher::Start(FollowNextTime(), *this);
}

int QuestController::GetNumberOfCells(Quvelo::UI::CollectionViewBase&) {
    return data_ ? int(data_->questViews.size()) : 0;
}

Quvelo::UI::CollectionViewCell* QuestController::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int) {
    auto* cell = scroller.GetCellView(*cellTemplate);
    cell->Object().SetActive(true);
    // Shares ownership of the whole list but points to one quest, so cells and routines keep the
    // list alive. The vector mustn't grow or be sorted while such pointers exist; Fetch sorts
    // before handing it over.
    cell->SetData(Quest(data_, &data_->questViews[size_t(dataIndex)]));
    return cell;
}

// --- The header ------------------------------------------------------------------------------------

bool QuestController::IsTutorial(const QuveloQuestModel& quest) {
    const QuestGroup group = quest.QuestGroup();
    return group == QuestGroup::T1 || group == QuestGroup::T2;
}
bool QuestController::IsTutorial() const {
    return data_ && !data_->questViews.empty() && IsTutorial(data_->questViews[0]);
}

// Needs data_, which is dereferenced without a check.
void QuestController::UpdateHeader() {
    head->SetActive(true);
    headerTextGroup->padding.w = IsTutorial() ? 10 : 0;
    title->text = Localization::Get(IsTutorial() ? "QUEST_TITLE_TUTORIAL" : "QUEST_TITLE_DAILY");
    ShowNextTime();
    middleRewardButton->Object().SetActive(!data_->middleReward.questPhase.empty());
    middleRewardButton->Show(data_->middleReward,
                             Localization::Get("QUEST_COMPLETED_FOUR", TotalQuestCount() / 2));
    finalRewardButton->Show(data_->finalReward, Localization::Get("QUEST_COMPLETED_ALL"));
    // At least 1, so the bar keeps a range even when the count is 0.
    progressBar->most = float(std::max(TotalQuestCount(), 1));
    progressBar->SetValue(float(CompleteCount()));
    currentProgressText->text = std::to_string(CompleteCount());
    totalCountText->text = std::to_string(TotalQuestCount());
    UpdateHasQuestReward();
}

void QuestController::ShowNextTime() {
    engine::TimeSpan left = data_->ReamingTime();
    nextTimeBox->SetActive(!IsTutorial() && left > engine::TimeSpan());
    bool isDone = data_->finalReward.QuestState() == QuestStateType::REWARDED;
    // 3725 seconds give 01, 02 and 05. Hours don't wrap at a day: 90000 seconds give 25.
    auto seconds = int(left.TotalSeconds());
    nextTimeText->text = Localization::Get(
        isDone ? "QUEST_FORTUNE_TILL" : "QUEST_FORTUNE_TIME_LEFT",
        engine::Format("{0:00}", seconds / 3600), engine::Format("{0:00}", seconds / 60 % 60),
        engine::Format("{0:00}", seconds % 60));
}

/// When the time is up, the service is asked once, and then ever more rarely until it has others.
engine::Routine QuestController::FollowNextTime() {
    constexpr double least = 10;
    constexpr double most = 600;
    // A list with more than ten seconds left ends the series of retries. With less, the pause is
    // kept, so short or expired times don't restart it.
    if (data_->ReamingTime().TotalSeconds() > least) pause_ = 0;
    // These have no end, unless the service was asked a moment too early for others.
    bool isOver = data_->ReamingTime() <= engine::TimeSpan();
    // Over with no pause means that no countdown ran before, so there is nothing to wait for. Over
    // with a pause means that a retry brought an expired list, and asking goes on.
    if (IsTutorial() || (isOver && pause_ == 0)) co_return;
    while (data_->ReamingTime() > engine::TimeSpan()) {
        // The countdown goes on while the screen is inactive; just the drawing is left out.
        if (Active()) ShowNextTime();
        co_await engine::Seconds(1);
    }
    nextTimeBox->SetActive(false);
    while (true) {
        co_await engine::RealSeconds(pause_);
        co_await engine::Until([this] { return Active() && !isFetching_; });
        // Raised before Fetch, because a good answer starts a new routine that reads it. From 0
        // the pauses run 10, 20, 40 and so on up to 320, then stay at 600.
        pause_ = std::clamp(pause_ * 2, least, most);
        co_await Fetch();
    }
}

void QuestController::UpdateHasQuestReward() const {
    // OnDestroy also calls this, perhaps before any list has come; the user's values then stay as
    // they were.
    if (!data_) return;
    auto isReady = [](const auto& each) { return each.QuestState() == QuestStateType::COMPLETED; };
    QuveloUserInfo& user = QuveloUserInfo::Instance();
    user.questCount = data_->questCount;
    user.questRewardedCount = data_->rewardedQuest;
    user.hasQuestReward = std::ranges::any_of(data_->questViews, isReady) ||
                          isReady(data_->middleReward) || isReady(data_->finalReward);
}

void QuestController::ProgressIncrease() {
    // Capped, so the count can't pass the total.
    if (CompleteCount() < TotalQuestCount()) ++data_->rewardedQuest;
    auto complete = [this](QuestRewardModel& reward, int32_t count) {
        if (reward.QuestState() != QuestStateType::ACTIVATED || CompleteCount() < count)
            return false;
        reward.SetQuestState(QuestStateType::COMPLETED);
        return true;
    };
    // One call completes at most one milestone. With 8 quests, the fourth reward completes the
    // middle one; at the eighth that is no longer ACTIVATED, so the final one gets its turn.
    if (TotalQuestCount() > 0 && !complete(data_->middleReward, TotalQuestCount() / 2))
        complete(data_->finalReward, TotalQuestCount());
    UpdateHeader();
}

void QuestController::Changed(const Quest& quest, QuestStateType state) {
    // The state is set first, since the cells and the reward flag are both renewed from it. The
    // counters are left to ProgressIncrease.
    quest->SetQuestState(state);
    collectionView->RefreshActiveCellViews();
    UpdateHasQuestReward();
}
