#pragma once

#include "engine/scene/SceneObject.h"

namespace MiniGame {

/// Keeps the game's camera above and behind the user's player, whichever way that looks.
class MiniGame4CameraFollow : public engine::Component {
public:
    static constexpr int Order = 100;

    engine::Vector3 offset{0, 5, -5};

    void OnLateFrame() override;
};

}  // namespace MiniGame
