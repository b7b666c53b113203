#include "module/app/world/camera/ThirdPersonCamera.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/world/hub/WorldPlayerRegistry.h"

ENGINE_COMPONENT(QuveloWorld::ThirdPersonCamera, "QuveloWorld.ThirdPersonCamera")

namespace QuveloWorld {

ThirdPersonCamera* ThirdPersonCamera::instance() {
    return engine::Scenes::First<ThirdPersonCamera>();
}

engine::Quaternion ThirdPersonCamera::GetCameraDirection() const {
    return engine::FromAngles({0, turn_, 0});
}

void ThirdPersonCamera::ForceUpdate() {
    PlayerInfo* user = WorldPlayerRegistry::Local();
    if (!user || !user->object) return;
    constexpr float distance = 4;
    constexpr float height = 1.2F;
    engine::Vector3 target = user->object->Position() + engine::Vector3(0, height, 0);
    engine::Vector3 behind = engine::FromAngles({15, turn_, 0}) * engine::Vector3(0, 0, -distance);
    Object().SetPosition(target + behind);
    Object().LookAt(target);
}

}  // namespace QuveloWorld
