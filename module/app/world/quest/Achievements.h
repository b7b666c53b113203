#pragma once

#include <map>
#include <optional>
#include <set>

#include "module/app/world/quest/WorldQuest.h"

namespace QuveloWorld {

/// What can be achieved in a map: groups of quests, of which one leads to the next. The map says which category it has.
class Achievements {
public:
    // --- As the map sets it up

    /// False when it was that one already.
    bool SetCategory(const std::string& category);
    const std::string& Category() const { return category_; }
    /// Only these are shown; none: all.
    void SetActiveGroups(const std::vector<std::string>& groups);
    /// They count towards the total only once they can be reached.
    void SetHiddenQuests(const std::vector<std::string>& quests);

    // --- As the server tells it

    void Set(const qwpb::ResGetAchievement& told);
    /// Progress. False when it is completed by now.
    bool Replace(const QuestPtr& quest);
    void Complete(const QuestPtr& quest);
    /// Its reward was taken.
    void Reward(const QuestPtr& quest);
    /// Seconds since 1970; none for a period without end.
    std::optional<double> Expires() const { return expires_; }

    // --- What there is

    /// Null for an unknown one.
    QuestPtr GetAchieveQuest(std::string_view id) const;
    /// What can be done here and now.
    const QuestList& Open() const { return open_; }
    /// What the user sees: first what is cleared, in the order of the groups; then what is completed.
    const QuestList& Active() const { return active_; }
    const QuestList& Closed() const { return closed_; }

    bool IsPrerequisiteCompleted(const WorldQuest& quest) const;
    bool IsHidden(std::string_view id) const { return hiddenQuests_.contains(id); }
    /// Not hidden, or it can be reached by now.
    bool IsListed(std::string_view id) const;
    int GetTotalAchieveQuestCount() const;
    bool IsGroupCompleted(std::string_view group) const { return completeGroups_.contains(group); }
    bool IsActiveGroupsCompleted() const;
    bool IsAllGroupsCompleted() const;
    /// Something waits to be confirmed or taken.
    bool HasNew() const;
    int CountRewarded() const;

private:
    void Sort();
    bool IsShown(const WorldQuest& quest) const {
        return activeGroups_.empty() || activeGroups_.contains(quest.group);
    }

    using Names = std::set<std::string, std::less<>>;
    std::string category_;
    Names activeGroups_;
    Names hiddenQuests_;
    /// The category's, in their order, with how many quests each has.
    std::vector<std::pair<std::string, int>> groups_;

    /// As they were told.
    QuestList doing_;
    QuestList closed_;
    Names completeGroups_;
    std::optional<double> expires_;

    QuestList open_;
    QuestList active_;
};

}  // namespace QuveloWorld
