/*
 * Turns the quest service's text fields into enums and back, and sends the quest and bonus
 * requests that need more than a constant. The models keep the service's text as their one stored
 * state: getters parse it anew at each call, and SetQuestState writes it back. The ENGINE_ENUM and
 * ENGINE_RECORD lists give the names this rests on, so they must follow the header. A successful
 * bonus refresh also changes the shared QuveloUserInfo.
 */
#include "module/QUVELO.API/economy/QuestRequests.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"

using namespace Quvelo::Services;

// QuestCode has no Unknown value, unlike the four enums before it, so ReadOrUnknown can't be used
// with it.
ENGINE_ENUM(QuestGroup, Unknown, T1, T2, A, B, C)
ENGINE_ENUM(QuestType, Unknown, ADVERTISING, BASE, WAITTIME)
ENGINE_ENUM(RewardType, Unknown, COIN, VOKK, ITEM)
ENGINE_ENUM(QuestStateType, Unknown, ACTIVATED, STARTING, COMPLETED, REWARDED)
ENGINE_ENUM(QuestCode, T_A_01, T_A_05, T_B_05, A_002, A_004, A_005, A_006, A_007, A_008, A_009,
            A_013, A_010, A_011, A_014, A_016, A_017, B_001, B_002, B_003, B_004, B_005, B_006,
            B_007, B_016, B_017, B_020, C_004, C_005, C_006, C_007, C_003, C_008, OfficialAccount,
            WorldConnection, T_A_01_N)
ENGINE_RECORD(QuestRewardModel, code, questCode, thumbnail, rewardCount, rewardType, questPhase,
              created, modified)
ENGINE_RECORD(QuveloQuestModel, questCode, groupType, title, rewardItem, link, thumbnail,
              rewardCount, conditionCount, currentConditionCount, rewardItems, questGroup,
              questType, rewardType, questPhase, waitTimeRemainedTime)
ENGINE_RECORD(QuveloQuestReponseModel, questViews, middleReward, finalReward, questCount,
              rewardedQuest, nextQuestTime)
ENGINE_RECORD(QuveloQuestStatusModel, hasQuestReward, questRewardedCount, questCount)
ENGINE_RECORD(QuveloAttendance, date, status)
ENGINE_RECORD(QuveloAttendanceReward, items, quantities)
ENGINE_RECORD(QuveloAttendanceModel, accumAttendanceDays, attendanceDay, issuedAttendance, rewards)
ENGINE_RECORD(QuveloDailyBonusRefresh, bonus, isSuccess, nextRefresh)
ENGINE_RECORD(QuveloAchievementModel, id, type, name, description, maxCount, currencyAward,
              completeCount, isComplete, hasAchievement, canReceiveAchievements, canReceive,
              linkScene, currency)
ENGINE_RECORD(QuveloAchievement, DailyAchievement, MonthlyAchievement, AccumulationAchievement)

namespace {

// STARTING becomes "STARTING", which the getters can read back. Unknown is written as an empty
// text, so that the word "Unknown" never lands in questPhase.
std::string Written(QuestStateType state) {
    return state == QuestStateType::Unknown ? "" : engine::EnumName(state);
}

}  // namespace

// Inside the class the method's name hides the enum of the same name, so the body must spell out
// the namespace. QuestState() needs no such care, since its enum is called QuestStateType.
RewardType QuestRewardModel::RewardType() const {
    return ReadOrUnknown<Quvelo::Services::RewardType>(rewardType);
}
QuestStateType QuestRewardModel::QuestState() const {
    return ReadOrUnknown<QuestStateType>(questPhase);
}
void QuestRewardModel::SetQuestState(QuestStateType state) { questPhase = Written(state); }

QuestGroup QuveloQuestModel::QuestGroup() const {
    return ReadOrUnknown<Quvelo::Services::QuestGroup>(questGroup);
}
QuestType QuveloQuestModel::QuestType() const {
    return ReadOrUnknown<Quvelo::Services::QuestType>(questType);
}
RewardType QuveloQuestModel::RewardType() const {
    return ReadOrUnknown<Quvelo::Services::RewardType>(rewardType);
}
QuestStateType QuveloQuestModel::QuestState() const {
    return ReadOrUnknown<QuestStateType>(questPhase);
}
void QuveloQuestModel::SetQuestState(QuestStateType state) { questPhase = Written(state); }

// {T_A_01, A_002} becomes the texts "T_A_01" and "A_002", in that order and with repeats kept; the
// overload for texts then sends them.
void QuveloServiceManager::ActionRequestAsync(std::initializer_list<QuestCode> actions) {
    Texts codes;
    for (QuestCode action : actions) codes.push_back(engine::EnumName(action));
    ActionRequestAsync(std::move(codes));
}
void QuveloServiceManager::ActionRequestAsync(Texts actions) {
    SendAsync(ActionRequest(std::move(actions)));
}

QuveloServiceRequest<QuveloDailyBonusRefresh> QuveloServiceManager::DailyBonusRefreshRequest() {
    constexpr Request<QuveloDailyBonusRefresh()> refresh{"DailyBonusRefreshRequest"};
    using Answer = QuveloServiceRequest<QuveloDailyBonusRefresh>;
    Answer request = refresh();
    // The handler gets the finished request as its argument and so needs no capture of the local
    // one.
    request.Then(engine::Always(), [](const Answer& answer) {
        auto value = answer.isSuccess() ? answer.Value() : nullptr;
        // After a failure the user keeps the old bonus, because value is then null.
        if (value) QuveloUserInfo::Instance().dailyBonus = value->bonus;
    });
    return request;
}
