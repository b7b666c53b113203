#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "engine/scene/Routine.h"

/// What the service says that the user has, when an answer that would have told it was lost. False: nobody answers. From
/// then on it is known here, too.
class AccountSync {
public:
    static engine::RoutineOf<bool> Items(std::vector<std::string> ids);
    static engine::RoutineOf<bool> Credits();

    /// How many the user has, and until when: to be compared later.
    static engine::Json Now(const std::string& id);
    /// Of these things, with what `Now` told: those that have come since, or last longer. Nothing when nobody answers.
    static engine::RoutineOf<std::optional<std::vector<std::string>>> MoreOf(engine::Json before);

    /// Of locked things: those that an advert has opened.
    static engine::RoutineOf<std::optional<std::vector<std::string>>> UnlockedOf(
        engine::Json before);

    /// Both balances, for what costs or gives some; then whether they have changed.
    static engine::Json CreditsNow();
    static engine::RoutineOf<std::optional<std::vector<std::string>>> ChangeOf(engine::Json before);
};
