#pragma once

#include "engine/base/Math.h"

namespace engine {
class Collider;
}

namespace QuveloWorld {

/// Whether a picture shows something.
class CheckVisibility {
public:
    struct Look {
        /// The middle part of the picture that counts, 0 to 1.
        float viewPortWidth = 1;
        float viewPortHeight = 1;
        float range = 1000;
        int layerMask = -1;
        /// One more point is looked at, from one corner of the shape to the opposite one.
        int steps = 5;
    };
    /// A point of the shape lies within that part, and nothing stands between it and the origin, which mostly is the
    /// camera.
    static bool ComplexRaycast(engine::Vector3 origin, engine::Collider* collider,
                               const Look& look);
    /// As `Camera::ToViewport` tells it.
    static bool IsInViewPort(engine::Vector3 viewPort, float viewPortWidth, float viewPortHeight);
};

}  // namespace QuveloWorld
