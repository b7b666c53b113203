#pragma once

#include <string>
#include <vector>

#include "engine/scene/DataAsset.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/movement/QuveloWorldJoystick.h"

namespace QuveloWorld::Game {

/// How one moves and looks around in a jump map.
class JumpGameEnvironmentSettings : public engine::DataAsset {
public:
    // Factors.
    float gravityModifier = 0;
    float jumpModifier = 0;
    /// Degrees for each unit of a drag.
    float scrollSensitive = 25;
    /// The jump button's size, compared with other maps.
    float jumpButtonScale = 1.5F;
    /// From where other maps have it.
    engine::Vector2 jumpButtonPosition;
    /// Where the thumb may begin to steer.
    engine::Vector2 joystickArea{416, 350};
    bool isFixedJoystick = false;
    /// The steepest look down.
    float camYMax = 80;
};

/// Stands in a jump map: its settings hold as long as the map does.
class JumpGameSettingLoader : public engine::Component {
public:
    engine::Shared<JumpGameEnvironmentSettings> environment;

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void ChangeGravity(float factor);
    void ChangeJumpButton();
    void FreeJoystick(const engine::SceneObject& hud);
    engine::Routine ShowJoystickGuide(engine::Ref<QuveloWorldJoystick> joystick);

    VezeZurozu::Net::PoolSlot guide_;
    /// The jump button, if the map moves it, and where it is by that.
    engine::Ref<engine::UiRect> jump_;
    engine::Vector2 moved_;
};

}  // namespace QuveloWorld::Game
