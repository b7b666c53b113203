#pragma once

#include "engine/physics/Collider.h"

namespace QuveloWorld {

/// The capsule that a room's players have.
inline void ShapeAsPlayer(engine::Collider& shape) {
    shape.kind = engine::Collider::Kind::Capsule;
    shape.center = {0, 0.6F, 0};
    shape.height = 1.2F;
    shape.radius = 0.1F;
}

}  // namespace QuveloWorld
