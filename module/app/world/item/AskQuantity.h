#pragma once

#include <optional>
#include <string>

#include "engine/scene/Routine.h"

namespace QuveloWorld {

/// How many the user owns, asked of the service: an answer that would have told it was lost. From then on it is what the
/// account says, too. Nothing when the service can't be asked either.
engine::RoutineOf<std::optional<int32_t>> AskQuantity(std::string id);

}  // namespace QuveloWorld
