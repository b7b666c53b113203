#pragma once

#include <string>

#include "engine/scene/SceneObject.h"
#include "module/app/world/movement/QuveloWorldJoystick.h"

namespace QuveloWorld {

/// Flies through a map that is loaded alone, without a room, to see how it looks.
class WorldBackgroundTestLoader : public engine::Component {
public:
    /// The map's scene.
    std::string scene;
    /// Below this object, which turns and moves while the camera looks up and down.
    engine::Ref<engine::SceneObject> cam;
    engine::Ref<QuveloWorldJoystick> moveJoystick;
    engine::Ref<QuveloWorldJoystick> viewJoystick;
    engine::Ref<QuveloWorldJoystick> dragJoystick;

    void OnStart() override;
    void OnLateFrame() override;
};

}  // namespace QuveloWorld
