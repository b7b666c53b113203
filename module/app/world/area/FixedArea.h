#pragma once

#include "engine/physics/Collider.h"

namespace QuveloWorld {

/// Keeps the sphere within which a `WorldObjectArea` is reached where it was placed, while its object wanders. When that
/// is farther away than the sphere reaches, the object is out of reach.
class FixedArea : public engine::Component {
public:
    void OnCreate() override;
    void OnLateFrame() override;

private:
    engine::Ref<engine::Collider> sphere_;
    engine::Vector3 placed_;
    engine::Vector3 center_;
};

}  // namespace QuveloWorld
