#pragma once

#include "engine/graphics/Camera.h"

namespace QuveloParty {

/// Beside a canvas: what stands on it has the same size on a phone held upright or wide, and all of it is seen.
class PartyCanvas : public engine::Component {
public:
    void OnCreate() override;
};

/// Moves a panel to the side until it stands straight above or below something that the camera sees, on every screen.
void LineUp(engine::SceneObject& panel, const engine::SceneObject& place,
            const engine::Camera& camera);

}  // namespace QuveloParty
