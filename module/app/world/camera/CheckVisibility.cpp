/*
 * Tells whether the main camera's picture shows a shape, by sampling points on the diagonal of its
 * bounds. Each point must lie in the wanted part of the picture before a ray from the origin is
 * sent to it. The first ray that meets the shape itself within range settles it.
 */
#include "module/app/world/camera/CheckVisibility.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Camera.h"
#include "engine/physics/Collider.h"

namespace QuveloWorld {

using engine::Vector3;

bool CheckVisibility::IsInViewPort(Vector3 viewPort, float viewPortWidth, float viewPortHeight) {
    auto isWithin = [](float at, float size) {
        // Measured from the middle: a size of 0.1 lets 0.45 to 0.55 pass.
        return std::abs(at - 0.5F) <= std::clamp(size, 0.0F, 1.0F) / 2;
    };
    return viewPort.z >= 0 && isWithin(viewPort.x, viewPortWidth) &&
           isWithin(viewPort.y, viewPortHeight);
}

bool CheckVisibility::ComplexRaycast(Vector3 origin, engine::Collider* collider, const Look& look) {
    engine::Camera* camera = engine::Camera::Main();
    if (!collider || !collider->Active() || !camera || look.steps < 1) return false;
    engine::Bounds bounds = collider->Bounds();
    Vector3 from = bounds.Min();
    Vector3 to = bounds.Max();
    // No point of the diagonal is farther than the farther of its ends; the extra hundredth keeps
    // a ray from ending just before the shape.
    float reach = std::max(glm::distance(origin, from), glm::distance(origin, to)) * 1.01F;
    for (int i = 0; i <= look.steps; ++i) {
        Vector3 point = glm::mix(from, to, float(i) / float(look.steps));
        bool isShown =
            IsInViewPort(camera->ToViewport(point), look.viewPortWidth, look.viewPortHeight);
        // A point at the origin gives no direction to normalize.
        if (!isShown || point == origin) continue;
        auto hit =
            engine::Physics::Ray({origin, glm::normalize(point - origin)}, reach, look.layerMask);
        if (hit && hit->collider == collider && hit->distance <= look.range) return true;
    }
    return false;
}

}  // namespace QuveloWorld
