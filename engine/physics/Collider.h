#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Body;
class Mesh;

namespace detail {
struct ColliderShape;
}

/// Of two shapes that meet, the higher rule counts.
enum class Combine : uint8_t { Average, Minimum, Multiply, Maximum };

/// A shape that stops bodies and that casts can hit. Its object's placement and scale count at once; a
/// field that is written later than in `Add` counts from the next frame on.
class Collider : public Component {
public:
    enum class Kind : uint8_t { Box, Sphere, Capsule, Mesh };
    Kind kind = Kind::Box;
    Vector3 center;
    /// Boxes only; a side may be 0.
    Vector3 size{1, 1, 1};
    /// Spheres and capsules.
    float radius = 0.5F;
    /// Capsules only, upright, with both caps.
    float height = 2;
    Shared<engine::Mesh> mesh;
    /// Not solid: things pass through it.
    bool trigger = false;
    float friction = 0.6F;
    /// 1: things jump back as fast as they came.
    float bounce = 0;
    Combine frictionRule = Combine::Average;
    Combine bounceRule = Combine::Average;

    /// The nearest up the tree; null for what stands still.
    engine::Body* Body() const;

    /// Around it in the world, as it is now; what was written counts from here on.
    engine::Bounds Bounds();

    Collider();
    ~Collider() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class PhysicsWorld;
    std::unique_ptr<detail::ColliderShape> shape_;
};

struct CastHit {
    Ref<Collider> collider;
    Vector3 point;
    Vector3 normal;
    float distance = 0;
};

/// Casts see every placement written before them. Hits come nearest first; triggers are hit too, back faces
/// and shapes in which the cast begins are not. `layers` has a bit for each layer.
class Physics {
public:
    static std::optional<CastHit> Ray(const engine::Ray& ray, float distance = 10000,
                                      int layers = -1);
    static std::vector<CastHit> RayAll(const engine::Ray& ray, float distance = 10000,
                                       int layers = -1, size_t most = SIZE_MAX);
    /// A ball that moves along the ray.
    static std::vector<CastHit> Sphere(const engine::Ray& ray, float radius, float distance,
                                       int layers = -1);
    /// What a ball touches where it is, in no order.
    static std::vector<Ref<Collider>> Overlaps(Vector3 center, float radius, int layers = -1);
};

}  // namespace engine
