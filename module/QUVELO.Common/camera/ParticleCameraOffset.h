#pragma once

#include <string>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Particles.h"

namespace VezeZurozu::Net {

/// Pulls an effect towards the camera, so that the body it belongs to doesn't hide it.
class ParticleCameraOffset : public engine::Component {
public:
    /// Metres; 0 takes the component off.
    float offset = 0;

    void OnCreate() override;
    void OnLateFrame() override;

protected:
    virtual engine::SceneObject* GetTargetCameraTransform() const;

private:
    engine::Vector3 originPos_{0};
    engine::Ref<engine::SceneObject> targetCamera_;
};

}  // namespace VezeZurozu::Net
