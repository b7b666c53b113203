#pragma once

#include "engine/base/Answer.h"
#include "engine/scene/Routine.h"

namespace MiniGame {

/// Brings the game's tables, which `MsConfigData` reads.
class MiniGame4ServiceManager {
public:
    /// Fetches those that have changed, or can't be read here. The error says why they may be old.
    static engine::RoutineOf<engine::Result<>> CheckVersion();
};

}  // namespace MiniGame
