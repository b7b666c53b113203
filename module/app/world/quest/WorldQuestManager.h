#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "module/app/state/SharedVariable.h"
#include "module/app/world-network/connection/UnaryResult.h"
#include "module/app/world/quest/Achievements.h"
#include "module/app/world/quest/DailyQuests.h"
#include "module/app/world/room/QuestCheck.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

struct Reward;

/// The user's quests: the day's and the map's. It hears what the user does, tells the server what counts, and keeps what
/// the server answers.
class WorldQuestManager : public WorldFeature, public IQuests {
public:
    /// After everything that a frame may bring about.
    static constexpr int Order = 400;
    enum class LOAD_STATE : int32_t { NONE, LOADING, LOADED, ERROR };

    // --- What the user does

    void OnDone(std::string_view questType, std::string_view param) override;
    /// All that came together in a frame, at its end: the type and its parameter.
    engine::Event<const std::string&, const std::string&> checked;

    // --- What there is

    const DailyQuests& Daily() const { return daily_; }
    const Achievements& Achieved() const { return achievements_; }
    bool IsDailyLoaded() const { return loadState_ == LOAD_STATE::LOADED; }
    /// Also where the map has none.
    bool IsAchieveLoaded() const {
        return achievements_.Category().empty() || achieveState_ == LOAD_STATE::LOADED;
    }
    /// Seconds until the next day's come; below 0 when they are overdue.
    int RemainSec() const;
    /// None for a period without end.
    std::optional<double> AchieveRemainSec() const;
    /// What has changed, and which quest or why: "dailyload", "achievementload", "clear", "complete", "reward".
    engine::Event<const std::string&, const std::string&> OnRefresh;
    struct News {
        std::string what;
        std::string quest;
    };
    /// What `OnRefresh` has told last, or is telling now; empty before that.
    const News& LatestNews() const { return latestNews_; }
    /// For scripts of maps: "open", "clear", "reward", "complete", "complete_or_reward", "clear_or_complete_or_reward";
    /// any other text for all of this map.
    std::vector<std::string> GetQuestIDs(std::string_view state) const;

    void Load();
    /// Does nothing while it is under way.
    void LoadDaily();
    void LoadAchievement(const std::string& reason = {});

    // --- News

    /// Whether the day's quests have something new for the user.
    bool hasNew() const { return hasNew_; }
    /// The user has seen them.
    void ClearNewQuestFlag();
    void MarkNewAchieveQuests();

    // --- What moves a quest on

    template <typename Response>
    using Answered = std::function<void(const Response&)>;
    /// A cleared achievement is confirmed by the user. An answer without a quest has changed nothing.
    void RequestComplete(const QuestPtr& quest, Answered<qwpb::ResSetQuestCompleted> answered,
                         OnCallFailed failed = {});
    void RequestReward(const QuestPtr& quest, Answered<qwpb::ResGetReward> answered,
                       OnCallFailed failed = {});

    // --- How the map sets its achievements up

    struct AchievementTexts {
        std::string title;
        std::string next;
        std::string completeAll;
        std::string noQuest;
    };
    struct AchievementData {
        std::string category;
        std::vector<std::string> activeGroups;
        std::vector<std::string> hiddenQuests;
        AchievementTexts texts;
        /// Of the button in the HUD; "" for none.
        std::string icon;
        bool showsCount = true;
    };
    /// And loads them.
    void SetAchievements(const AchievementData& data);
    /// Keys of texts; "" for the usual ones.
    const AchievementTexts& Texts() const { return texts_; }
    // For the HUD. Each may be missing.
    engine::Shared<BoolVariable> hasNewAchieveQuestReward;
    engine::Shared<BoolVariable> isAchieveQuestButtonShow;
    engine::Shared<BoolVariable> isAchieveQuestCountShow;
    engine::Shared<StringVariable> achieveQuestButtonIcon;
    engine::Shared<StringVariable> achieveQuestCount;

    // --- Coins that the events of maps give

    /// The map has no event any more.
    void EndMapEvent();
    /// 0 until the day's quests are there.
    int GetEventCoin(const std::string& eventId) const;
    bool IsReceivedEventStep(const std::string& eventId, int step) const;
    void SetReceiveEventStop(const std::string& eventId, int step);
    /// `step` is what it takes; `rewardType` stands in the event's row. Some servers don't tell what they give.
    void RequestEventReward(const std::string& rewardType, const std::string& eventId, int step,
                            std::function<void(const Reward& told)> received, OnCallFailed failed);

    void Init() override;
    void Term() override;
    void OnLateFrame() override;

private:
    struct EventCoins {
        int coins = 0;
        std::set<int> received;
    };

    using Loaded = std::function<void(bool isKnown)>;
    void AskDaily(Loaded loaded);
    void AskAchievements(const std::string& reason, Loaded loaded);
    /// An answer about the quest is lost: what has become of it stands in the server's lists. Null when these can't be
    /// had either.
    void FindOut(const QuestPtr& quest, std::function<void(const QuestPtr& now)> found);

    void SetDaily(const qwpb::ResGetQuest& told);
    void TellOpened();
    /// The day's end as statistics name it.
    std::string Period() const;
    void Tell(const char* event, engine::Json data) const;
    void ReloadDailyFlag();
    void UpdateAchieveNew();
    std::string ConfirmedStamp() const;

    void OnSecond();
    /// Quests that want something to last.
    void CountSeconds(const QuestList& quests);
    void Evaluate(const WorldQuest& quest, const std::string& type, const std::string& param);
    void RequestClear(const QuestPtr& quest, const std::string& parameter);
    void SendProgress(const QuestPtr& quest, const std::string& parameter, OnCallFailed failed);
    void OnProgress(const QuestPtr& quest, const qwcommonpb::Quest& told);
    void TellProgress(const WorldQuest& before, const WorldQuest& now);
    void OnReward(const QuestPtr& quest, const qwpb::ResGetReward& told);
    /// As the tables say it.
    qwpb::ResGetReward RewardFor(const WorldQuest& quest) const;
    void OnMapEvent(const qwcommonpb::RoomInfo& room);
    /// While its reward can be had.
    void ShowMapEvent() const;

    std::vector<std::pair<std::string, std::string>> checkList_;
    News latestNews_;

    DailyQuests daily_;
    LOAD_STATE loadState_ = LOAD_STATE::NONE;
    double askedAt_ = 0;
    bool hasNew_ = false;

    Achievements achievements_;
    LOAD_STATE achieveState_ = LOAD_STATE::NONE;
    /// Only the latest question's answer counts.
    int achieveQuestion_ = 0;
    AchievementTexts texts_;

    /// How long a quest's other conditions have held, by category and id.
    std::map<std::string, int> seconds_;
    std::map<std::string, EventCoins> events_;
    /// Empty without one.
    qwcommonpb::Event mapEvent_;
};

}  // namespace QuveloWorld
