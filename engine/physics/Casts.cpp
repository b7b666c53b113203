/*
 * Finds what a ray, a moving ball or a resting ball meets, with the help of Bullet's collision
 * world. A cast first brings its direction to length 1, then has PhysicsWorld apply pending
 * changes, and only then shortens its distance to what the world holds. Bullet reports raw hits to
 * a callback, which filters by layer and hands them to `Hits`; that drops unwanted ones, keeps one
 * per collider and sorts them. Overlaps go round `Hits` and collect colliders straight from
 * contact points.
 */
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include <algorithm>
#include <cmath>

#include "engine/physics/PhysicsWorld.h"

namespace engine {

using detail::FromBullet;
using detail::ToBullet;

namespace {

// The shift binds tighter than `&`, so this tests the bit of the object's layer: layer 3 with `~(1
// << 3)` gives 0, and -1 lets each layer through. The layer is read at the time of the cast, so a
// change of it needs no update of the shape.
bool IsSeen(const btBroadphaseProxy* proxy, int layers) {
    auto* object = static_cast<btCollisionObject*>(proxy->m_clientObject);
    return (layers >> PhysicsWorld::ShapeOf(object).collider.Object().Layer() & 1) != 0;
}

/// Keeps the nearest hit of each collider that faces the cast.
class Hits {
public:
    Hits(const Ray& ray, float distance, int layers)
        : ray_(ray), distance_(distance), layers_(layers) {}

    int Layers() const { return layers_; }
    Vector3 Direction() const { return ray_.direction; }
    // `normal` must be in world space, and `fraction` must refer to the same distance that the
    // constructor got: 0.5 of 10 is a hit at 5.
    void Add(const btCollisionObject* object, Vector3 normal, Vector3 point, float fraction) {
        // A fraction of 0 means that the cast began in touch with the shape. A normal of no length
        // gives a dot product of 0 and is dropped too.
        if (fraction <= 0 || glm::dot(normal, ray_.direction) >= 0) return;
        Collider& collider = PhysicsWorld::ShapeOf(object).collider;
        CastHit hit{collider, point, normal, fraction * distance_};
        // A mesh can report several triangles in any order, so a collider may come again; hits at
        // 7 and then 5 leave the one at 5.
        auto known = std::ranges::find(hits_, hit.collider, &CastHit::collider);
        if (known == hits_.end()) {
            hits_.push_back(hit);
        } else if (hit.distance < known->distance) {
            *known = hit;
        }
    }
    std::vector<CastHit> Nearest(size_t most) {
        // Bullet reports in no order of distance, so sorting must come before the cut, or nearer
        // hits could be lost.
        std::ranges::sort(hits_, {}, &CastHit::distance);
        if (hits_.size() > most) hits_.resize(most);
        // This empties the object, so it can be asked once.
        return std::move(hits_);
    }

private:
    Ray ray_;
    float distance_;
    int layers_;
    std::vector<CastHit> hits_;
};

struct RayHits : btCollisionWorld::RayResultCallback {
    explicit RayHits(Hits& hits) : hits(hits) {
        // Without this flag Bullet turns the normal of a triangle that is hit from behind towards
        // the ray, and the test in `Hits::Add` could not tell it from a front.
        m_flags |= btTriangleRaycastCallback::kF_FilterBackfaces;
    }
    // Replaces Bullet's own test of filter groups, so the layers alone decide.
    bool needsCollision(btBroadphaseProxy* proxy) const override {
        return IsSeen(proxy, hits.Layers());
    }
    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool inWorld) override {
        btVector3 normal = inWorld ? result.m_hitNormalLocal
                                   : result.m_collisionObject->getWorldTransform().getBasis() *
                                         result.m_hitNormalLocal;
        // Bullet gives no point for a ray; `RayAll` fills it in from the distance.
        hits.Add(result.m_collisionObject, FromBullet(normal), {}, result.m_hitFraction);
        return 1;  // others may lie behind
    }
    Hits& hits;
};

struct BallHits : btCollisionWorld::ConvexResultCallback {
    explicit BallHits(Hits& hits) : hits(hits) {}
    bool needsCollision(btBroadphaseProxy* proxy) const override {
        return IsSeen(proxy, hits.Layers());
    }
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool inWorld) override {
        // Shape info comes with triangles of a mesh; convex shapes have none and go straight on to
        // `Hits`.
        if (result.m_localShapeInfo && !Faces(result)) return 1;
        btVector3 normal = inWorld ? result.m_hitNormalLocal
                                   : result.m_hitCollisionObject->getWorldTransform().getBasis() *
                                         result.m_hitNormalLocal;
        hits.Add(result.m_hitCollisionObject, FromBullet(normal),
                 FromBullet(result.m_hitPointLocal), result.m_hitFraction);
        return 1;
    }
    /// Whether the ball comes from the front of a mesh's triangle; Bullet tells no sides.
    bool Faces(const btCollisionWorld::LocalConvexResult& result) const {
        Vector3 front = PhysicsWorld::FrontOf(result.m_hitCollisionObject,
                                              result.m_localShapeInfo->m_triangleIndex);
        // Only the sign counts, so `front` needs no unit length: a cast along +z takes a front of
        // (0, 0, -4) and refuses one of (0, 0, 4). A zero front, for an unknown triangle, lets the
        // hit pass.
        return front == Vector3() || glm::dot(front, hits.Direction()) < 0;
    }
    Hits& hits;
};

/// None for a direction of no length.
std::optional<Ray> Straight(const Ray& ray) {
    float length = glm::length(ray.direction);
    // Written as a negation so that a length of NaN is refused as well. With a direction of (0, 0,
    // 2) made (0, 0, 1), distances along the ray are world lengths.
    if (!(length > 0) || !std::isfinite(length)) return std::nullopt;
    return Ray{ray.origin, ray.direction / length};
}

}  // namespace

std::vector<CastHit> Physics::RayAll(const engine::Ray& given, float distance, int layers,
                                     size_t most) {
    std::optional<engine::Ray> ray = Straight(given);
    if (!ray) return {};
    btCollisionWorld& world = PhysicsWorld::Now().UpToDate();
    // Must follow `UpToDate`, as it reads the bounds of the updated world. The shorter ray keeps
    // fractions precise and makes an infinite distance finite; `Hits` and the ray's end have to
    // use this same value.
    distance = PhysicsWorld::Now().Reach(ray->origin, distance);
    Hits hits(*ray, distance, layers);
    RayHits callback(hits);
    world.rayTest(ToBullet(ray->origin), ToBullet(ray->At(distance)), callback);
    std::vector<CastHit> nearest = hits.Nearest(most);
    for (CastHit& hit : nearest) hit.point = ray->At(hit.distance);
    return nearest;
}

std::optional<CastHit> Physics::Ray(const engine::Ray& ray, float distance, int layers) {
    std::vector<CastHit> hits = RayAll(ray, distance, layers, 1);
    return hits.empty() ? std::nullopt : std::optional(hits.front());
}

std::vector<CastHit> Physics::Sphere(const engine::Ray& given, float radius, float distance,
                                     int layers) {
    std::optional<engine::Ray> ray = Straight(given);
    if (!ray) return {};
    btCollisionWorld& world = PhysicsWorld::Now().UpToDate();
    // The ball's centre may stop up to a radius away from what it touches, hence the extra radius.
    // The outer minimum keeps the caller's limit: with a distance of 5, a reach of 5 and a radius
    // of 2.6, it stays 5 and not 7.6.
    distance = std::min(distance, PhysicsWorld::Now().Reach(ray->origin, distance) + radius);
    Hits hits(*ray, distance, layers);
    BallHits callback(hits);
    btSphereShape ball(radius);
    btTransform from(btQuaternion::getIdentity(), ToBullet(ray->origin));
    btTransform to(btQuaternion::getIdentity(), ToBullet(ray->At(distance)));
    world.convexSweepTest(&ball, from, to, callback);
    return hits.Nearest(SIZE_MAX);
}

std::vector<Ref<Collider>> Physics::Overlaps(Vector3 center, float radius, int layers) {
    struct Contacts : btCollisionWorld::ContactResultCallback {
        bool needsCollision(btBroadphaseProxy* proxy) const override {
            return IsSeen(proxy, layers);
        }
        btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper* a, int,
                                 int, const btCollisionObjectWrapper* b, int, int) override {
            // Bullet also reports points that are merely close; a distance above 0 is a gap.
            // Inside a solid shape the distance is negative, so unlike in casts that counts.
            if (point.getDistance() > 0) return 0;
            // The probe can come as either of the two. It has no user pointer, while
            // `PhysicsWorld::Add` gives one to each collider's object.
            const btCollisionObject* other = a->getCollisionObject()->getUserPointer()
                                                 ? a->getCollisionObject()
                                                 : b->getCollisionObject();
            Ref collider = PhysicsWorld::ShapeOf(other).collider;
            // One collider can yield several contact points.
            if (std::ranges::find(found, collider) == found.end()) found.push_back(collider);
            return 0;
        }
        int layers = -1;
        std::vector<Ref<Collider>> found;
    } contacts;
    contacts.layers = layers;
    btSphereShape ball(radius);
    btCollisionObject probe;
    probe.setCollisionShape(&ball);
    probe.setWorldTransform(btTransform(btQuaternion::getIdentity(), ToBullet(center)));
    PhysicsWorld::Now().UpToDate().contactTest(&probe, contacts);
    return contacts.found;
}

}  // namespace engine
