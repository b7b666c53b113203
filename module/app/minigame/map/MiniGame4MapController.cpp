#include "module/app/minigame/map/MiniGame4MapController.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"

ENGINE_COMPONENT(MiniGame::MiniGame4MapController, "MiniGame.MiniGame4MapController")

namespace MiniGame {

MiniGame4MapController* MiniGame4MapController::Instance() {
    return engine::Scenes::First<MiniGame4MapController>();
}

}  // namespace MiniGame
