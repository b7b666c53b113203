#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "module/app/world-protocol/Forward.h"

// A quest's record tells the user's progress, the game's tables tell what the quest asks for. A server may
// know quests that our tables lack: their rules are null, they have no text and are never cleared.

/// What the tables say about a quest, the same for everybody.
struct QuestRules {
    struct Action {
        std::string type;
        /// A step's number, when the quest is a sequence.
        std::string detail;
        std::string descriptionKey;
        /// What it asks for; "" for anything.
        std::string parameter;
    };
    std::string titleKey;
    std::string descriptionKey;
    int count = 0;
    /// Whether its actions are steps, done one after the other.
    bool sequence = false;
    std::vector<Action> actions;
    /// Its place among the quests of its group.
    std::optional<int> display;
    /// Part of the map's name in which it is done; "" for anywhere.
    std::string map;
};

bool IsClear(const qwcommonpb::Quest& quest, const QuestRules* rules);
/// Of the step that comes next, else of the quest.
std::string_view DescriptionKey(const qwcommonpb::Quest& quest, const QuestRules* rules);
/// Whether an action of that type counts for the quest.
bool HasType(const QuestRules* rules, std::string_view type);

struct ListedQuest {
    const qwcommonpb::Quest& quest;
    const QuestRules* rules;
};
/// The order of lists: collected ones last, cleared ones first, then by their place. A strict order, fit
/// for any sort.
bool ComesBefore(const ListedQuest& a, const ListedQuest& b);

/// What a training quest asks for.
struct TrainingGoal {
    /// So many clears; otherwise one that was good enough.
    std::optional<int> clears;
};
bool IsClear(const qwpb::JumpTrainingQuest& quest, const TrainingGoal* goal);

using TrainingGoals = std::function<const TrainingGoal*(const std::string& quest)>;
/// Whether the reward for all quests of the group waits to be collected.
bool HasTotalReward(const qwpb::JumpTrainingQuestInfo& info);
/// Whether that of a single quest does.
bool HasReward(const qwpb::JumpTrainingQuestInfo& info, const TrainingGoals& goals);
/// Whether any reward waits.
bool HasNew(const qwpb::JumpTrainingQuestInfo& info, const TrainingGoals& goals);
