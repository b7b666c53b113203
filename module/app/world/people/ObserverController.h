#pragma once

#include "engine/physics/Body.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/camera/CameraView.h"

namespace QuveloWorld {

/// Of a user who watches in place of playing: goes with another player, or flies as a small drone where the joystick and
/// the camera point. The camera looks at either.
class ObserverController : public engine::Component {
public:
    void Follow(engine::SceneObject& player);
    void PlayDrone(engine::Vector3 position, engine::Vector3 angles);

    /// Whether the user wants to see the drone.
    static bool IsShowDrone();
    static void SetShowDrone(bool isShown);

    void OnFrame() override;

private:
    void SetFlying(bool isFlying);
    void Fly() const;
    void ShowDrone();

    engine::Ref<engine::SceneObject> followed_;
    engine::Ref<CameraView> view_;
    engine::Ref<engine::SceneObject> droneRoot_;
    VezeZurozu::Net::PoolSlot drone_;
    bool isFlying_ = false;
};

}  // namespace QuveloWorld
