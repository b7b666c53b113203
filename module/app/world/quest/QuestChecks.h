#pragma once

#include <string>
#include <vector>

#include "module/app/world/quest/WorldQuest.h"

namespace QuveloWorld {

/// Something that the user did, as features report it.
struct QuestEvent {
    std::string type;
    std::string param;
    /// How long everything else that the quest asks for has held; -1: nobody has counted.
    int seconds = -1;
};

/// Whether quests count what the user did. Some conditions are met by the event alone, others by what the user's avatar is
/// doing now.
class QuestChecks {
public:
    /// What to tell the server, a parameter for each report; nothing when it doesn't count.
    static std::vector<std::string> Evaluate(const WorldQuest& quest, const QuestEvent& event);
    /// For quests that take time: everything else that this one asks for is so now.
    static bool HoldsBesidesDuration(const WorldQuest& quest);
    /// Who else is on a picture that is taken now: accounts.
    static std::vector<std::string> OthersOnPicture();
};

/// A place of the map that quests lead to.
class ILabeledPlace {
public:
    virtual ~ILabeledPlace() = default;
    /// Its name while that player is there; "" otherwise.
    virtual std::string LabelFor(std::string_view user) const = 0;
};

}  // namespace QuveloWorld
