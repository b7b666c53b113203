#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "module/app/master-data/RewardIcon.h"
#include "module/app/world/quest/Achievements.h"

namespace QuveloWorld {

/// A quest's reward on the way through a category.
class AchievementRewardCellView : public engine::Component {
public:
    enum class State : uint8_t { Open, Complete, Rewarded };
    engine::Ref<MasterData::RewardIcon> icon;
    /// In place of a reward that is to surprise.
    engine::Ref<engine::SceneObject> iconHidden;
    /// Glows while the reward can be taken.
    engine::Ref<engine::SceneObject> rewardEffect;
    engine::Ref<engine::SceneObject> getFrame;
    engine::Ref<engine::Graphic> dotImage;

    void Init(const MasterData::QuestRewardRow& reward, State state, bool isHiddenReward);
    void SetState(State state);
    /// Takes the reward of a quest that is completed.
    void OnClick();

private:
    engine::Routine ShowTaken(qwpb::ResGetReward told);

    std::string questId_;
    bool isHidden_ = false;
    bool isAsking_ = false;
};

/// The way through a category's quests: a dot for each, a cell for those with a reward, and how far the user has come.
class AchievementRewardsView : public engine::Component {
public:
    static constexpr float CELL_WIDTH = 8;
    static constexpr float REWARD_CELL_WITDH = 48;

    engine::Ref<engine::SceneObject> cellsParent;
    engine::Ref<engine::SceneObject> dotCellTemplate;
    engine::Ref<AchievementRewardCellView> rewardCellTemplate;
    engine::Ref<engine::Slider> slider;
    engine::Ref<engine::ScrollView> scroll;
    float spacing = 35;

    /// A quest that is shown, and where it stands.
    struct Stop {
        std::string quest;
        bool hasReward = false;
        float position = 0;
        friend bool operator==(const Stop&, const Stop&) = default;
    };
    /// The category's, in their order. Hidden ones are there once they can be reached.
    static std::vector<Stop> Stops(const Achievements& achievements, float spacing);

    void Show();
    /// For a quest that was completed just now: goes to the last completed one, and shows what has come to light.
    void SetProgress(const std::string& quest);
    /// The last reward that can be seen; null for none.
    engine::SceneObject* LastVisibleReward() const;

    void OnStart() override;

private:
    void Build();
    /// Where the last completed quest stands.
    float Reached() const;
    engine::Routine Move(float to, float seconds, std::string quest);
    float WindowWidth() const;

    std::vector<Stop> stops_;
    std::map<std::string, engine::Ref<AchievementRewardCellView>, std::less<>> rewards_;
    std::vector<engine::Ref<engine::SceneObject>> cells_;
    engine::RoutineHandle moving_;
    bool userScroll_ = false;
};

}  // namespace QuveloWorld
