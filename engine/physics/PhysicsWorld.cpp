#include "engine/physics/PhysicsWorld.h"

#include <algorithm>

#include "engine/graphics/Mesh.h"

namespace engine {

using detail::ColliderShape;
using detail::FromBullet;
using detail::ToBullet;

namespace {

/// A box without depth must still be hit.
constexpr float thinnest = 0.0005F;

Global<PhysicsWorld> physics;

void AddTriangles(const Collider& collider, ColliderShape& shape) {
    shape.shape.emplace<btEmptyShape>();  // the former one looks at the former triangles
    shape.triangles.emplace();
    if (!collider.mesh) return;
    const Geometry& geometry = collider.mesh->Read();
    // In a mirror the corners run the other way round.
    Vector3 signs = glm::sign(shape.form.scale);
    size_t second = signs.x * signs.y * signs.z < 0 ? 2 : 1;
    for (const auto& part : geometry.parts) {
        for (size_t i = 0; i + 2 < part.size(); i += 3) {
            auto corner = [&](size_t k) {
                return ToBullet(geometry.positions[part[i + k]] * shape.form.scale);
            };
            btVector3 a = corner(0);
            btVector3 b = corner(second);
            btVector3 c = corner(3 - second);
            shape.triangles->addTriangle(a, b, c);
            shape.fronts.push_back((b - a).cross(c - a));
        }
    }
}

btCollisionShape& MakeShape(const Collider& collider, ColliderShape& shape) {
    shape.fronts.clear();
    Vector3 scale = glm::abs(shape.form.scale);
    switch (collider.kind) {
        case Collider::Kind::Box: {
            Vector3 half = glm::max(collider.size * scale * 0.5F, Vector3(thinnest));
            auto& box = shape.shape.emplace<btBoxShape>(ToBullet(half));
            box.setMargin(0);
            return box;
        }
        case Collider::Kind::Sphere:
            return shape.shape.emplace<btSphereShape>(collider.radius *
                                                      std::max({scale.x, scale.y, scale.z}));
        case Collider::Kind::Capsule: {
            float radius = collider.radius * std::max(scale.x, scale.z);
            return shape.shape.emplace<btCapsuleShape>(
                radius, std::max(collider.height * scale.y - 2 * radius, 0.0F));
        }
        case Collider::Kind::Mesh:
            AddTriangles(collider, shape);
            if (shape.fronts.empty()) return shape.shape.emplace<btEmptyShape>();
            return shape.shape.emplace<btBvhTriangleMeshShape>(&*shape.triangles, true);
    }
    return shape.shape.emplace<btEmptyShape>();
}

}  // namespace

PhysicsWorld& PhysicsWorld::Now() { return *physics; }
bool PhysicsWorld::Exists() { return bool(physics); }

void PhysicsWorld::Add(Collider& collider) {
    collider.shape_ = std::make_unique<ColliderShape>();
    collider.shape_->object.setUserPointer(&collider);
    colliders_.push_back(&collider);
}

void PhysicsWorld::Remove(Collider& collider) {
    if (!collider.shape_) return;
    if (collider.shape_->Stands()) world_.removeCollisionObject(&collider.shape_->object);
    collider.shape_ = nullptr;
    std::erase(colliders_, &collider);
}

btCollisionWorld& PhysicsWorld::UpToDate() {
    for (Collider* collider : colliders_) Update(*collider);
    return world_;
}

float PhysicsWorld::Reach(Vector3 from, float distance) {
    btVector3 least;
    btVector3 most;
    broadphase_.getBroadphaseAabb(least, most);
    Vector3 center = FromBullet(least + most) * 0.5F;
    return std::min(distance,
                    glm::distance(from, center) + glm::distance(FromBullet(most), center) + 1);
}

Vector3 PhysicsWorld::FrontOf(const Collider& collider, int triangle) {
    const ColliderShape& shape = *collider.shape_;
    if (triangle < 0 || size_t(triangle) >= shape.fronts.size()) return {};
    return FromBullet(shape.object.getWorldTransform().getBasis() * shape.fronts[size_t(triangle)]);
}

void PhysicsWorld::Update(Collider& collider) {
    ColliderShape& shape = *collider.shape_;
    SceneObject& object = collider.Object();
    object.ToWorld();  // from here on `Moves` counts what comes later
    bool moved = !shape.Stands() || shape.moves != object.Moves();
    ColliderShape::Form form{collider.kind,
                             collider.size,
                             collider.radius,
                             collider.height,
                             collider.mesh.Id(),
                             collider.mesh ? collider.mesh->Changes() : 0,
                             moved ? object.Scale() : shape.form.scale};
    Body* body = collider.Body();
    bool newShape = !shape.Stands() || form != shape.form || !body != !shape.body;
    shape.body = body;
    if (!newShape && !moved && shape.center == collider.center) return;
    if (newShape) {
        if (shape.Stands()) world_.removeCollisionObject(&shape.object);
        shape.form = form;
        shape.object.setCollisionShape(&MakeShape(collider, shape));
    }
    shape.object.setWorldTransform(
        btTransform(ToBullet(object.Rotation()), ToBullet(object.PointToWorld(collider.center))));
    shape.moves = object.Moves();
    shape.center = collider.center;
    if (newShape) {
        // What stands still never meets its like.
        using Filter = btBroadphaseProxy;
        world_.addCollisionObject(&shape.object,
                                  body ? Filter::DefaultFilter : Filter::StaticFilter,
                                  body ? Filter::AllFilter : Filter::DefaultFilter);
    } else {
        world_.updateSingleAabb(&shape.object);
    }
}

}  // namespace engine
