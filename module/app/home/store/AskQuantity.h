#pragma once

#include <optional>
#include <string>

#include "engine/scene/Routine.h"

/// How many the user owns, asked of the service: an answer that would have told it was lost. From then on it is what the
/// account says, too. Nothing when the service can't be asked either.
engine::RoutineOf<std::optional<int32_t>> AskQuantity(std::string id);

/// No answer came to a purchase, but it may have been paid: then there are more than before. Balances are asked for, too.
engine::RoutineOf<bool> HasComeAllTheSame(std::string id, int32_t before);
