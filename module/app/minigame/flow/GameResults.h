#pragma once

#include "module/app/minigame/flow/GameFeature.h"
#include "module/app/minigame/net/IGameServer.h"

namespace MiniGame {

/// Shows how the game ended, and leads home or into the next one.
class GameResults : public GameFeature {
public:
    void Init() override;

private:
    void Show(const std::vector<BattleResult>& results);
};

}  // namespace MiniGame
