#pragma once

#include <optional>

#include "engine/base/Answer.h"
#include "module/app/minigame/flow/GameFeature.h"

namespace MiniGame {

/// The map that is played on, and what lies on it: items, coins and obstacles.
class GameMap : public GameFeature {
public:
    /// The one of the match. Its root has a `MiniGame4MapController` afterwards.
    engine::Answer<> Load();
    /// A place of the table; none when that has no such number.
    std::optional<engine::Vector3> Point(int posId) const;

private:
    engine::Answer<> LoadBuilt(const std::string& code);
};

}  // namespace MiniGame
