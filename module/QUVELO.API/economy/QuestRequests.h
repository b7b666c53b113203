/*
 * Declares the models for quests, attendance, achievements and the daily bonus, along with the
 * requests that fetch or change them. A Request constant names its answer type and arguments in
 * its signature, then the service's name for it and the names its arguments are sent under.
 * Calling the constant gives a request whose answer is one of the models. Enum values arrive as
 * plain text in the models and are parsed by the accessors when asked for, while waiting times go
 * through a Countdown kept beside the seconds received.
 */
#pragma once

#include "module/QUVELO.API/CatalogueRequest.h"
#include "module/QUVELO.API/economy/Countdown.h"
#include "module/QUVELO.API/economy/ReadOrUnknown.h"

namespace Quvelo::Services {

/// T1 and T2 teach how it goes.
enum class QuestGroup : uint8_t { Unknown, T1, T2, A, B, C };
enum class QuestType : uint8_t { Unknown, ADVERTISING, BASE, WAITTIME };
enum class RewardType : uint8_t { Unknown, COIN, VOKK, ITEM };
enum class QuestStateType : uint8_t { Unknown, ACTIVATED, STARTING, COMPLETED, REWARDED };

/// What users do that quests may ask for; the service knows it by its name.
enum class QuestCode : uint8_t {
    // These names are sent as they are spelled here, so renaming one changes what the service
    // receives. ENGINE_ENUM in the source file repeats the list in the same order, and a new code
    // has to go into both. The order doesn't follow the numbers: A_013 stands before A_010, and
    // C_003 after C_007.
    T_A_01,
    T_A_05,
    T_B_05,
    A_002,
    A_004,
    A_005,
    A_006,
    A_007,
    A_008,
    A_009,
    A_013,
    A_010,
    A_011,
    A_014,
    A_016,
    A_017,
    B_001,
    B_002,
    B_003,
    B_004,
    B_005,
    B_006,
    B_007,
    B_016,
    B_017,
    B_020,
    C_004,
    C_005,
    C_006,
    C_007,
    C_003,
    C_008,
    OfficialAccount,
    WorldConnection,
    T_A_01_N
};

}  // namespace Quvelo::Services

// Used for a quest's reward items and for the day's middle and final rewards, so each of those
// carries a phase of its own.
struct QuestRewardModel {
    std::string code;
    std::string questCode;
    std::string thumbnail;
    int32_t rewardCount = 0;
    // Kept as received, so a word this program doesn't know survives here even though RewardType()
    // answers Unknown for it.
    std::string rewardType;
    std::string questPhase;
    /// Milliseconds since 1970 UTC, like `modified`.
    int64_t created = 0;
    int64_t modified = 0;

    Quvelo::Services::RewardType RewardType() const;
    Quvelo::Services::QuestStateType QuestState() const;
    // Replaces the text in questPhase, so the next QuestState() call sees the new state; nothing
    // is sent to the service.
    void SetQuestState(Quvelo::Services::QuestStateType state);
};

struct QuveloQuestModel {
    std::string questCode;
    std::string groupType;
    std::string title;
    std::string rewardItem;
    std::string link;
    std::string thumbnail;
    int32_t rewardCount = 0;
    int32_t conditionCount = 0;
    int32_t currentConditionCount = 0;
    std::vector<QuestRewardModel> rewardItems;
    std::string questGroup;
    std::string questType;
    std::string rewardType;
    // QuestState() parses this at every call, so a direct change to the text takes effect at once.
    std::string questPhase;
    /// Seconds.
    int32_t waitTimeRemainedTime = 0;

    Quvelo::Services::QuestGroup QuestGroup() const;
    Quvelo::Services::QuestType QuestType() const;
    Quvelo::Services::RewardType RewardType() const;
    Quvelo::Services::QuestStateType QuestState() const;
    void SetQuestState(Quvelo::Services::QuestStateType state);
    // Passes the received seconds to the countdown, which works out what is left. It isn't const,
    // so it can't be called on a const model.
    engine::TimeSpan ReamingTime() { return waiting.Left(waitTimeRemainedTime); }

    // Not named in the ENGINE_RECORD list, so it is local state and no part of the service's
    // answer.
    Countdown waiting;
};

/// The day's quests.
struct QuveloQuestReponseModel {
    std::vector<QuveloQuestModel> questViews;
    QuestRewardModel middleReward;
    QuestRewardModel finalReward;
    int32_t questCount = 0;
    int32_t rewardedQuest = 0;
    /// Seconds.
    int32_t nextQuestTime = 0;

    /// Until there are others.
    engine::TimeSpan ReamingTime() { return next.Left(nextQuestTime); }

    // Like a quest's own countdown, this stays out of the ENGINE_RECORD list.
    Countdown next;
};

struct QuveloQuestStatusModel {
    /// One is ready.
    bool hasQuestReward = false;
    int32_t questRewardedCount = 0;
    int32_t questCount = 0;
};

struct QuveloAttendance {
    std::string date;
    std::string status;

    // Compares exactly, unlike the enum accessors, which accept any letter case: "received" gives
    // false. A status other than these two words makes both checks false.
    bool IsReceived() const { return status == "RECEIVED"; }
    bool IsIssued() const { return status == "ISSUED"; }
};
// The lists run in parallel and must be walked with one index: items[1] comes in the amount
// quantities[1].
struct QuveloAttendanceReward {
    std::vector<std::string> items;
    /// One for each item.
    std::vector<int32_t> quantities;
};
struct QuveloAttendanceModel {
    int32_t accumAttendanceDays = 0;
    int32_t attendanceDay = 0;
    std::vector<QuveloAttendance> issuedAttendance;
    std::vector<QuveloAttendanceReward> rewards;
};

struct QuveloDailyBonusRefresh {
    int32_t bonus = 0;
    bool isSuccess = false;
    int64_t nextRefresh = 0;
};

struct QuveloAchievementModel {
    std::string id;
    std::string type;
    std::string name;
    std::string description;
    int32_t maxCount = 0;
    int32_t currencyAward = 0;
    int32_t completeCount = 0;
    bool isComplete = false;
    bool hasAchievement = false;
    bool canReceiveAchievements = false;
    bool canReceive = false;
    std::string linkScene;
    int32_t currency = 0;
};
// The capitalised names are repeated in the ENGINE_RECORD list, so a rename has to be made in both
// places.
struct QuveloAchievement {
    std::vector<QuveloAchievementModel> DailyAchievement;
    std::vector<QuveloAchievementModel> MonthlyAchievement;
    std::vector<QuveloAchievementModel> AccumulationAchievement;
};

/// Daily quests, what users did for them, attendance and the daily bonus.
namespace Quvelo::Services::QuveloServiceManager {

constexpr Request<QuveloQuestReponseModel()> QuestListRequest{"QuestListRequest_v2"};
constexpr Request<QuveloQuestStatusModel()> QuestStatusRequest{"QuestStatusRequest_v2"};
// Answers with the one quest, whereas skipping an advertisement quest or taking a reward answers
// with the whole day's quests.
constexpr Request<QuveloQuestModel(Text)> WaitTimeQuestStartRequest{"WaitTimeQuestStartRequest_v2",
                                                                    {"questId"}};
constexpr Request<QuveloQuestReponseModel(Text)> QuestAdvertisingQuestSkipRequest{
    "AdvertisingQuestSkipRequest_v2", {"questId"}};
// Takes the reward of one quest, named by its id. The middle and final rewards need no id, as the
// day has one of each.
constexpr Request<QuveloQuestReponseModel(Text)> QuestRewardReceiveRequest{
    "QuestRewardReceiveRequest_v2", {"questId"}};
constexpr Request<QuveloQuestReponseModel()> QuestMiddleRewardReceiveRequest{
    "QuestMiddleRewardReceiveRequest_v2"};
constexpr Request<QuveloQuestReponseModel()> QuestFinalRewardReceiveRequest{
    "QuestFinalRewardReceiveRequest_v2"};
/// For testers.
constexpr Request<QuveloQuestModel()> QuestResetRequest{"temp_reset_quest_v2"};

// One argument, a list of texts, sent under "actionCodes". Both ActionRequestAsync overloads end
// here, the one for QuestCode after turning its values into names.
constexpr Request<void(Texts)> ActionRequest{"ActionRequest_v3", {"actionCodes"}};
/// Nobody waits for the answer.
void ActionRequestAsync(std::initializer_list<QuestCode> actions);
/// Such as the code of a map that was entered.
void ActionRequestAsync(Texts actions);

constexpr Request<QuveloAttendanceModel()> AttendanceListRequest{"AttendanceListRequest"};
// Gives back the same model as AttendanceListRequest, so one handler can show either answer.
constexpr Request<QuveloAttendanceModel(int32_t)> ReceiveAttendanceBonus{"ReceiveAttendanceBonus",
                                                                         {"attendanceNum"}};
/// The signed-in user then has the new bonus.
QuveloServiceRequest<QuveloDailyBonusRefresh> DailyBonusRefreshRequest();

}  // namespace Quvelo::Services::QuveloServiceManager
