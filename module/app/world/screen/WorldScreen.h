#pragma once

#include "engine/scene/Component.h"

namespace QuveloWorld {

/// Beside a room's canvas, which it fits to the screen however the phone is held. Tells open popups of each turn.
class WorldScreen : public engine::Component {
public:
    /// Has a child for each `HudCorner`.
    engine::Ref<engine::SceneObject> hud;

    void OnCreate() override;

private:
    void Turn(bool isUpright);
    static void Tell(bool isUpright, bool isBefore);

    /// The way that open popups were told of last.
    bool isUpright_ = true;
};

}  // namespace QuveloWorld
