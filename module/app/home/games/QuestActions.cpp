/*
 * Carries out what a user starts from a quest cell or a milestone button, as routines that ask the
 * service and then update the list, the analytics and the reward display. action_ holds one
 * routine at a time and blocks new ones while it runs; taking rewards and the second half of a
 * skip run beside it. Routines hold the controller as a Ref, tested after a wait, and the quest as
 * a shared pointer, so they can finish without the screen. For skips and rewards, LookForState can
 * tell from a fresh list whether the service has already given them.
 */
#include <algorithm>
#include <map>

#include "engine/base/Text.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/home/games/QuestCompleteToast.h"
#include "module/app/home/games/QuestController.h"
#include "module/app/home/games/RewardController.h"
#include "module/app/orders/Prize.h"

// What users do with quests. These routines outlive the screen: a reward that the service has given is the user's, even
// if he has left before the answer came.

using namespace Quvelo::Services;
using engine::Routine;

namespace {

void ShowError(const QuveloServiceRequestBase& answer) {
    // A code that isn't among these three, or none at all, gets the general text.
    const std::map<std::string, const char*> texts = {{"35100", "QUEST_MSG_INCOMPLETE"},
                                                      {"35101", "QUEST_ERROR_ALREADY_GOT"},
                                                      {"35102", "QUEST_ERROR_NO_RESULT"}};
    auto known = texts.find(answer.ErrorCode());
    Toast::Show(Toast::Type::Error,
                Localization::Get(known == texts.end() ? "QUEST_ERROR_NO_REASON" : known->second));
}

/// A reward isn't given: another device has taken it, or these are over.
void Refuse(engine::Ref<QuestController> self, const QuveloServiceRequestBase& answer) {
    ShowError(answer);
    if (self) self->Initialize();
}

/// The list that it was taken from is gone. The user may look at another one by now.
void LoadAnew() {
    // No page may be open by now, and then there is nothing to load: the next one fetches its list
    // when it is enabled.
    if (auto* page = engine::Scenes::First<QuestController>()) page->Initialize();
}
void TellLater(const std::vector<RewardController::Reward>& rewards) {
    RewardController::Tell(rewards);
    LoadAnew();
}

// These stand where a quest code would stand as a gift's name, and LookForState tells by them
// which state of the list to read.
constexpr const char* middle = "middle reward";
constexpr const char* final = "final reward";

bool HasQuest(const QuveloQuestReponseModel& list, const std::string& code) {
    return std::ranges::count(list.questViews, code, &QuveloQuestModel::questCode) > 0;
}

/// The list knows how far each quest is, and both rewards for several. Others follow the first steps, of which `step` is
/// one, once all that they bring is given.
engine::RoutineOf<Orders::Found> LookForState(engine::Json before, std::string step) {
    // The first member holds all that is looked for: its key is the quest code or reward name, its
    // value the number of the awaited state, as Until has set them.
    auto [name, wanted] = before.MemberAt(0);
    auto answer = co_await QuveloServiceManager::QuestListRequest();
    Orders::Found found{.word = Orders::WordOfLook(answer)};
    auto list = answer.isSuccess() ? answer.Value() : nullptr;
    // An empty list proves nothing. Without this return, the missing step below would make it look
    // as if the reward had been given.
    if (!list || list->questViews.empty()) co_return found;
    // Stays Unknown if the list holds nothing of that name.
    QuestStateType state = QuestStateType::Unknown;
    if (name == middle) state = list->middleReward.QuestState();
    if (name == final) state = list->finalReward.QuestState();
    for (const QuveloQuestModel& quest : list->questViews) {
        if (quest.questCode == name) state = quest.QuestState();
    }
    // A first step that has vanished from a list with other quests counts as REWARDED, for the
    // quest itself and for both milestone rewards of its list.
    if (!step.empty() && !HasQuest(*list, step)) state = QuestStateType::REWARDED;
    // States are compared by their numbers, so one that is further on counts too. This rests on
    // the order of the enumerators.
    if (int64_t(state) >= wanted.AsInt()) found.come = {std::string(name)};
    co_return found;
}

/// What brings a quest, or one of both rewards, that far; `one` is any of the same list.
Gift Until(QuestStateType state, const std::string& name, const QuveloQuestModel& one) {
    // Daily quests leave the step empty, which switches off the rule that a missing quest counts
    // as rewarded.
    const std::string step = QuestController::IsTutorial(one) ? one.questCode : "";
    return {.name = name,
            .before = int64_t(state),
            .look = [step](engine::Json before) { return LookForState(std::move(before), step); },
            .wasGiven = [](const std::string& code) { return code == "35101"; }};
}

void Report(engine::Json data) {
    QuveloAnalytics::AppendEventCount(QuveloAnalyticsKey::EVENT_KEY_QUEST_REWARD_ACCEPT);
    QuveloAnalytics::CustomEvent(QuveloAnalyticsKey::EVENT_KEY_QUEST_REWARD_ACCEPT, data);
}

// The tutorial groups win over `others`: a final reward of a T1 list is reported as "t1", one of a
// daily list as "final".
std::string GroupName(QuestGroup group, const char* others) {
    return group == QuestGroup::T1 ? "t1" : group == QuestGroup::T2 ? "t2" : others;
}

void ReportQuest(const QuveloQuestModel& quest, const char* clearType) {
    Report(engine::Json::Object()
               .Set("id", quest.questCode)
               .Set("group", GroupName(quest.QuestGroup(), "normal"))
               .Set("rewardType", engine::Text::Lower(quest.rewardType))
               .Set("amount", quest.rewardCount)
               .Set("cleartype", clearType));
}

// VOKK and COIN give one entry with the quest's own count. For other types the entries come from
// rewardItems, so the result is empty if that is.
std::vector<RewardController::Reward> RewardsOf(const QuveloQuestModel& quest) {
    RewardType type = quest.RewardType();
    if (type == RewardType::VOKK || type == RewardType::COIN)
        return {{.type = type, .count = quest.rewardCount}};
    std::vector<RewardController::Reward> rewards;
    for (const QuestRewardModel& item : quest.rewardItems) {
        rewards.push_back({.type = RewardType::ITEM,
                           .count = item.rewardCount,
                           .item = item.code,
                           .thumbnail = item.thumbnail});
    }
    return rewards;
}

/// Links that leave the screen for another one.
bool LeadsAway(const std::string& link) {
    // Lowered first, so the case of the link doesn't matter, and only its beginning is compared:
    // parameters may follow.
    std::string lower = engine::Text::Lower(link);
    return lower.starts_with("quvelo://gameload") || lower.starts_with("quvelo://home/feed");
}

}  // namespace

// While an earlier action runs, a new one is dropped, not queued.
void QuestController::Begin(Routine action) {
    if (action_.Done()) action_ = engine::Dispatcher::Start(std::move(action));
}

// The order of the cases matters: the fixed code and the advertising type win over any link that
// the quest has, and links that lead away are picked out before the general case. A quest with
// none of these does nothing.
void QuestController::FollowLink(const Quest& quest) {
    if (engine::Text::Lower(quest->questCode) == "t_a_01_n") {
        Begin(RunAction(*this, quest));
    } else if (quest->QuestType() == QuestType::ADVERTISING) {
        Skip(quest, "skipquestvideo");
    } else if (LeadsAway(quest->link)) {
        // The link is captured by value in both callbacks, since they may run after the caller's
        // quest reference has ended.
        Popup::CloseAll([link = quest->link] {
            engine::After(engine::Always(), 0,
                          [link] { NativeProxyService::OnOpenWithUrl(link, true); });
        });
    } else if (!quest->link.empty()) {
        NativeProxyService::OnOpenWithUrl(quest->link, true);
    }
}
void QuestController::Skip(const Quest& quest, const std::string& advert) {
    Begin(RunSkip(*this, quest, advert));
}
void QuestController::StartWaiting(const Quest& quest) { Begin(RunWaiting(*this, quest)); }
// Waits for action_ to be free but doesn't occupy it, so rewards of several quests can be under
// way at once.
void QuestController::TakeReward(const Quest& quest) {
    // The others don't wait until somebody answers.
    if (action_.Done()) engine::Dispatcher::Start(RunReward(*this, quest));
}
void QuestController::Reset() { Begin(RunReset(*this)); }
// Does nothing before the first list has come, or unless the reward stands at COMPLETED, which
// ProgressIncrease or the service sets.
void QuestController::TakeMilestone(bool isFinal) {
    if (!data_) return;
    const QuestRewardModel& reward = isFinal ? data_->finalReward : data_->middleReward;
    if (reward.QuestState() == QuestStateType::COMPLETED && action_.Done())
        engine::Dispatcher::Start(RunMilestone(*this, isFinal));
}

Routine QuestController::RunAction(Self self, Quest quest) {
    auto loading = Loading::Create();
    auto answer = co_await QuveloServiceManager::ActionRequest({"T_A_01_N"});
    if (answer.isSuccess() && self) self->Changed(quest, QuestStateType::COMPLETED);
}

Routine QuestController::RunSkip(Self self, Quest quest, std::string advert) {
    // Only the advert occupies action_. Once it is earned, EndSkip runs on its own with a copy of
    // the Prize, as this one ends with the routine.
    const Prize skip(advert, quest->questCode);
    // The other quests don't wait until somebody answers.
    if (co_await skip.Earn()) engine::Dispatcher::Start(EndSkip(self, quest, skip));
}

Routine QuestController::EndSkip(Self self, Quest quest, Prize skip) {
    auto skipped = co_await skip.Take(
        [code = quest->questCode] {
            return QuveloServiceManager::QuestAdvertisingQuestSkipRequest(code);
        },
        Until(QuestStateType::COMPLETED, quest->questCode, *quest));
    // Refused tells the user why, and an end other than Come stops silently. What follows runs
    // only for a skip that has come, so nothing is reported or marked too early.
    if (skipped.end == Orders::End::Refused) co_return ShowError(skipped.answer);
    if (skipped.end != Orders::End::Come) co_return;
    ReportQuest(*quest, "ad");
    // Set by hand for the case that the screen is gone. If it is still there, Changed works the
    // flag out again from the whole list.
    QuveloUserInfo::Instance().hasQuestReward = true;
    if (self) co_return self->Changed(quest, QuestStateType::COMPLETED);
    QuestCompleteToast::Show(Toast::Type::Success, Localization::Get("QUEST_MSG_COMPLETE"), *quest);
    LoadAnew();
}

Routine QuestController::RunWaiting(Self self, Quest quest) {
    auto loading = Loading::Create();
    auto answer = co_await QuveloServiceManager::WaitTimeQuestStartRequest(quest->questCode);
    if (!answer.isSuccess()) co_return ShowError(answer);
    // A successful answer without a value counts as no time left. Both fields are set before
    // Changed, which has the visible cells refreshed.
    quest->waitTimeRemainedTime = answer.Value() ? answer.Value()->waitTimeRemainedTime : 0;
    quest->waiting = {};
    if (self) self->Changed(quest, QuestStateType::STARTING);
}

Routine QuestController::RunReward(Self self, Quest quest) {
    // Read before the first wait, because afterwards the credits may already include the reward
    // that Show is to present.
    Credits before = Credits::Now();
    const Gift reward = Until(QuestStateType::REWARDED, quest->questCode, *quest);
    auto given = co_await reward.Take([code = quest->questCode] {
        return QuveloServiceManager::QuestRewardReceiveRequest(code);
    });
    if (given.end == Orders::End::Refused) co_return Refuse(self, given.answer);
    if (given.end != Orders::End::Come) co_return;
    ReportQuest(*quest, "normal");
    if (!self) co_return TellLater(RewardsOf(*quest));
    // Changed marks the quest and ProgressIncrease counts it, which may complete a milestone. Both
    // come before the wait for Show, after which the controller isn't touched.
    self->Changed(quest, QuestStateType::REWARDED);
    self->ProgressIncrease();
    co_await RewardController::Show(RewardsOf(*quest), before);
}

Routine QuestController::RunMilestone(Self self, bool isFinal) {
    Credits before = Credits::Now();
    // Shares ownership of the list, so it outlives the wait even if a fetch replaces data_ or the
    // screen goes.
    std::shared_ptr<QuveloQuestReponseModel> data = self->data_;
    // The first quest tells whether this is a tutorial list. It exists, since Fetch passes on no
    // empty list.
    const Gift gift =
        Until(QuestStateType::REWARDED, isFinal ? final : middle, data->questViews[0]);
    auto given = co_await gift.Take([isFinal] {
        return isFinal ? QuveloServiceManager::QuestFinalRewardReceiveRequest()
                       : QuveloServiceManager::QuestMiddleRewardReceiveRequest();
    });
    if (given.end == Orders::End::Refused) co_return Refuse(self, given.answer);
    if (given.end != Orders::End::Come) co_return;
    QuestRewardModel& reward = isFinal ? data->finalReward : data->middleReward;
    reward.SetQuestState(QuestStateType::REWARDED);
    QuestGroup group = data->questViews[0].QuestGroup();
    Report(engine::Json::Object()
               .Set("group", GroupName(group, isFinal ? "final" : "middle"))
               .Set("rewardType", engine::Text::Lower(reward.rewardType))
               .Set("amount", reward.rewardCount));
    // Any type other than VOKK is shown as COIN, and there is one entry, unlike for quests with
    // items.
    RewardType type = reward.RewardType() == RewardType::VOKK ? RewardType::VOKK : RewardType::COIN;
    const std::vector<RewardController::Reward> won = {{.type = type, .count = reward.rewardCount}};
    if (!self) co_return TellLater(won);
    self->UpdateHeader();
    co_await RewardController::Show(won, before, isFinal ? "finalBonus" : "middleBonus",
                                    !self->IsTutorial());
    // Tested again, because the user may have left during Show. After the final reward the list is
    // fetched anew; after the middle one it stays.
    if (isFinal && self) self->Initialize();
}

Routine QuestController::RunReset(Self self) {
    // The answer isn't looked at: the list is fetched either way and shows what the service holds.
    co_await QuveloServiceManager::QuestResetRequest();
    if (self) self->Initialize();
}
