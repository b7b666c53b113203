/*
 * Declares a component that takes property names with curves as data and applies them to the
 * particles' material frame by frame.
 */
#pragma once

#include <string>
#include <vector>
#include "engine/base/Curve.h"
#include "engine/base/Ref.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/Component.h"

namespace VezeZurozu::Net {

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
    // Filled once in OnCreate, so a later change to animationData has no effect.
    std::vector<std::pair<engine::Property, engine::Curve>> driven_;
};

}  // namespace VezeZurozu::Net
