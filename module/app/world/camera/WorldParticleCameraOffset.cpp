#include "engine/base/Record.h"
#include "module/QUVELO.Common/camera/ParticleCameraOffset.h"
#include "module/app/world/camera/ThirdPersonCamera.h"

namespace QuveloWorld {

/// The same for effects of worlds, whose camera isn't always the main one.
class WorldParticleCameraOffset : public VezeZurozu::Net::ParticleCameraOffset {
protected:
    engine::SceneObject* GetTargetCameraTransform() const override {
        auto* camera = ThirdPersonCamera::instance();
        return camera ? &camera->Object() : nullptr;
    }
};

}  // namespace QuveloWorld

ENGINE_COMPONENT(QuveloWorld::WorldParticleCameraOffset, "QuveloWorld.WorldParticleCameraOffset")
