#pragma once

#include "engine/base/Math.h"

namespace VezeZurozu::Net {

/// A component that knows where things hover over its object, better than the object's position: avatars tell where
/// their head is.
class IHoverPoint {
public:
    virtual ~IHoverPoint() = default;
    /// In the world.
    virtual engine::Vector3 HoverPoint() const = 0;
};

}  // namespace VezeZurozu::Net
