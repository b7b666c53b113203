/*
 * Keeps Bullet's collision world in step with the colliders, and does so lazily. Adding, moving or
 * changing a collider merely puts its shape on a list; `UpToDate` empties that list before the
 * world is used, rebuilding a shape or just moving it. Changed fields are found by comparing them
 * with a stored copy, once a frame. The shape, its triangles and their fronts live together in
 * `ColliderShape`, and Bullet's objects point back to it.
 */
#include "engine/physics/PhysicsWorld.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/graphics/Mesh.h"

namespace engine {

using detail::ColliderShape;
using detail::FromBullet;
using detail::RigidBody;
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
    Vector3 signs = glm::sign(shape.scale);
    // With a scale of (-1, 1, 1) the product is negative and the corners are taken as 0, 2, 1,
    // which keeps the fronts outside.
    size_t second = signs.x * signs.y * signs.z < 0 ? 2 : 1;
    for (const auto& part : geometry.parts) {
        // Corners left over after the last full triple are skipped.
        for (size_t i = 0; i + 2 < part.size(); i += 3) {
            auto corner = [&](size_t k) {
                return ToBullet(geometry.positions[part[i + k]] * shape.scale);
            };
            btVector3 a = corner(0);
            btVector3 b = corner(second);
            btVector3 c = corner(3 - second);
            shape.triangles->addTriangle(a, b, c);
            // Pushed once per triangle, across all parts, so that Bullet's triangle index also
            // fits `fronts`. The scale is already in it; the length is not 1.
            shape.fronts.push_back((b - a).cross(c - a));
        }
    }
}

btCollisionShape& MakeShape(const Collider& collider, ColliderShape& shape) {
    // Must happen for each kind: a former mesh's fronts would otherwise still answer `FrontOf`.
    shape.fronts.clear();
    // Sizes must not be negative; a mirror matters to triangles alone, which use the signed scale.
    Vector3 scale = glm::abs(shape.scale);
    switch (collider.kind) {
        case Collider::Kind::Box: {
            // A side of 0 becomes a half side of 0.0005.
            Vector3 half = glm::max(collider.size * scale * 0.5F, Vector3(thinnest));
            auto& box = shape.shape.emplace<btBoxShape>(ToBullet(half));
            box.setMargin(0);
            shape.thin = std::min({half.x, half.y, half.z});
            return box;
        }
        case Collider::Kind::Sphere:
            shape.thin = collider.radius * std::max({scale.x, scale.y, scale.z});
            return shape.shape.emplace<btSphereShape>(shape.thin);
        case Collider::Kind::Capsule:
            shape.thin = collider.radius * std::max(scale.x, scale.z);
            // Bullet measures a capsule between the centres of its caps: a height of 2 with a
            // radius of 0.5 gives 1. Where the caps take up the whole height, 0 is left, which is
            // a ball.
            return shape.shape.emplace<btCapsuleShape>(
                shape.thin, std::max(collider.height * scale.y - 2 * shape.thin, 0.0F));
        case Collider::Kind::Mesh: {
            AddTriangles(collider, shape);
            // No mesh, or none with a full triangle, gives a shape that nothing hits.
            if (shape.fronts.empty()) return shape.shape.emplace<btEmptyShape>();
            auto& triangles = shape.shape.emplace<btBvhTriangleMeshShape>(&*shape.triangles, true);
            // A margin would stop a swept ball short of the triangles.
            triangles.setMargin(0);
            return triangles;
        }
    }
    return shape.shape.emplace<btEmptyShape>();
}

// What decides a shape's form. A mesh counts by its id and its number of changes, so writing to it
// is noticed; for other kinds both are 0, and a mesh that is set there causes no rebuilding.
ColliderShape::Fields FieldsOf(const Collider& collider) {
    bool isMesh = collider.kind == Collider::Kind::Mesh && collider.mesh;
    return {collider.kind,
            collider.center,
            collider.size,
            collider.radius,
            collider.height,
            isMesh ? collider.mesh.Id() : 0,
            isMesh ? collider.mesh->Changes() : 0};
}

}  // namespace

void ColliderShape::OnMoved() { physics->List(*this); }

PhysicsWorld& PhysicsWorld::Now() { return *physics; }
bool PhysicsWorld::Exists() { return bool(physics); }

// Bullet hears of the shape only in the next `UpToDate`, so fields written before that still
// count.
void PhysicsWorld::Add(Collider& collider) {
    collider.shape_ = std::make_unique<ColliderShape>(collider);
    ColliderShape& shape = *collider.shape_;
    shape.object.setUserPointer(&shape);
    shape.place = shapes_.size();
    shapes_.push_back(&shape);
    collider.Object().AddFollower(shape);
    List(shape);
}

void PhysicsWorld::Remove(Collider& collider) {
    ColliderShape& shape = *collider.shape_;
    EndPairsOf(collider);
    collider.Object().RemoveFollower(shape);
    if (shape.Stands()) world_.removeCollisionObject(&shape.object);
    if (shape.body) std::erase(shape.body->shapes, &shape);
    // Otherwise `UpToDate` would follow a pointer to a destroyed shape.
    if (shape.listed) std::erase(listed_, &shape);
    // The last shape takes the free place, which avoids shifting the rest: removing place 0 of
    // three puts the shape from place 2 there. For the last shape itself this changes nothing.
    shapes_.back()->place = shape.place;
    shapes_[shape.place] = shapes_.back();
    shapes_.pop_back();
    collider.shape_ = nullptr;
}

void PhysicsWorld::List(ColliderShape& shape) {
    // The flag keeps a shape from being listed twice, however often it moves.
    if (!std::exchange(shape.listed, true)) listed_.push_back(&shape);
}

void PhysicsWorld::LookAtFields() {
    looked_ = Time::Frame();
    for (ColliderShape* shape : shapes_) {
        if (FieldsOf(shape->collider) != shape->fields) List(*shape);
    }
}

btCollisionWorld& PhysicsWorld::UpToDate() {
    if (looked_ != Time::Frame()) LookAtFields();
    while (!listed_.empty()) {
        ColliderShape& shape = *listed_.back();
        listed_.pop_back();
        // Cleared before `Update`, so that a change reported from then on lists the shape again.
        shape.listed = false;
        Update(shape);
    }
    return world_;
}

float PhysicsWorld::Reach(Vector3 from, float distance) {
    btVector3 least;
    btVector3 most;
    broadphase_.getBroadphaseAabb(least, most);
    Vector3 center = FromBullet(least + most) * 0.5F;
    // From `from` to the centre of the world's bounds, plus half their diagonal, plus 1 to spare:
    // nothing lies farther. For bounds from -1 to 1 on each axis, seen from 10 away, that is 10 +
    // 1.73 + 1 = 12.73.
    return std::min(distance,
                    glm::distance(from, center) + glm::distance(FromBullet(most), center) + 1);
}

Vector3 PhysicsWorld::FrontOf(const btCollisionObject* object, int triangle) {
    const ColliderShape& shape = ShapeOf(object);
    // Shapes that are no mesh have no fronts and get a zero vector, as does an index out of range.
    if (triangle < 0 || size_t(triangle) >= shape.fronts.size()) return {};
    return FromBullet(object->getWorldTransform().getBasis() * shape.fronts[size_t(triangle)]);
}

void PhysicsWorld::Update(ColliderShape& shape) {
    Collider& collider = shape.collider;
    SceneObject& object = collider.Object();
    object.ToWorld();  // from here on it tells the next move
    ColliderShape::Fields fields = FieldsOf(collider);
    Vector3 scale = object.Scale();
    Body* owner = collider.Body();
    RigidBody* body = owner ? owner->rigid_.get() : nullptr;
    // A mere move leaves this false and takes the cheap way: a new transform and box.
    bool isNew =
        !shape.Stands() || fields != shape.fields || scale != shape.scale || body != shape.body;
    if (isNew) {
        // Taken out while its old shape is still there, since shape and filter are about to
        // change.
        if (shape.Stands()) world_.removeCollisionObject(&shape.object);
        if (shape.body) std::erase(shape.body->shapes, &shape);
        if (body) body->shapes.push_back(&shape);
        shape.fields = fields;
        shape.scale = scale;
        shape.body = body;
        // `MakeShape` reads `shape.scale`, so the scale has to be stored before.
        shape.object.setCollisionShape(&MakeShape(collider, shape));
    }
    // Has to come before the object is added, because Bullet works out its box from the transform
    // then.
    shape.object.setWorldTransform(
        btTransform(ToBullet(object.Rotation()), ToBullet(object.PointToWorld(collider.center))));
    if (isNew) {
        // What stands still never meets its like.
        using Filter = btBroadphaseProxy;
        // Two standing shapes have the static group and look for the default one, so neither
        // accepts the other; a shape with a body accepts both.
        world_.addCollisionObject(&shape.object,
                                  body ? Filter::DefaultFilter : Filter::StaticFilter,
                                  body ? Filter::AllFilter : Filter::DefaultFilter);
    } else {
        world_.updateSingleAabb(&shape.object);
    }
}

}  // namespace engine
