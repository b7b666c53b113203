#pragma once

#include "engine/scene/Waits.h"
#include "module/app/minigame/flow/GameFeature.h"

namespace MiniGame {

/// How long the game still lasts, as all devices show it.
class GameCountdown : public GameFeature {
public:
    /// Seconds that are left.
    int gameEndTime() const { return gameEndTime_; }

    void Init() override;
    void OnMatched() override;
    void OnGameStart() override;
    void OnGameOver() override { clock_.End(); }

private:
    void Tick();

    int gameEndTime_ = 0;
    /// Since the last tick: that one shows the server's very number.
    bool wasChecked_ = false;
    engine::Connection clock_;
};

}  // namespace MiniGame
