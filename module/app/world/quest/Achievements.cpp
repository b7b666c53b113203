/*
 * Holds one category's quests as the server tells them and answers what is open, shown, completed
 * or rewarded. doing_ and closed_ are the source, while open_ and active_ are derived from them by
 * Sort, which has to run after every change to the first two. SetCategory comes first: a new
 * category wipes everything, including active groups and hidden quests that were set before.
 */
#include "module/app/world/quest/Achievements.h"

#include <algorithm>
#include <cmath>

#include "module/app/master-data/Quests.h"

namespace QuveloWorld {

namespace {

void Remove(QuestList& quests, const std::string& id) {
    std::erase_if(quests, [&](const QuestPtr& quest) { return quest->Id() == id; });
}

// Counts the rows of the tables, not what the server has sent, and so tells when a group is full.
int CountOf(const std::string& group) {
    using MasterData::QuestGroupRow;
    return int(MasterData::QuestGroup::Where(&QuestGroupRow::group, group).size());
}

}  // namespace

// --- Set-up ----------------------------------------------------------------------------------------

bool Achievements::SetCategory(const std::string& category) {
    // The same category again keeps all progress, and false tells the caller that nothing was
    // reset.
    if (category_ == category) return false;
    *this = {};
    category_ = category;
    if (category.empty()) return true;
    for (const auto& group : MasterData::AchievementGroup::Get(category)) {
        // The order of the tables is kept, because Sort ranks the groups by it.
        groups_.emplace_back(group.groupName, CountOf(group.groupName));
    }
    return true;
}

void Achievements::SetActiveGroups(const std::vector<std::string>& groups) {
    activeGroups_ = {groups.begin(), groups.end()};
    Sort();
}
void Achievements::SetHiddenQuests(const std::vector<std::string>& quests) {
    hiddenQuests_ = {quests.begin(), quests.end()};
}

// --- What the server tells -------------------------------------------------------------------------

void Achievements::Set(const qwpb::ResGetAchievement& told) {
    doing_.clear();
    closed_.clear();
    completeGroups_.clear();
    expires_.reset();
    // Without a positive end the achievements don't expire, and expires_ stays empty.
    if (told.enddt() > 0) expires_ = told.enddt();
    auto add = [this](const auto& records, const std::string& group, QuestList& list) {
        for (const auto& record : records) {
            QuestPtr quest = WorldQuest::Make(record, category_, group);
            // Without its place in the group nobody knows what comes before it.
            if (quest->rules && quest->rules->display) list.push_back(quest);
        }
    };
    // A group still under way may have completed quests too. They are closed, but the group isn't
    // marked as complete.
    for (const auto& group : told.doing()) {
        add(group.doing(), group.group(), doing_);
        add(group.completed(), group.group(), closed_);
    }
    for (const auto& group : told.completed()) {
        add(group.completed(), group.group(), closed_);
        completeGroups_.insert(group.group());
    }
    Sort();
}

// Looks only among the quests under way. If the quest isn't there, nothing changes and the caller
// gets false.
bool Achievements::Replace(const QuestPtr& quest) {
    for (QuestPtr& present : doing_) {
        if (present->Id() != quest->Id()) continue;
        present = quest;
        Sort();
        return true;
    }
    return false;
}

void Achievements::Complete(const QuestPtr& quest) {
    // Taken out of both lists first, so that a quest told twice is still counted once below.
    Remove(doing_, quest->Id());
    Remove(closed_, quest->Id());
    closed_.push_back(quest);
    auto done = std::ranges::count(closed_, quest->group, &WorldQuest::group);
    // In a group of five rows the fifth closed quest completes it. A group that the tables don't
    // have counts 0 and is never completed here.
    if (done > 0 && done == CountOf(quest->group)) completeGroups_.insert(quest->group);
    Sort();
}

// Puts the newer record in place of the closed one. The completed groups are left as they are.
void Achievements::Reward(const QuestPtr& quest) {
    Remove(closed_, quest->Id());
    closed_.push_back(quest);
    Sort();
}

void Achievements::Sort() {
    open_.clear();
    active_.clear();
    for (const QuestPtr& quest : doing_) {
        // A quest whose predecessors aren't all closed gets into neither list.
        if (!IsPrerequisiteCompleted(*quest)) continue;
        if (!quest->IsClear() && quest->IsHere()) open_.push_back(quest);
        if (IsShown(*quest)) active_.push_back(quest);
    }
    QuestList completed;
    std::ranges::copy_if(closed_, std::back_inserter(completed),
                         [this](const QuestPtr& quest) { return IsShown(*quest); });
    auto place = [this](const QuestPtr& quest) {
        auto group =
            std::ranges::find(groups_, quest->group, &decltype(groups_)::value_type::first);
        // False sorts before true, so cleared quests come first, then the order of groups, then
        // the place in the group. A cleared quest of the second group gives (false, 1, 3) and
        // precedes (true, 0, 1). An unknown group ranks behind all others. Set drops quests
        // without a display; the other methods must be given quests that have one.
        return std::tuple(!quest->IsClear(), group - groups_.begin(), *quest->rules->display);
    };
    std::ranges::stable_sort(active_, {}, place);
    std::ranges::stable_sort(completed, {}, place);
    // Sorted apart and appended, so closed quests follow all those under way.
    active_.insert(active_.end(), completed.begin(), completed.end());
}

// --- What there is ---------------------------------------------------------------------------------

QuestPtr Achievements::GetAchieveQuest(std::string_view id) const {
    QuestPtr quest = FindQuest(closed_, id);
    return quest ? quest : FindQuest(doing_, id);
}

// Follows the whole chain back, not just one step: for the third quest both the second and the
// first must be closed. Each step uses up one closed quest, so with two of them a sound chain ends
// within the limit. A circle still has a predecessor left then, and counts as not completed.
bool Achievements::IsPrerequisiteCompleted(const WorldQuest& quest) const {
    std::string before = MasterData::QuestGroup::GetPrevQuest(quest.group, quest.Id());
    // Tables may lead round in a circle.
    for (size_t steps = 0; !before.empty() && steps <= closed_.size(); ++steps) {
        if (!FindQuest(closed_, before)) return false;
        before = MasterData::QuestGroup::GetPrevQuest(quest.group, before);
    }
    return before.empty();
}

bool Achievements::IsListed(std::string_view id) const {
    if (!IsHidden(id)) return true;
    QuestPtr quest = GetAchieveQuest(id);
    // A hidden quest has to be known from the server, and either cleared or within reach.
    return quest && (quest->IsClear() || IsPrerequisiteCompleted(*quest));
}

int Achievements::GetTotalAchieveQuestCount() const {
    int total = 0;
    for (const auto& [group, count] : groups_) total += count;
    for (const std::string& id : hiddenQuests_) {
        // Groups of 5 and 3 with two hidden quests, one of them listed, give 7.
        if (!IsListed(id)) --total;
    }
    // A map may keep secrets of groups that the tables don't have.
    return std::max(total, 0);
}

bool Achievements::IsActiveGroupsCompleted() const {
    // Includes needs both sides sorted, and it holds for an empty one, hence the test for active
    // groups before it.
    return !category_.empty() && !activeGroups_.empty() &&
           std::ranges::includes(completeGroups_, activeGroups_);
}
bool Achievements::IsAllGroupsCompleted() const {
    return !category_.empty() && std::ranges::all_of(groups_, [this](const auto& group) {
        return completeGroups_.contains(group.first);
    });
}

// Something is new when a closed quest has a reward that wasn't taken, or when one under way is
// cleared but not yet recorded as completed.
bool Achievements::HasNew() const {
    auto waits = [](const QuestPtr& quest) {
        return quest->record.completed() && !quest->record.reward() &&
               MasterData::QuestReward::Get(quest->Id());
    };
    return std::ranges::any_of(closed_, waits) ||
           std::ranges::any_of(doing_, [](const QuestPtr& quest) {
               return quest->IsClear() && !quest->record.completed();
           });
}

int Achievements::CountRewarded() const {
    return int(std::ranges::count_if(closed_,
                                     [](const QuestPtr& quest) { return quest->record.reward(); }));
}

}  // namespace QuveloWorld
