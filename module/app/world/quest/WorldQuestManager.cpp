/*
 * Holds the user's daily quests, the achievements of the current category and the coins of events,
 * and keeps them in step with the server. `OnDone` only notes what the user did; `OnLateFrame`,
 * and `OnSecond` for durations, check the open quests and report hits through `RequestClear`.
 * Answers replace the quest in its list, renew the flags and raise `OnRefresh` for whoever
 * listens. When an answer is lost, the list is loaded again to see whether the server had acted on
 * the request. Achievements need `SetAchievements` first, as nothing is asked for without a
 * category.
 */
#include "module/app/world/quest/WorldQuestManager.h"

#include <algorithm>

#include "engine/base/Date.h"
#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/Backgrounds.h"
#include "module/app/master-data/Quests.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/room-common/Misc.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world/item/Reward.h"
#include "module/app/world/quest/QuestChecks.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldQuestManager, "QuveloWorld.WorldQuestManager",
                 hasNewAchieveQuestReward, isAchieveQuestButtonShow, isAchieveQuestCountShow,
                 achieveQuestButtonIcon, achieveQuestCount)

namespace QuveloWorld {

namespace {

// The period whose quests were last told as opened, so that further loads within it don't tell
// them again.
const engine::HeldKey loadedStamp("loadedQuestStamp");
// Expiry and account of the daily list that was last confirmed.
const engine::HeldKey confirmedStamp("confirmedQuestStamp");
/// Of a category, by whoever has seen it.
const engine::HeldKey achievementStamp("confirmAchieveStamp.{0}.{1}");

constexpr const char* progressEvent = "quveloworld.quest.progress";
/// Seconds before a period that has ended is asked for again.
constexpr double patience = 5;

World::RpcManager* Server() { return Static<World::RpcManager>::Instance(); }

// The category in front keeps equal ids of different categories apart, as in "daily/q1".
std::string KeyOf(const WorldQuest& quest) { return quest.category + "/" + quest.Id(); }

/// Variables of the HUD may be missing.
template <typename Variable, typename T>
void Write(const engine::Shared<Variable>& variable, const T& value) {
    if (variable) variable->SetValue(value);
}

}  // namespace

void WorldQuestManager::Init() {
    // Before anybody else listens: they go by it.
    OnRefresh.Add(*this, [this](const std::string& what, const std::string& quest) {
        latestNews_ = {what, quest};
    });
    // Without a dispatcher nothing below is set up, the tick of each second included.
    if (!Dispatcher()) return;
    Channel<World::EnterEvent>()->handler.Add(*this, [this](const RoomMember& member, double) {
        // Others who enter raise the same event; only the user's own entry loads the lists.
        if (Account::IsMe(member.id)) Load();
    });
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
        if (room) OnMapEvent(*room);
    });
    engine::Every(*this, 1, [this](float) { OnSecond(); });
}

void WorldQuestManager::Term() {
    EndMapEvent();
    seconds_.clear();
}

// --- Loading ---------------------------------------------------------------------------------------

void WorldQuestManager::Load() {
    LoadDaily();
    LoadAchievement();
}

void WorldQuestManager::LoadDaily() {
    // A load under way is left alone here. `AskDaily` doesn't check that itself, because `FindOut`
    // needs an answer that was asked for after the loss.
    if (loadState_ != LOAD_STATE::LOADING) AskDaily({});
}

void WorldQuestManager::AskDaily(Loaded loaded) {
    // Set before anything can fail, since `OnSecond` measures its wait from here, even when there
    // is no server.
    askedAt_ = engine::Time::Real();
    loadState_ = Server() ? LOAD_STATE::LOADING : LOAD_STATE::ERROR;
    if (!Server()) return;
    Server()->GetQuest().Then(
        *this,
        [this, loaded](const qwpb::ResGetQuest& told) {
            // Has to run before `loaded`, which looks into the new list.
            SetDaily(told);
            if (loaded) loaded(true);
        },
        [this, loaded](const engine::RpcStatus& status, const std::string&) {
            Debug::Log("QuestLoad Error : " + status.detail);
            loadState_ = LOAD_STATE::ERROR;
            if (loaded) loaded(false);
        });
}

void WorldQuestManager::SetDaily(const qwpb::ResGetQuest& told) {
    // What lasted yesterday counts for nothing today.
    if (told.timeexpire() != daily_.Expires()) seconds_.clear();
    daily_.Set(told);
    // Only the received steps are emptied, as the answer lists them afresh. Events that it doesn't
    // name keep their coins, such as those that `OnMapEvent` has asked for.
    for (auto& [id, event] : events_) event.received.clear();
    for (const auto& coin : told.eventcoin()) {
        EventCoins& event = events_[coin.eventid()];
        event.coins = coin.coin();
        event.received.insert(coin.receivereward().begin(), coin.receivereward().end());
    }
    // Must stand before the calls below: the flag and the listeners of "dailyload" go by whether
    // the day is loaded.
    loadState_ = LOAD_STATE::LOADED;
    ReloadDailyFlag();
    TellOpened();
    OnRefresh.Raise("dailyload", "");
}

void WorldQuestManager::LoadAchievement(const std::string& reason) {
    if (achievements_.Category().empty() || achieveState_ == LOAD_STATE::LOADING) return;
    AskAchievements(reason, {});
}

void WorldQuestManager::AskAchievements(const std::string& reason, Loaded loaded) {
    achieveState_ = Server() ? LOAD_STATE::LOADING : LOAD_STATE::ERROR;
    if (!Server()) return;
    // Numbers the questions, so that an answer overtaken by a newer question or by a change of
    // category can be told apart and dropped.
    int question = ++achieveQuestion_;
    Server()
        ->GetAchievement(achievements_.Category())
        .Then(
            *this,
            [this, question, reason, loaded](const qwpb::ResGetAchievement& told) {
                bool isLatest = question == achieveQuestion_;
                if (isLatest) {
                    achievements_.Set(told);
                    achieveState_ = LOAD_STATE::LOADED;
                    UpdateAchieveNew();
                    OnRefresh.Raise("achievementload", reason);
                }
                // An overtaken answer counts as not known, but the caller still hears, or it would
                // wait forever.
                if (loaded) loaded(isLatest);
            },
            [this, question, loaded](const engine::RpcStatus& status, const std::string&) {
                if (question == achieveQuestion_) {
                    Debug::LogWarning("Achievement Load Error : " + status.detail);
                    achieveState_ = LOAD_STATE::ERROR;
                }
                if (loaded) loaded(false);
            });
}

// Loads the quest's list anew and hands over the quest as the server has it now. The answer is
// null when the load failed, when it was overtaken, or when the quest isn't in the list.
void WorldQuestManager::FindOut(const QuestPtr& quest,
                                std::function<void(const QuestPtr& now)> found) {
    if (quest->category == WorldQuest::Daily) {
        return AskDaily([this, id = quest->Id(), found = std::move(found)](bool isKnown) {
            found(isKnown ? FindQuest(daily_.All(), id) : nullptr);
        });
    }
    // Only the achievements of the current category are held, so one of another map can't be
    // looked up.
    if (quest->category != achievements_.Category()) return found(nullptr);
    AskAchievements("", [this, id = quest->Id(), found = std::move(found)](bool isKnown) {
        found(isKnown ? achievements_.GetAchieveQuest(id) : nullptr);
    });
}

void WorldQuestManager::SetAchievements(const AchievementData& data) {
    if (achievements_.SetCategory(data.category)) {
        // Whatever is under way is about another map.
        ++achieveQuestion_;
        // Lets `LoadAchievement` below through, even while a load for the former category is still
        // under way.
        achieveState_ = LOAD_STATE::NONE;
    }
    achievements_.SetActiveGroups(data.activeGroups);
    achievements_.SetHiddenQuests(data.hiddenQuests);
    texts_ = data.texts;
    Write(achieveQuestButtonIcon, data.icon);
    Write(isAchieveQuestCountShow, data.showsCount);
    Write(isAchieveQuestButtonShow, !data.icon.empty());
    LoadAchievement();
}

int WorldQuestManager::RemainSec() const {
    constexpr double longest = 1e9;
    // Clamped because a double outside the range of int can't be converted; a billion seconds
    // fits. The result is negative once the period is over, which `OnSecond` relies on.
    return int(std::clamp(daily_.Expires() - Misc::ServerTime(), -longest, longest));
}

std::optional<double> WorldQuestManager::AchieveRemainSec() const {
    auto expires = achievements_.Expires();
    return expires ? std::optional(*expires - Misc::ServerTime()) : std::nullopt;
}

// --- News ------------------------------------------------------------------------------------------

std::string WorldQuestManager::Period() const {
    // The service counts days as its own clock shows them.
    auto ends = engine::Date::Utc(int64_t((daily_.Expires() + 9 * 3600) * 1000));
    // The nine hours are added before the time is written out as UTC. A period that ends on 1 May
    // at 15:00 UTC thus reads as 2 May, hour 00.
    return ends.Text("yyyy-MM-dd-HH");
}

void WorldQuestManager::Tell(const char* event, engine::Json data) const {
    QuveloAnalytics::CustomEvent(event, data.Set("time", Period()), AnalyticsType::Ferrow);
}

void WorldQuestManager::TellOpened() {
    // A list in which anything is clear or rewarded already isn't fresh, so its quests aren't told
    // as opened.
    bool isFresh = std::ranges::none_of(daily_.All(), [](const QuestPtr& quest) {
        return quest->IsClear() || quest->record.reward();
    });
    if (!isFresh || NativePreference::GetString(loadedStamp) == Period()) return;
    NativePreference::SetString(loadedStamp, Period());
    for (const QuestPtr& quest : daily_.All()) {
        Tell(progressEvent,
             engine::Json::Object().Set("code", quest->Id()).Set("progress", "open"));
    }
}

std::string WorldQuestManager::ConfirmedStamp() const {
    // With both parts, a new day or another user on the same device counts as not confirmed yet.
    return engine::Format("{0}:{1}", daily_.Expires(), Account::id());
}

void WorldQuestManager::ReloadDailyFlag() {
    // On while a reward waits, and until the user has confirmed this very list. Nothing is new
    // before the day is loaded.
    hasNew_ = IsDailyLoaded() && (daily_.HasReward() ||
                                  NativePreference::GetString(confirmedStamp) != ConfirmedStamp());
}

void WorldQuestManager::ClearNewQuestFlag() {
    NativePreference::SetString(confirmedStamp, ConfirmedStamp());
    // Works the flag out again instead of clearing it, because a waiting reward keeps it on.
    ReloadDailyFlag();
}

void WorldQuestManager::UpdateAchieveNew() {
    Write(hasNewAchieveQuestReward, achievements_.HasNew());
    // With 3 closed quests out of 10 this reads "3/10".
    Write(achieveQuestCount, engine::Format("{0}/{1}", int(achievements_.Closed().size()),
                                            achievements_.GetTotalAchieveQuestCount()));
}

void WorldQuestManager::MarkNewAchieveQuests() {
    // The stamp is the expiry itself, so achievements without one have nothing to store.
    if (!IsAchieveLoaded() || !achievements_.Expires()) return;
    NativePreference::SetString(achievementStamp.Of(achievements_.Category(), Account::id()),
                                engine::Format("{0}", *achievements_.Expires()));
    UpdateAchieveNew();
}

// --- What the user does ----------------------------------------------------------------------------

void WorldQuestManager::OnDone(std::string_view questType, std::string_view param) {
    // Only noted, so that everything done before the next `OnLateFrame` is checked there against
    // one list of quests.
    checkList_.emplace_back(questType, param);
}

void WorldQuestManager::OnLateFrame() {
    if (checkList_.empty()) return;
    // Emptied before the checks. What listeners of `checked` report meanwhile goes into the fresh
    // list for the next run and can't disturb this loop.
    auto checks = std::exchange(checkList_, {});
    QuestList quests = daily_.GetProgressDailyQuest();
    const QuestList& achievable = achievements_.Open();
    // `quests` is a list of its own, so the loop goes on undisturbed when an answer replaces a
    // quest in the manager's lists.
    quests.insert(quests.end(), achievable.begin(), achievable.end());
    for (const auto& [type, param] : checks) {
        checked.Raise(type, param);
        for (const QuestPtr& quest : quests) {
            auto held = seconds_.find(KeyOf(*quest));
            // -1 says that no seconds are being counted for this quest, while 0 says that the
            // count has just begun.
            QuestEvent event{type, param, held == seconds_.end() ? -1 : held->second};
            for (const std::string& report : QuestChecks::Evaluate(*quest, event)) {
                RequestClear(quest, report);
            }
        }
    }
}

void WorldQuestManager::OnSecond() {
    ShowMapEvent();
    // Worked out once for both lists, so that both can be asked for in the same tick although they
    // share `askedAt_`.
    bool canAsk = engine::Time::Real() - askedAt_ > patience;
    // Nothing that the user does counts until the lists are there.
    bool isDayMissing = loadState_ == LOAD_STATE::ERROR;
    // Without the wait, a server that still tells the old period would be asked again every
    // second.
    if (canAsk && (isDayMissing || (IsDailyLoaded() && RemainSec() < 0))) LoadDaily();
    auto remains = AchieveRemainSec();
    bool areMissing = achieveState_ == LOAD_STATE::ERROR;
    bool areOver = achieveState_ == LOAD_STATE::LOADED && remains && *remains < 0;
    if (canAsk && (areMissing || areOver)) {
        // Unlike `AskDaily`, `AskAchievements` doesn't note the time itself.
        askedAt_ = engine::Time::Real();
        // The reason travels with "achievementload", so listeners can tell a new period from a
        // repeated try.
        LoadAchievement(areOver ? "expired" : "");
    }
    QuestList quests = daily_.GetProgressDailyQuest();
    const QuestList& achievable = achievements_.Open();
    quests.insert(quests.end(), achievable.begin(), achievable.end());
    CountSeconds(quests);
}

// Counts how many seconds in a row the other conditions of a duration quest have held. It adds 1
// per call and so has to be called once a second. A quest without a count starts at 0 and goes on
// with 1 and 2; a second that doesn't hold puts it back to 0.
void WorldQuestManager::CountSeconds(const QuestList& quests) {
    constexpr const char* type = "checkduration";
    std::map<std::string, int> counted;
    for (const QuestPtr& quest : quests) {
        if (!quest->HasType(type)) continue;
        std::string key = KeyOf(*quest);
        auto before = seconds_.find(key);
        bool holds = QuestChecks::HoldsBesidesDuration(*quest);
        int seconds = holds && before != seconds_.end() ? before->second + 1 : 0;
        counted[key] = seconds;
        if (!holds) continue;
        QuestEvent event{type, std::to_string(seconds), seconds};
        for (const std::string& report : QuestChecks::Evaluate(*quest, event)) {
            RequestClear(quest, report);
            // The answer may take a while; until then nothing more is due.
            counted.erase(key);
        }
    }
    // Only what was counted in this round is carried on, so quests that have left the open lists
    // drop out by themselves.
    seconds_ = std::move(counted);
}

// --- What moves a quest on -------------------------------------------------------------------------

void WorldQuestManager::RequestClear(const QuestPtr& quest, const std::string& parameter) {
    // Sends the report and, if the answer is lost, looks first whether it was counted. Say `cnt`
    // was 2: if the server now tells 3, the report had arrived and only the news is missing; if it
    // still tells 2, the report is sent once more. A second loss goes to the general error
    // handler, so this can't go round in circles.
    SendProgress(
        quest, parameter,
        [this, quest, parameter](const engine::RpcStatus& status, const std::string& label) {
            if (!IsLost(status)) return OnRpcException()(status, label);
            FindOut(quest, [this, quest, parameter, status, label](const QuestPtr& now) {
                if (!now) return OnRpcException()(status, label);
                // Nothing counts twice.
                bool hasCounted = now->record.cnt() != quest->record.cnt();
                // `FindOut` has already put the new state into the list, so the first case has
                // nothing to replace.
                hasCounted ? TellProgress(*quest, *now)
                           : SendProgress(now, parameter, OnRpcException());
            });
        });
}

void WorldQuestManager::SendProgress(const QuestPtr& quest, const std::string& parameter,
                                     OnCallFailed failed) {
    if (!Server()) return;
    Debug::Log("[Req.Quest Clear] " + quest->Id() + ", " + parameter);
    Server()
        ->SetQuest(quest->Id(), quest->category, parameter)
        .Then(
            *this,
            [this, quest, day = daily_.Expires()](const qwpb::ResSetQuest& told) {
                // The day was kept when the request went out. If another daily list has come
                // since, the answer belongs to the old one and would overwrite today's progress.
                bool isOver = quest->category == WorldQuest::Daily && day != daily_.Expires();
                if (!told.quest().questid().empty() && !isOver) OnProgress(quest, told.quest());
            },
            std::move(failed));
}

void WorldQuestManager::OnProgress(const QuestPtr& quest, const qwcommonpb::Quest& told) {
    bool isDaily = quest->category == WorldQuest::Daily;
    // Taken from the list and not from `quest`, which is as old as the request. Other answers may
    // have moved it on since, and compared with the old state it could be told as clear twice.
    QuestPtr before = isDaily ? FindQuest(daily_.All(), told.questid())
                              : achievements_.GetAchieveQuest(told.questid());
    QuestPtr now = quest->With(told);
    // Nothing is told about a quest that has left its list.
    if (!before || !(isDaily ? daily_.Replace(now) : achievements_.Replace(now))) return;
    isDaily ? ReloadDailyFlag() : UpdateAchieveNew();
    TellProgress(*before, *now);
}

void WorldQuestManager::TellProgress(const WorldQuest& before, const WorldQuest& now) {
    // Only the step to clear brings the toast and the statistics. In a quest of 3, going from 1 to
    // 2 raises nothing but the news below.
    if (now.IsClear() && !before.IsClear()) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Quest_System_Complete_Possible",
                         MasterData::WorldLocalization::Get(now.rules->titleKey));
        Tell(progressEvent, engine::Json::Object().Set("code", now.Id()).Set("progress", "clear"));
        QuveloAnalytics::CustomEvent("qw_quest_clear",
                                     engine::Json::Object().Set("code", now.Id()));
    }
    // Raised for any progress, not just when the quest has become clear.
    OnRefresh.Raise("clear", now.Id());
}

void WorldQuestManager::RequestComplete(const QuestPtr& quest,
                                        Answered<qwpb::ResSetQuestCompleted> answered,
                                        OnCallFailed failed) {
    if (!Server()) return;
    Server()
        ->SetQuestComplete(quest->Id(), quest->category, quest->group)
        .Then(
            *this,
            [this, quest, answered](const qwpb::ResSetQuestCompleted& told) {
                bool isDone = !told.quest().questid().empty();
                // After a change of map the lists belong to another category, so they stay
                // untouched and only the caller hears the answer.
                if (isDone && quest->category == achievements_.Category()) {
                    achievements_.Complete(quest->With(told.quest()));
                    UpdateAchieveNew();
                    OnRefresh.Raise("complete", quest->Id());
                    // The server may begin another group with that.
                    bool goesOn = achievements_.IsGroupCompleted(quest->group) &&
                                  !achievements_.IsAllGroupsCompleted();
                    if (goesOn) LoadAchievement();
                }
                if (answered) answered(told);
            },
            [this, quest, answered, failed = failed ? std::move(failed) : OnRpcException()](
                const engine::RpcStatus& status, const std::string& label) {
                if (!IsLost(status)) return failed(status, label);
                FindOut(quest, [this, answered, failed, status, label](const QuestPtr& now) {
                    // The server had confirmed it if the reloaded quest says so. The list is up to
                    // date by then, so only the news and the caller's answer are left to do.
                    if (!now || !now->record.completed()) return failed(status, label);
                    OnRefresh.Raise("complete", now->Id());
                    // Built like the server's own answer, so the caller needn't know that the
                    // first was lost.
                    qwpb::ResSetQuestCompleted told;
                    *told.mutable_quest() = now->record;
                    if (answered) answered(told);
                });
            });
}

void WorldQuestManager::RequestReward(const QuestPtr& quest, Answered<qwpb::ResGetReward> answered,
                                      OnCallFailed failed) {
    if (!Server()) return;
    Server()
        ->GetReward(quest->Id(), quest->category)
        .Then(
            *this,
            [this, quest, answered](const qwpb::ResGetReward& told) {
                // The server knows better what has been done.
                told.quest().questid().empty() ? Load() : OnReward(quest, told);
                if (answered) answered(told);
            },
            [this, quest, answered, failed = failed ? std::move(failed) : OnRpcException()](
                const engine::RpcStatus& status, const std::string& label) {
                if (!IsLost(status)) return failed(status, label);
                FindOut(quest, [this, quest, answered, failed, status, label](const QuestPtr& now) {
                    // The record shows whether the server had already given the reward. If not,
                    // the first error goes to the caller.
                    if (!now || !now->record.reward()) return failed(status, label);
                    qwpb::ResGetReward told = RewardFor(*now);
                    // Has to run although the list is already fresh, because the reward itself
                    // hasn't been taken on this side yet.
                    OnReward(quest, told);
                    if (answered) answered(told);
                });
            });
}

// Builds from the tables the answer that was lost. Without a fitting row, type or event it holds
// only the quest.
qwpb::ResGetReward WorldQuestManager::RewardFor(const WorldQuest& quest) const {
    qwpb::ResGetReward told;
    *told.mutable_quest() = quest.record;
    auto row = MasterData::QuestReward::Get(quest.Id());
    if (!row) return told;
    if (row->item_type == "item") {
        told.mutable_item()->mutable_changed()->set_item(row->item_id);
        told.mutable_item()->mutable_changed()->set_count(row->cnt);
    } else if (row->item_type == "asset") {
        told.mutable_cash()->set_cashid(row->item_id);
        told.mutable_cash()->set_changedcash(row->cnt);
    } else if (auto event = events_.find(row->item_id); event != events_.end()) {
        // The day's quests have told it already.
        told.mutable_coin()->mutable_coin()->set_eventid(row->item_id);
        // The total and not the gain, because `OnReward` writes the count of an event over the
        // coins held. If a reward of 10 has brought them to 40, this is 40.
        told.mutable_coin()->mutable_coin()->set_coin(event->second.coins);
    }
    return told;
}

void WorldQuestManager::OnReward(const QuestPtr& quest, const qwpb::ResGetReward& told) {
    RewardGiven given = GetTypeAndId(told);
    std::string type(given.type);
    if (given.type == "event") {
        // The count of an event is its new total, so it replaces the old one instead of being
        // added.
        events_[given.id].coins = int(given.count);
    } else {
        Reward::OfAnswer(told).Take();
        // Currencies have their own names in the statistics.
        if (given.type == "asset")
            type = IsCoin(told.cash()) || IsVokk(told.cash()) ? given.id : "unknown";
    }
    QuestPtr now = quest->With(told.quest());
    bool isDaily = quest->category == WorldQuest::Daily;
    if (isDaily) {
        // The list has to change before the flag is worked out, or the reward just taken would
        // still count as waiting.
        daily_.Replace(now);
        ReloadDailyFlag();
    } else if (quest->category == achievements_.Category()) {
        achievements_.Reward(now);
        UpdateAchieveNew();
    }
    OnRefresh.Raise("reward", quest->Id());

    auto event = [&] {
        return engine::Json::Object().Set("code", quest->Id()).Set("progress", "gain");
    };
    // The quantity told comes from the table, since an event's count in the answer is a total. It
    // is 0 without a row.
    auto row = MasterData::QuestReward::Get(quest->Id());
    Tell(progressEvent, event());
    Tell("quveloworld.quest.reward",
         event()
             .Set("type", type)
             .Set("quantity", row ? row->cnt : 0)
             .Set("reward", type == "unknown" ? type : given.id)
             .Set("rewardnum", isDaily ? daily_.CountRewarded() : achievements_.CountRewarded()));
}

// --- For scripts of maps ---------------------------------------------------------------------------

std::vector<std::string> WorldQuestManager::GetQuestIDs(std::string_view state) const {
    // A state and its two tests, one for daily quests and one for achievements, as the same word
    // differs between them: "complete" takes every daily quest, but of the achievements only those
    // confirmed whose reward hasn't been taken.
    struct Wish {
        std::string_view state;
        bool (*ofDay)(const WorldQuest& quest);
        bool (*achieved)(const WorldQuest& quest);
    };
    constexpr Wish wishes[] = {
        {"open", [](auto& q) { return !q.IsClear() && !q.record.reward(); },
         [](auto& q) { return !q.IsClear() && !q.record.completed() && !q.record.reward(); }},
        {"clear", [](auto& q) { return q.HasReward(); },
         [](auto& q) { return q.HasReward() && !q.record.completed(); }},
        {"reward", [](auto& q) { return q.record.reward(); },
         [](auto& q) { return q.record.reward(); }},
        {"complete", [](auto&) { return true; },
         [](auto& q) { return q.record.completed() && !q.record.reward(); }},
        {"complete_or_reward", [](auto& q) { return q.IsClear(); },
         [](auto& q) { return q.record.completed(); }},
        {"clear_or_complete_or_reward", [](auto& q) { return q.IsClear(); },
         [](auto& q) { return q.IsClear(); }},
    };
    const Wish* wish = std::ranges::find(wishes, state, &Wish::state);
    // An unknown or empty state finds no row and stands for any quest. `wish` then points past the
    // end, so `isAny` has to be asked before it is read.
    bool isAny = wish == std::end(wishes);
    std::vector<std::string> ids;
    auto add = [&](const QuestPtr& quest, bool fits) {
        // Leaves out quests that can't be done in this map, and keeps an id from appearing twice
        // when several lists hold it.
        if (fits && quest->IsHere() && !std::ranges::count(ids, quest->Id()))
            ids.push_back(quest->Id());
    };
    for (const QuestPtr& quest : daily_.All()) {
        // Locked daily quests are held back only from "open"; the other states list them if they
        // fit.
        bool isLocked = state == "open" && !daily_.IsUnlocked(*quest);
        add(quest, !isLocked && (isAny || wish->ofDay(*quest)));
    }
    for (const QuestList* list : {&achievements_.Active(), &achievements_.Closed()}) {
        for (const QuestPtr& quest : *list) add(quest, isAny || wish->achieved(*quest));
    }
    return ids;
}

// --- Coins of events -------------------------------------------------------------------------------

void WorldQuestManager::ShowMapEvent() const {
    // `OnSecond` repeats this each second, so the flag follows the server's time without any
    // further news from the room.
    WorldFlags::Set(hasEventReward, IsValid(mapEvent_, Misc::ServerTime()));
}

void WorldQuestManager::EndMapEvent() {
    mapEvent_.Clear();
    ShowMapEvent();
}

void WorldQuestManager::OnMapEvent(const qwcommonpb::RoomInfo& room) {
    auto event = MasterData::BackgroundEvent::Get(room.mapcode());
    auto planned =
        std::ranges::find(room.eventlist(), room.mapcode(), &qwcommonpb::Event::mapresid);
    // Cleared first, so that a map without a planned event doesn't keep that of the map before.
    mapEvent_.Clear();
    if (event && planned != room.eventlist().end()) mapEvent_ = *planned;
    ShowMapEvent();
    // The coins are asked for whenever the tables know an event for this map, whether or not the
    // room has planned it.
    if (!event || !Server()) return;
    Server()
        ->GetAsset(event->event_id)
        .Then(
            *this,
            [this](const qwpb::ResGetAsset& told) { events_[told.assetid()].coins = told.count(); },
            [](const engine::RpcStatus& status, const std::string&) {
                Debug::LogWarning("Achievement UpdateEventAssets: Error " + status.detail);
            });
}

int WorldQuestManager::GetEventCoin(const std::string& eventId) const {
    auto event = events_.find(eventId);
    // 0 until the day is loaded, even if `OnMapEvent` has already brought coins.
    return IsDailyLoaded() && event != events_.end() ? event->second.coins : 0;
}
bool WorldQuestManager::IsReceivedEventStep(const std::string& eventId, int step) const {
    auto event = events_.find(eventId);
    return IsDailyLoaded() && event != events_.end() && event->second.received.contains(step);
}
void WorldQuestManager::SetReceiveEventStop(const std::string& eventId, int step) {
    events_[eventId].received.insert(step);
}

void WorldQuestManager::RequestEventReward(const std::string& rewardType,
                                           const std::string& eventId, int step,
                                           std::function<void(const Reward& told)> received,
                                           OnCallFailed failed) {
    if (!Server()) return;
    Server()
        ->GetEventQuestReward(rewardType, eventId, step)
        .Then(
            *this,
            [this, eventId, step, received](const qwpb::ResGetEventQuestReward& told) {
                // Noted before the caller hears, so that `IsReceivedEventStep` already agrees when
                // he asks.
                SetReceiveEventStop(eventId, step);
                received(Reward::OfAnswer(told));
            },
            [this, eventId, step, received, failed = std::move(failed)](
                const engine::RpcStatus& status, const std::string& label) {
                if (!IsLost(status)) return failed(status, label);
                AskDaily([this, eventId, step, received, failed, status, label](bool isKnown) {
                    // `AskDaily` has filled the received steps anew, so they show whether the lost
                    // request had gone through.
                    bool isGiven = isKnown && IsReceivedEventStep(eventId, step);
                    // The empty reward says that it was given but not what it was; the caller has
                    // to know that from the tables.
                    isGiven ? received({}) : failed(status, label);
                });
            });
}

}  // namespace QuveloWorld
