/*
 * Hands the base controller a list of feature names ending in "*". The array is static, so the
 * returned span outlives the call.
 */
#include "module/app/minigame/flow/MiniGame4Controller.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(MiniGame::MiniGame4Controller, "MiniGame.MiniGame4Controller")

namespace MiniGame {

std::span<const std::string_view> MiniGame4Controller::FeatureOrder() const {
    static constexpr std::string_view order[] = {"Game4NetMgr", "Players",       "GameMap",
                                                 "GameRoad",    "GameCountdown", "*"};
    return order;
}

}  // namespace MiniGame
