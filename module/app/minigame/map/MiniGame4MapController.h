#pragma once

#include <functional>

#include "engine/scene/SceneObject.h"

namespace MiniGame {

/// On the map's root: what moves and shows there besides the players.
class MiniGame4MapController : public engine::Component {
public:
    /// Null without a map.
    static MiniGame4MapController* Instance();

    /// Somebody goes from one place to another by magic: `gone` is called after 0.7 s, `there` after 1.7 s.
    void GenerateTransferEffect(engine::Vector3 from, engine::Vector3 to,
                                std::function<void()> gone, std::function<void()> there);
};

}  // namespace MiniGame
