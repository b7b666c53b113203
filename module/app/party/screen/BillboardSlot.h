#pragma once

#include "engine/graphics/Camera.h"

namespace QuveloParty {

/// A player's place in the lobby: turns about its own axis to face the camera.
class BillboardSlot : public engine::Component {
public:
    /// The main one unless set.
    engine::Ref<engine::Camera> targetCamera;

    void OnEnable() override { Turn(); }
    void OnFrame() override { Turn(); }

private:
    void Turn();
};

/// Rises and sinks to its height, a tenth of the rest of the way in each frame.
class RankSlot : public engine::Component {
public:
    float toYPosition = 0;

    void OnFrame() override;
};

}  // namespace QuveloParty
