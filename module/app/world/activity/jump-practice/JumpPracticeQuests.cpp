/*
 * Keeps the week's practice quests in info_ and lets the user claim their rewards. The first
 * practice course told by the server triggers Load; after that, server events, claim answers and a
 * reload on re-entry keep the list current. A new list goes through Take, which drops outdated
 * rewards and rebuilds goals_, and changes end in Changed, which sets the world flag before
 * listeners are called. Claims share claim_, and when their answer is lost the list is fetched
 * again to learn whether the server has paid. A separate routine shows a weekly tooltip on the
 * quest button.
 */
#include "module/app/world/activity/jump-practice/JumpPracticeQuests.h"

#include <algorithm>

#include "engine/base/Date.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/room-common/Misc.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ActivityEvents.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/Quests.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeQuestButton.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeQuestPopup.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"
#include "module/app/world/item/Reward.h"
#include "module/app/world/screen/UpperEdge.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::JumpPracticeQuests, "QuveloWorld.JumpPracticeQuests")

namespace QuveloWorld {

using MasterData::TowerOfTrainingQuest;
using MasterData::TowerOfTrainingQuestGroup;
using MasterData::TowerOfTrainingQuestGroupReward;

namespace {

/// When the weekly hint was shown last, as ticks of 100 ns since year 1; and whether the button was ever tapped.
const engine::HeldKey tooltipKey("world.game.jumpgame.practice.quest.guide");
const engine::HeldKey stampKey("world.game.jumpgame.practice.quest.stamp");
constexpr int64_t ticksPerSecond = 10'000'000;
constexpr int64_t ticksPerDay = 86400 * ticksPerSecond;
// 719,162 days lie between 1 January of year 1 and 1 January 1970: 1969 years of 365 days and 477
// leap days.
constexpr int64_t ticksIn1970 = 719'162 * ticksPerDay;

int64_t NowInTicks() { return ticksIn1970 + int64_t(Misc::ServerTime() * ticksPerSecond); }

/// The Monday after that day; after a Sunday the one eight days later.
int64_t NextHint(int64_t shown) {
    // Day 0 is the first day of year 1, so whole days since then give the weekday by a plain
    // remainder.
    int64_t day = shown / ticksPerDay;
    // The first day of year 1 was a Monday; Sundays count as 0.
    int64_t dayOfWeek = (day + 1) % 7;
    // Shown on day 2, a Wednesday, dayOfWeek is 3 and the result day 7, a Monday. Day 0, itself a
    // Monday, gives day 7 too, while day 6, a Sunday, gives 6 + 8 - 0 = 14.
    return (day + 8 - dayOfWeek) * ticksPerDay;
}
// The "quest" field doesn't carry a quest id: OnProgress passes the row's level, and CollectTotal
// passes "0" for the group as a whole.
void Tell(const std::string& group, const std::string& quest) {
    QuveloAnalyticsExtensions::SendAnalytics(
        "quveloworld.jumpmaster.weeklyquest",
        {{"region", JumpGame::Region()}, {"group", group}, {"quest", quest}},
        AnalyticsType::Ferrow);
}

/// As the server pays it, without the balance.
qwpb::CashItem Cash(const std::string& currency, int64_t amount) {
    qwpb::CashItem cash;
    cash.set_cashid(currency);
    cash.set_changedcash(amount);
    return cash;
}

bool IsHintDue() {
    auto shown = engine::Text::Read<int64_t>(NativePreference::GetString(tooltipKey));
    // A stored text that yields no number, or a negative one, counts as never shown, so NextHint
    // only gets days from 0 on.
    return !shown || *shown < 0 || NowInTicks() >= NextHint(*shown);
}

}  // namespace

std::vector<JumpPracticeQuests::Quest> JumpPracticeQuests::Listed() const {
    std::vector<Quest> listed;
    if (!info_) return listed;
    // The table may hold quests of the group that the server hasn't given this user; those without
    // progress are left out.
    for (const Quest& row : TowerOfTrainingQuestGroup::GetQuestListByGroup(info_->groupid())) {
        if (Progress(row->quest_id)) listed.push_back(row);
    }
    for (const auto& quest : info_->questlist()) {
        Quest row = TowerOfTrainingQuest::Get(quest.questid());
        // Ids without a table row are skipped, so callers may use each row without a null check.
        // The count keeps out those that the first loop has added.
        if (row && std::ranges::count(listed, row) == 0) listed.push_back(row);
    }
    return listed;
}

// The pointer leads into info_, so it must not be kept across Take or OnProgress, which replace or
// rearrange that list.
const qwpb::JumpTrainingQuest* JumpPracticeQuests::Progress(std::string_view quest) const {
    if (!info_) return nullptr;
    auto found = std::ranges::find(info_->questlist(), quest, &qwpb::JumpTrainingQuest::questid);
    return found == info_->questlist().end() ? nullptr : &*found;
}

// Null for a quest that wasn't listed at the last Take. The pointer ends with the next Take, which
// clears goals_.
const TrainingGoal* JumpPracticeQuests::GoalOf(const std::string& quest) const {
    auto goal = goals_.find(quest);
    return goal == goals_.end() ? nullptr : &goal->second;
}

bool JumpPracticeQuests::IsClear(const qwpb::JumpTrainingQuest& quest) const {
    // The leading :: reaches the free function; without it the name would find this member and not
    // match the arguments.
    return ::IsClear(quest, GoalOf(quest.questid()));
}

bool JumpPracticeQuests::HasNew() const {
    return info_ && ::HasNew(*info_, [this](const std::string& quest) { return GoalOf(quest); });
}

bool JumpPracticeQuests::IsRewarded(std::string_view quest) const {
    return info_ && std::ranges::count(info_->completequestlist(), quest) > 0;
}

bool JumpPracticeQuests::IsAbout(std::string_view course) const {
    return std::ranges::any_of(Listed(), [&](const Quest& row) { return row->level == course; });
}

void JumpPracticeQuests::Init() {
    // Without a dispatcher nothing is subscribed, not even the button.
    if (!Dispatcher()) return;
    Channel<World::JumpGamePracticeChangeMapEvent>()->handler.Add(
        *this, [this](const std::string&, const qwpb::DEUpdateJumpPracticeLevel*) {
            // Only the first course loads the quests; later ones rely on the events below. The
            // flag is set before the answer is there, so a re-entry in between asks again.
            if (!std::exchange(wasLoaded_, true)) Load();
        });
    Channel<World::JumpGamePracticeQuestRecieveEvent>()->handler.Add(
        *this, [this](const std::string&, const qwpb::DENoticeNewJumpQuest* told) {
            if (told) Take(told->questinfo());
        });
    Channel<World::JumpGamePracticeQuestChangeEvent>()->handler.Add(
        *this, [this](const std::string&, const qwpb::DEChangeJumpQuestStatus* told) {
            // OnProgress writes into info_ unchecked, so this check is its precondition. Progress
            // told before the list is known is dropped.
            if (told && info_) OnProgress(told->quest());
        });
    WorldButtonBind::Pressed("JumpPracticeQuest").Add(*this, [this] { Open(); });
}

/// What the user has reached last may have been told while the line was broken.
void JumpPracticeQuests::OnRoomReentered() {
    if (wasLoaded_) Load();
}

void JumpPracticeQuests::Load() {
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) return;
    server->GetJumpGamePracticeQuest().Then(
        *this,
        [this](const qwpb::ResGetJumpTrainingQuest& told) {
            Take(told.quest());
            // Comes after Take and only on success, so the hint isn't started for quests that
            // couldn't be loaded.
            if (IsHintDue()) Start(ShowTooltip());
        },
        [this](const engine::RpcStatus& status, const std::string&) {
            Debug::LogFormat("[JumpGame.GetJumpGamePracticeQuest] error: {0}", status.detail);
            constexpr double later = 10;
            // Any failure is tried again after ten seconds, without a limit, until an answer
            // arrives.
            engine::After(*this, later, [this] { Load(); });
        });
}

void JumpPracticeQuests::Take(const qwpb::JumpTrainingQuestInfo& info) {
    // Has to be first: Progress and Listed, used below, both read info_.
    info_ = info;
    // What was rewarded in former weeks doesn't count.
    auto& rewarded = *info_->mutable_completequestlist();
    auto isOver = [this](const std::string& quest) { return !Progress(quest); };
    // With train_1 and train_2 as the week's quests, a completed list of old_1, old_2 and train_2
    // shrinks to train_2. Progress looks at the quest list only, so it stays valid while this one
    // is rearranged.
    rewarded.erase(std::ranges::remove_if(rewarded, isOver).begin(), rewarded.end());
    goals_.clear();
    for (const Quest& row : Listed()) {
        bool isCounted = row->ClearType() == MasterData::TowerOfTrainingQuestRow::Type::clear_count;
        // Quests of another type still get an entry, but without a number of clears.
        goals_[row->quest_id].clears = isCounted ? std::optional(row->clear_value) : std::nullopt;
    }
    Changed();
}

void JumpPracticeQuests::Changed() {
    // The flag comes before the event so that listeners already find it up to date.
    WorldFlags::Set(hasJumpGamePracticeQuest, info_.has_value());
    OnRefreshPracticeQuest.Raise();
}

void JumpPracticeQuests::OnProgress(const qwpb::JumpTrainingQuest& quest) {
    auto& list = *info_->mutable_questlist();
    auto former = std::ranges::find(list, quest.questid(), &qwpb::JumpTrainingQuest::questid);
    // The new state replaces the old one at the end of the list, or joins it if the quest is new.
    // Listed still shows quests of the group in the table's order.
    if (former != list.end()) list.erase(former);
    *list.Add() = quest;
    Changed();
    Quest row = TowerOfTrainingQuest::Get(quest.questid());
    // Sent for each progress message that finds the quest clear and its reward not yet taken, so
    // not strictly once per quest.
    if (row && !IsRewarded(quest.questid()) && IsClear(quest)) Tell(info_->groupid(), row->level);
}

// --- Rewards ---------------------------------------------------------------------------------------

void JumpPracticeQuests::Collect(const std::string& quest) {
    auto* server = Static<World::RpcManager>::Instance();
    if (!server || !info_) return;
    // While a claim is under way another one sends nothing, so a double tap doesn't claim twice.
    claim_.Ask([&] { return server->GetJumpGamePracticeQuestReward(quest); },
               [this](const qwpb::ResGetJumpTrainingQuestReward& told) {
                   TakeReward(told.completequest(), told.cash());
               },
               [this, quest](const engine::RpcStatus& status, const std::string&) {
                   Debug::LogErrorFormat(
                       "[GetJumpGamePracticeQuestReward] error_id({0})groupId({1}):{2}", quest,
                       info_->groupid(), status.detail);
                   OnClaimFailed(status, "GetJumpGamePracticeQuestReward", [this, quest] {
                       // Runs after the fresh list was taken. If the server now counts the quest
                       // as rewarded, the claim went through and the table tells the amount;
                       // otherwise the empty item, with its amount of 0, stands for "not paid".
                       Quest row = IsRewarded(quest) ? TowerOfTrainingQuest::Get(quest) : nullptr;
                       return row ? Cash(row->reward, row->value) : qwpb::CashItem();
                   });
               });
}

void JumpPracticeQuests::CollectTotal() {
    auto* server = Static<World::RpcManager>::Instance();
    if (!server || !info_ || info_->groupid().empty() || !HasTotalReward(*info_)) return;
    claim_.Ask(
        [&] { return server->GetJumpGamePracticeQuestTotalReward(info_->groupid()); },
        [this](const qwpb::ResGetJumpTrainingQuestTotalReward& told) {
            TakeTotalReward(told.questgroupid(), told.cash());
            Tell(told.questgroupid(), "0");
        },
        [this, group = info_->groupid()](const engine::RpcStatus& status, const std::string&) {
            Debug::LogErrorFormat("[GetJumpGamePracticeQuestTotalReward] error_groupId({0}):{1}",
                                  group, status.detail);
            OnClaimFailed(status, "GetJumpGamePracticeQuestTotalReward", [this, group] {
                // If the week has changed meanwhile, totalreward speaks of the new group and
                // proves nothing about this claim.
                bool isGiven = info_->groupid() == group && info_->totalreward();
                auto row = isGiven ? TowerOfTrainingQuestGroupReward::Get(group) : nullptr;
                return row ? Cash(row->reward, row->value) : qwpb::CashItem();
            });
        });
}

void JumpPracticeQuests::OnClaimFailed(const engine::RpcStatus& status, const std::string& label,
                                       std::function<qwpb::CashItem()> given) {
    auto* server = Static<World::RpcManager>::Instance();
    // A refusal is final and is reported at once. Only a lost call leaves open whether the server
    // has paid.
    if (!server || !IsLost(status)) return OnRpcException()(status, label);
    server->GetJumpGamePracticeQuest().Then(
        *this,
        [=, this, given = std::move(given)](const qwpb::ResGetJumpTrainingQuest& told) {
            // Must come before given(), which judges by the list just taken. It also raises the
            // refresh, so the branch below needs no call to Changed.
            Take(told.quest());
            qwpb::CashItem cash = given();
            // An amount of 0 means the claim never counted; then the first call's error is
            // reported after all.
            cash.changedcash() > 0 ? Receive(cash) : OnRpcException()(status, label);
        },
        OnRpcException());
}

void JumpPracticeQuests::Receive(const qwpb::CashItem& cash) {
    if (Reward reward = Reward::Of(cash)) reward.Take();
    // The popup comes up even if the item yields no Reward to take.
    Game::JumpGamePracticeQuestRewardPopup::Show(cash);
}

void JumpPracticeQuests::TakeReward(const std::string& quest, const qwpb::CashItem& cash) {
    // The payment is taken even when no list is known; only the bookkeeping below needs info_.
    Receive(cash);
    if (!info_) return;
    if (!IsRewarded(quest)) info_->add_completequestlist(quest);
    Changed();
}

void JumpPracticeQuests::TakeTotalReward(const std::string& group, const qwpb::CashItem& cash) {
    Receive(cash);
    // A late answer for a former group still pays but doesn't mark the present group as done.
    if (info_ && info_->groupid() == group) info_->set_totalreward(true);
    Changed();
}

// --- The button ------------------------------------------------------------------------------------

void JumpPracticeQuests::Open() {
    // Stored for good, so that ShowTooltip doesn't point at the button again once it has been
    // tapped.
    NativePreference::SetInt(stampKey, 1);
    stamp_.Clear();
    Game::JumpGamePracticeQuestPopup::Show();
}

engine::Routine JumpPracticeQuests::ShowTooltip() {
    using Button = Game::JumpGamePracticeQuestButton;
    // The quests may be known long before the map is there.
    co_await engine::Until([] {
        return UpperEdge::IsSeen() && !WorldToast::IsActive() && engine::Scenes::First<Button>();
    });
    // The camera may hide it meanwhile.
    engine::Ref button = engine::Scenes::First<Button>();
    button->tooltip->SetActive(true);
    // Written when the hint really appears, not when it is planned: if the wait above never ends,
    // the hint stays due.
    NativePreference::SetString(tooltipKey, std::to_string(NowInTicks()));
    co_await engine::Seconds(3);
    // The button may be gone after the three seconds, and its tooltip with it.
    if (!button) co_return;
    button->tooltip->SetActive(false);
    // Read only now, so a tap during those seconds already keeps the effect away.
    if (NativePreference::GetInt(stampKey) == 0) {
        stamp_.Show("Jump/UIFX_Jump_Guide_small", button->Object());
    }
}

}  // namespace QuveloWorld
