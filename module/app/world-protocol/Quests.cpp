/*
 * Answers questions about quests by setting the user's record against the rules from the tables,
 * which may be null. Everything is computed from the arguments and nothing is kept. The texts
 * returned are views into the rules, so they last no longer than those do.
 */
#include "module/app/world-protocol/Quests.h"

#include "engine/base/Text.h"
#include "module/app/world-protocol/qw.pb.h"

namespace {

const QuestRules::Action* NextAction(const qwcommonpb::Quest& quest, const QuestRules& rules) {
    if (rules.actions.empty()) return nullptr;
    if (!rules.sequence) return &rules.actions.front();
    std::vector<std::pair<int, const QuestRules::Action*>> steps;
    for (const auto& action : rules.actions) {
        // A detail that is no number puts its step last; the stable sort then keeps equal ones in
        // table order.
        steps.emplace_back(engine::Text::Read<int32_t>(action.detail).value_or(INT_MAX), &action);
    }
    std::ranges::stable_sort(steps, {}, [](const auto& step) { return step.first; });
    // The count of steps done is the index of the next one, whatever their numbers are. With three
    // steps a count of 7 gives the last and -1 the first.
    return steps[std::clamp(quest.cnt(), 0, static_cast<int>(steps.size()) - 1)].second;
}

}  // namespace

bool IsClear(const qwcommonpb::Quest& quest, const QuestRules* rules) {
    return rules && quest.cnt() >= rules->count;
}

std::string_view DescriptionKey(const qwcommonpb::Quest& quest, const QuestRules* rules) {
    if (!rules) return {};
    const auto* action = NextAction(quest, *rules);
    return action && !action->descriptionKey.empty() ? action->descriptionKey
                                                     : rules->descriptionKey;
}

bool HasType(const QuestRules* rules, std::string_view type) {
    return rules &&
           std::ranges::any_of(rules->actions, [&](const auto& a) { return a.type == type; });
}

bool ComesBefore(const ListedQuest& a, const ListedQuest& b) {
    auto place = [](const ListedQuest& one) {
        int display = one.rules ? one.rules->display.value_or(INT_MAX) : INT_MAX;
        // Tuples compare from the left and false comes before true, hence the negated IsClear. A
        // missing place counts as INT_MAX and so comes last among its equals.
        return std::tuple(one.quest.reward(), !IsClear(one.quest, one.rules), display);
    };
    return place(a) < place(b);
}

bool IsClear(const qwpb::JumpTrainingQuest& quest, const TrainingGoal* goal) {
    return goal && quest.cnt() >= goal->clears.value_or(1);
}

bool HasTotalReward(const qwpb::JumpTrainingQuestInfo& info) {
    // An empty group passes as well, since 0 >= 0.
    return info.completequestlist_size() >= info.questlist_size() && !info.totalreward();
}

bool HasReward(const qwpb::JumpTrainingQuestInfo& info, const TrainingGoals& goals) {
    return std::ranges::any_of(info.questlist(), [&](const qwpb::JumpTrainingQuest& quest) {
        return std::ranges::count(info.completequestlist(), quest.questid()) == 0 &&
               IsClear(quest, goals(quest.questid()));
    });
}

bool HasNew(const qwpb::JumpTrainingQuestInfo& info, const TrainingGoals& goals) {
    return HasTotalReward(info) || HasReward(info, goals);
}
