#pragma once

#include "module/app/world/quest/WorldQuest.h"

namespace QuveloWorld {

/// The quests of the day. In a group one leads to the next: it can be done once the former one's reward is taken.
class DailyQuests {
public:
    /// In place of the former day's.
    void Set(const qwpb::ResGetQuest& told);
    /// False when it isn't among them any more, or has gone on since: its reward is taken.
    bool Replace(const QuestPtr& quest);

    const QuestList& All() const { return quests_; }
    /// Seconds since 1970.
    double Expires() const { return expires_; }

    /// What the user sees: all that can be done or was done, in the order of the list.
    QuestList GetViewDailyQuest() const;
    /// What can be done here and now.
    QuestList GetProgressDailyQuest() const;
    /// Null for the first of a group.
    QuestPtr GetPrevQuest(const WorldQuest& quest) const;
    bool IsUnlocked(const WorldQuest& quest) const;
    bool HasReward() const;
    int CountRewarded() const;

private:
    QuestList quests_;
    double expires_ = 0;
};

}  // namespace QuveloWorld
