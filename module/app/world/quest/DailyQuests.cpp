/*
 * Keeps the quests the server told for one day and works out which of them are unlocked, shown or
 * still to do. Set fills the list and Replace swaps single entries. The views are computed from
 * that list at each call, so they need no update after a change.
 */
#include "module/app/world/quest/DailyQuests.h"

#include <algorithm>
#include <cmath>

#include "module/app/master-data/Quests.h"

namespace QuveloWorld {

void DailyQuests::Set(const qwpb::ResGetQuest& told) {
    quests_.clear();
    // Days and seconds are reckoned with it.
    constexpr double farthest = 1e10;
    // The magnitude counts, so 5e10 and -5e10 both end up as 1e10, far in the future.
    bool isTime = std::abs(told.timeexpire()) < farthest;
    expires_ = isTime ? told.timeexpire() : farthest;
    for (const auto& record : told.quest()) {
        // The first record of an id wins. A second one would stay stale, as Replace stops at the
        // first match.
        if (FindQuest(quests_, record.questid())) continue;
        quests_.push_back(
            WorldQuest::Make(record, std::string(WorldQuest::Daily), told.questgroupid()));
    }
}

bool DailyQuests::Replace(const QuestPtr& quest) {
    for (QuestPtr& present : quests_) {
        if (present->Id() != quest->Id()) continue;
        // A taken reward is final: an older state that arrives late must not lock the following
        // quests again.
        if (present->record.reward() && !quest->record.reward()) return false;
        present = quest;
        return true;
    }
    return false;
}

QuestPtr DailyQuests::GetPrevQuest(const WorldQuest& quest) const {
    return FindQuest(quests_, MasterData::QuestGroup::GetPrevQuest(quest.group, quest.Id()));
}

bool DailyQuests::IsUnlocked(const WorldQuest& quest) const {
    QuestPtr before = GetPrevQuest(quest);
    // Tables may lead round in a circle.
    for (size_t steps = 0; before && steps < quests_.size(); ++steps) {
        // The whole chain back to the first quest must be rewarded, not just the direct
        // predecessor. In a circle `before` is still set when the steps run out, so the quest
        // stays locked.
        if (!before->record.reward()) return false;
        before = GetPrevQuest(*before);
    }
    return !before;
}

QuestList DailyQuests::GetViewDailyQuest() const {
    QuestList list;
    std::ranges::copy_if(quests_, std::back_inserter(list),
                         [this](const QuestPtr& quest) { return IsUnlocked(*quest); });
    std::ranges::stable_sort(list, [](const QuestPtr& a, const QuestPtr& b) {
        return ComesBefore({a->record, a->rules.get()}, {b->record, b->rules.get()});
    });
    return list;
}

QuestList DailyQuests::GetProgressDailyQuest() const {
    QuestList list = GetViewDailyQuest();
    std::erase_if(list, [](const QuestPtr& quest) {
        return quest->record.reward() || quest->IsClear() || !quest->IsHere();
    });
    return list;
}

bool DailyQuests::HasReward() const { return std::ranges::any_of(quests_, &WorldQuest::HasReward); }

int DailyQuests::CountRewarded() const {
    return int(std::ranges::count_if(quests_,
                                     [](const QuestPtr& quest) { return quest->record.reward(); }));
}

}  // namespace QuveloWorld
