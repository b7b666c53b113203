/*
 * Shows one quest in the list and passes its clicks to the `QuestController` above it.
 * `RefreshCellView` is the way in: it writes title and reward, then `ShowButtons` picks the
 * buttons from state and type. A running wait starts a timer that ticks each second and comes back
 * through `RefreshCellView` when the time is up. The quest is shared, so a state set here is seen
 * by whoever else holds it.
 */
#include "module/app/home/games/QuestViewCell.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/app/home/games/QuestController.h"

ENGINE_COMPONENT(QuestViewCell, "QuestViewCell", icon, titleText, rewardCountText, waitTimeText,
                 skipButton, linkButton, startButton, waitTimeButton, completeButton,
                 rewardedButton)
ENGINE_CALLS(QuestViewCell, OnLinkClick, OnADSkip, OnStartClick, OnCompleteClick)

using namespace Quvelo::Services;

// Looked up at each click; the cell has to hang below a `QuestController` by then.
QuestController* QuestViewCell::Controller() const { return Object().GetAbove<QuestController>(); }
void QuestViewCell::OnLinkClick() { Controller()->FollowLink(Data()); }
void QuestViewCell::OnADSkip() { Controller()->Skip(Data(), "skipsubquestvideo"); }
void QuestViewCell::OnStartClick() { Controller()->StartWaiting(Data()); }
void QuestViewCell::OnCompleteClick() { Controller()->TakeReward(Data()); }

void QuestViewCell::RefreshCellView() {
    // Comes before the check for data: a tick left over from the last quest would read a quest
    // that is gone or another one.
    timer_.End();
    if (!Data()) return;
    const QuveloQuestModel& quest = *Data();
    titleText->text = quest.title;
    // A single condition needs no counter. With 5 met of 3 needed the title ends in (3/3).
    if (quest.conditionCount > 1) {
        titleText->text +=
            engine::Format("({0}/{1})", std::min(quest.conditionCount, quest.currentConditionCount),
                           quest.conditionCount);
    }
    ShowReward();
    ShowButtons();
}

void QuestViewCell::ShowReward() {
    constexpr int32_t many = 50;
    const QuveloQuestModel& quest = *Data();
    RewardType type = quest.RewardType();
    bool isCurrency = type == RewardType::VOKK || type == RewardType::COIN;
    // An amount is shown for plain currency alone; a picture of its own or an item hides it.
    rewardCountText->Object().SetActive(quest.thumbnail.empty() && isCurrency);
    rewardCountText->text = NumberExtensions::ToCurrencyString(quest.rewardCount);
    if (!quest.thumbnail.empty()) {
        icon->ShowPicture(quest.thumbnail);
    } else if (isCurrency) {
        icon->ShowCurrency(type, quest.rewardCount > many);
    } else {
        icon->ShowPicture(quest.rewardItems.empty() ? "" : quest.rewardItems[0].thumbnail);
    }
}

void QuestViewCell::ShowButtons() {
    QuestStateType state = Data()->QuestState();
    bool isWaiting = Data()->QuestType() == QuestType::WAITTIME;
    bool isAdvert = Data()->QuestType() == QuestType::ADVERTISING;
    bool isOpen = state == QuestStateType::ACTIVATED;
    bool isRunning = state == QuestStateType::STARTING && isWaiting;
    // The wait ran out before the service was asked again. With COMPLETED set, `isRunning` is
    // false in the second call, so it calls itself once at most.
    if (isRunning && !ShowWaitTime()) {
        Data()->SetQuestState(QuestStateType::COMPLETED);
        return ShowButtons();
    }
    if (isRunning) {
        timer_ = engine::Every(*this, 1, [this](float) {
            // The refresh ends this timer and gets to COMPLETED through the branch above.
            if (!ShowWaitTime()) RefreshCellView();
        });
    }
    skipButton->SetActive((isOpen && !isAdvert) || isRunning);
    linkButton->SetActive(isOpen && !isWaiting);
    startButton->SetActive(isOpen && isWaiting);
    waitTimeButton->SetActive(isRunning);
    completeButton->SetActive(state == QuestStateType::COMPLETED);
    rewardedButton->SetActive(state == QuestStateType::REWARDED);
}

bool QuestViewCell::ShowWaitTime() {
    engine::TimeSpan left = Data()->ReamingTime();
    auto seconds = int(left.TotalSeconds());
    // Minutes are not split into hours: 90 seconds give 01:30, 3700 give 61:40. In the last
    // fraction of a second the text is 00:00 while the result is still true.
    waitTimeText->text = engine::Format("{0:00}:{1:00}", seconds / 60, seconds % 60);
    return left > engine::TimeSpan();
}
