#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Picture.h"

namespace MiniGame {

/// How much an obstacle still bears. Beside a `Hovering`.
class UIObstacle : public engine::Component {
public:
    /// Its filled part is what is left.
    engine::Ref<engine::Picture> HP;
    /// When it appeared.
    int TotalHP = 0;

    void SetHP(int value);
};

}  // namespace MiniGame
