#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "module/app/master-data/TowerOfTraining.h"
#include "module/app/room-common/OneCall.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world-protocol/Quests.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// The week's quests on the practice courses.
class JumpPracticeQuests : public WorldFeature {
public:
    using Quest = MasterData::TowerOfTrainingQuest::Found;

    /// Nothing before the server has told of them.
    const std::optional<qwpb::JumpTrainingQuestInfo>& Info() const { return info_; }
    /// In the group's order, then those that only the server knows of.
    std::vector<Quest> Listed() const;
    /// The user's progress; null for one that isn't this week's.
    const qwpb::JumpTrainingQuest* Progress(std::string_view quest) const;
    bool IsClear(const qwpb::JumpTrainingQuest& quest) const;
    bool IsRewarded(std::string_view quest) const;
    /// Some reward waits to be collected.
    bool HasNew() const;
    /// Whether one of them is about that course.
    bool IsAbout(std::string_view course) const;

    /// Claims a quest's reward, and the one for all of them.
    void Collect(const std::string& quest);
    void CollectTotal();
    /// Takes what the server has answered.
    void TakeReward(const std::string& quest, const qwpb::CashItem& cash);
    void TakeTotalReward(const std::string& group, const qwpb::CashItem& cash);

    engine::Event<> OnRefreshPracticeQuest;

    void Init() override;
    void OnRoomReentered() override;

private:
    void Load();
    void Take(const qwpb::JumpTrainingQuestInfo& info);
    void OnProgress(const qwpb::JumpTrainingQuest& quest);
    void Changed();
    void Receive(const qwpb::CashItem& cash);
    /// After a lost call the server is asked for what it has counted; `given` then says what the claim has brought.
    void OnClaimFailed(const engine::RpcStatus& status, const std::string& label,
                       std::function<qwpb::CashItem()> given);
    void Open();
    /// Once a week the button explains itself.
    engine::Routine ShowTooltip();

    const TrainingGoal* GoalOf(const std::string& quest) const;

    std::optional<qwpb::JumpTrainingQuestInfo> info_;
    std::map<std::string, TrainingGoal> goals_;
    bool wasLoaded_ = false;
    OneCall claim_;
    PoolSlot stamp_;
};

}  // namespace QuveloWorld
