#include "engine/physics/Collider.h"

#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <btBulletCollisionCommon.h>

#include <algorithm>
#include <cmath>
#include <optional>
#include <variant>

#include "engine/base/Record.h"
#include "engine/graphics/Mesh.h"

ENGINE_ENUM(engine::Collider::Kind, Box, Sphere, Capsule, Mesh)
ENGINE_COMPONENT(engine::Collider, "engine.Collider", kind, center, size, radius, height, mesh,
                 trigger)

namespace engine {

namespace {

btVector3 ToBullet(Vector3 v) { return {v.x, v.y, v.z}; }
Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }

/// A box without depth must still be hit.
constexpr float thinnest = 0.0005F;

}  // namespace

struct Collider::Body {
    /// What the shape was made from.
    struct Form {
        Kind kind;
        Vector3 size;
        float radius;
        float height;
        uint32_t mesh;
        uint32_t meshChanges;
        Vector3 scale;
        bool operator==(const Form&) const = default;
    };
    Form form{};
    Vector3 center;
    uint32_t moves = 0;
    std::optional<btTriangleMesh> triangles;
    /// Where each triangle looks, of any length.
    std::vector<btVector3> fronts;
    std::variant<btEmptyShape, btBoxShape, btSphereShape, btCapsuleShape, btBvhTriangleMeshShape>
        shape;
    /// Has its shape once it stands in the world.
    btCollisionObject object;

    bool Stands() const { return object.getCollisionShape() != nullptr; }
};

/// All enabled colliders, brought up to date before each question.
class PhysicsWorld {
public:
    void Add(Collider& collider) {
        collider.body_ = std::make_unique<Collider::Body>();
        collider.body_->object.setUserPointer(&collider);
        colliders_.push_back(&collider);
    }
    void Remove(Collider& collider) {
        if (!collider.body_) return;
        if (collider.body_->Stands()) world_.removeCollisionObject(&collider.body_->object);
        collider.body_ = nullptr;
        std::erase(colliders_, &collider);
    }
    btCollisionWorld& UpToDate() {
        for (Collider* collider : colliders_) Update(*collider);
        return world_;
    }
    /// How far a cast may go and still hit something: Bullet grows inexact with the length.
    float Reach(Vector3 from, float distance) {
        btVector3 least;
        btVector3 most;
        broadphase_.getBroadphaseAabb(least, most);
        Vector3 center = FromBullet(least + most) * 0.5F;
        return std::min(distance,
                        glm::distance(from, center) + glm::distance(FromBullet(most), center) + 1);
    }
    void Update(Collider& collider);
    /// Where a triangle of a mesh looks, in the world; zero for other shapes.
    static Vector3 FrontOf(const Collider& collider, int triangle) {
        const Collider::Body& body = *collider.body_;
        if (triangle < 0 || size_t(triangle) >= body.fronts.size()) return {};
        return FromBullet(body.object.getWorldTransform().getBasis() *
                          body.fronts[size_t(triangle)]);
    }

private:
    static btCollisionShape& MakeShape(const Collider& collider, Collider::Body& body);
    static void AddTriangles(const Collider& collider, Collider::Body& body);

    btDefaultCollisionConfiguration configuration_;
    btCollisionDispatcher dispatcher_{&configuration_};
    btDbvtBroadphase broadphase_;
    btCollisionWorld world_{&dispatcher_, &broadphase_, &configuration_};
    std::vector<Collider*> colliders_;
};

namespace {
Global<PhysicsWorld> physics;
}

btCollisionShape& PhysicsWorld::MakeShape(const Collider& collider, Collider::Body& body) {
    body.fronts.clear();
    Vector3 scale = glm::abs(body.form.scale);
    switch (collider.kind) {
        case Collider::Kind::Box: {
            Vector3 half = glm::max(collider.size * scale * 0.5F, Vector3(thinnest));
            auto& box = body.shape.emplace<btBoxShape>(ToBullet(half));
            box.setMargin(0);
            return box;
        }
        case Collider::Kind::Sphere:
            return body.shape.emplace<btSphereShape>(collider.radius *
                                                     std::max({scale.x, scale.y, scale.z}));
        case Collider::Kind::Capsule: {
            float radius = collider.radius * std::max(scale.x, scale.z);
            return body.shape.emplace<btCapsuleShape>(
                radius, std::max(collider.height * scale.y - 2 * radius, 0.0F));
        }
        case Collider::Kind::Mesh:
            AddTriangles(collider, body);
            if (body.fronts.empty()) return body.shape.emplace<btEmptyShape>();
            return body.shape.emplace<btBvhTriangleMeshShape>(&*body.triangles, true);
    }
    return body.shape.emplace<btEmptyShape>();
}

void PhysicsWorld::AddTriangles(const Collider& collider, Collider::Body& body) {
    body.shape.emplace<btEmptyShape>();  // the former one looks at the former triangles
    body.triangles.emplace();
    if (!collider.mesh) return;
    const Geometry& geometry = collider.mesh->Read();
    // In a mirror the corners run the other way round.
    Vector3 signs = glm::sign(body.form.scale);
    size_t second = signs.x * signs.y * signs.z < 0 ? 2 : 1;
    for (const auto& part : geometry.parts) {
        for (size_t i = 0; i + 2 < part.size(); i += 3) {
            auto corner = [&](size_t k) {
                return ToBullet(geometry.positions[part[i + k]] * body.form.scale);
            };
            btVector3 a = corner(0);
            btVector3 b = corner(second);
            btVector3 c = corner(3 - second);
            body.triangles->addTriangle(a, b, c);
            body.fronts.push_back((b - a).cross(c - a));
        }
    }
}

void PhysicsWorld::Update(Collider& collider) {
    Collider::Body& body = *collider.body_;
    SceneObject& object = collider.Object();
    object.ToWorld();  // from here on `Moves` counts what comes later
    bool moved = !body.Stands() || body.moves != object.Moves();
    Collider::Body::Form form{collider.kind,
                              collider.size,
                              collider.radius,
                              collider.height,
                              collider.mesh.Id(),
                              collider.mesh ? collider.mesh->Changes() : 0,
                              moved ? object.Scale() : body.form.scale};
    bool newShape = !body.Stands() || form != body.form;
    if (!newShape && !moved && body.center == collider.center) return;
    if (newShape) {
        if (body.Stands()) world_.removeCollisionObject(&body.object);
        body.form = form;
        body.object.setCollisionShape(&MakeShape(collider, body));
    }
    Vector3 center = object.PointToWorld(collider.center);
    Quaternion turn = object.Rotation();
    body.object.setWorldTransform(
        btTransform(btQuaternion(turn.x, turn.y, turn.z, turn.w), ToBullet(center)));
    body.moves = object.Moves();
    body.center = collider.center;
    if (newShape) {
        world_.addCollisionObject(&body.object);
    } else {
        world_.updateSingleAabb(&body.object);
    }
}

Collider::Collider() = default;
Collider::~Collider() {
    if (body_) physics->Remove(*this);
}
void Collider::OnEnable() { physics->Add(*this); }
void Collider::OnDisable() { physics->Remove(*this); }

engine::Bounds Collider::Bounds() {
    if (!body_) return {Object().PointToWorld(center), {}};
    physics->Update(*this);
    btVector3 least;
    btVector3 most;
    body_->object.getCollisionShape()->getAabb(body_->object.getWorldTransform(), least, most);
    return engine::Bounds::Of(FromBullet(least), FromBullet(most));
}

namespace {

Collider& ColliderOf(const btCollisionObject* object) {
    return *static_cast<Collider*>(object->getUserPointer());
}

bool IsSeen(const btBroadphaseProxy* proxy, int layers) {
    Collider& collider = ColliderOf(static_cast<btCollisionObject*>(proxy->m_clientObject));
    return (layers >> collider.Object().Layer() & 1) != 0;
}

/// Keeps the nearest hit of each collider that faces the cast.
class Hits {
public:
    Hits(const Ray& ray, float distance, int layers)
        : ray_(ray), distance_(distance), layers_(layers) {}

    int Layers() const { return layers_; }
    Vector3 Direction() const { return ray_.direction; }
    void Add(const btCollisionObject* object, Vector3 normal, Vector3 point, float fraction) {
        if (fraction <= 0 || glm::dot(normal, ray_.direction) >= 0) return;
        Collider& collider = ColliderOf(object);
        CastHit hit{collider, point, normal, fraction * distance_};
        auto known = std::ranges::find(hits_, hit.collider, &CastHit::collider);
        if (known == hits_.end()) {
            hits_.push_back(hit);
        } else if (hit.distance < known->distance) {
            *known = hit;
        }
    }
    std::vector<CastHit> Nearest(size_t most) {
        std::ranges::sort(hits_, {}, &CastHit::distance);
        if (hits_.size() > most) hits_.resize(most);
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
        m_flags |= btTriangleRaycastCallback::kF_FilterBackfaces;
    }
    bool needsCollision(btBroadphaseProxy* proxy) const override {
        return IsSeen(proxy, hits.Layers());
    }
    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool inWorld) override {
        btVector3 normal = inWorld ? result.m_hitNormalLocal
                                   : result.m_collisionObject->getWorldTransform().getBasis() *
                                         result.m_hitNormalLocal;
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
        Vector3 front = PhysicsWorld::FrontOf(ColliderOf(result.m_hitCollisionObject),
                                              result.m_localShapeInfo->m_triangleIndex);
        return front == Vector3() || glm::dot(front, hits.Direction()) < 0;
    }
    Hits& hits;
};

/// None for a direction of no length.
std::optional<Ray> Straight(const Ray& ray) {
    float length = glm::length(ray.direction);
    if (!(length > 0) || !std::isfinite(length)) return std::nullopt;
    return Ray{ray.origin, ray.direction / length};
}

}  // namespace

std::vector<CastHit> Physics::RayAll(const engine::Ray& given, float distance, int layers,
                                     size_t most) {
    std::optional<engine::Ray> ray = Straight(given);
    if (!ray) return {};
    btCollisionWorld& world = physics->UpToDate();
    distance = physics->Reach(ray->origin, distance);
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
    btCollisionWorld& world = physics->UpToDate();
    distance = std::min(distance, physics->Reach(ray->origin, distance) + radius);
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
            if (point.getDistance() > 0) return 0;
            const btCollisionObject* other = a->getCollisionObject()->getUserPointer()
                                                 ? a->getCollisionObject()
                                                 : b->getCollisionObject();
            Ref collider = ColliderOf(other);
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
    physics->UpToDate().contactTest(&probe, contacts);
    return contacts.found;
}

}  // namespace engine
