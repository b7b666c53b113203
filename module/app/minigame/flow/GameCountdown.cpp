/*
 * Counts the seconds left in a game down, follows the server's time checks and leads home if the
 * game isn't ended soon after zero.
 */
#include "module/app/minigame/flow/GameCountdown.h"

#include <cstdlib>

#include "engine/base/Record.h"
#include "module/app/minigame/flow/GameRoad.h"

ENGINE_COMPONENT(MiniGame::GameCountdown, "MiniGame.GameCountdown")

namespace MiniGame {

void GameCountdown::Init() {
    Find<IGameServer>()->onGameEvent.Add(*this, [this](const GameEvent& event) {
        if (event.type != GameEvent::TimeCheck || !event.param) return;
        // With 100 seconds left, a check of 99 or 101 changes nothing, while 98 is taken over.
        if (std::abs(*event.param - gameEndTime_) < 2) return;
        gameEndTime_ = *event.param;
        wasChecked_ = true;
    });
}

void GameCountdown::OnMatched() { gameEndTime_ = Find<GameRoad>()->gameConfig().gameTime; }

void GameCountdown::OnGameStart() {
    OnMatched();
    wasChecked_ = false;
    clock_ = engine::Every(*this, 1, [this](float) { Tick(); });
}

void GameCountdown::Tick() {
    // The first tick after a check keeps the number: 98 is shown as 98, then as 97.
    if (!std::exchange(wasChecked_, false)) --gameEndTime_;
    if (gameEndTime_ > 0) return;
    gameEndTime_ = 0;
    clock_.End();
    // The result should be there by now.
    constexpr double patience = 5;
    clock_ = engine::After(*this, patience, [this] { Find<GameRoad>()->ReturnToQuvelo(); });
}

}  // namespace MiniGame
