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

/// Drives a material's numbers along the effect's course.
class ParticleSyncedMaterialPropertyAnimation : public engine::Component {
public:
    struct Data {
        std::string propertyName;
        /// Over 0 to 1.
        engine::Curve curve;
    };
    std::vector<Data> animationData;

    void OnCreate() override;
    void OnFrame() override;

private:
    void Apply(float share) const;
    engine::Ref<engine::Particles> particles_;
    std::vector<std::pair<engine::Property, engine::Curve>> driven_;
};

}  // namespace VezeZurozu::Net
