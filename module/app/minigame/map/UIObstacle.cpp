/*
 * Shows hit points as a share of TotalHP, so 30 of 120 fills a quarter.
 */
#include "module/app/minigame/map/UIObstacle.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(MiniGame::UIObstacle, "MiniGame.UIObstacle", HP, TotalHP)

void MiniGame::UIObstacle::SetHP(int value) {
    HP->filled = TotalHP > 0 ? std::clamp(float(value) / float(TotalHP), 0.F, 1.F) : 0;
}
