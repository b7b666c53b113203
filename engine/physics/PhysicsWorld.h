#pragma once

#include <btBulletDynamicsCommon.h>

#include <optional>
#include <variant>
#include <vector>

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"

namespace engine {

namespace detail {

inline btVector3 ToBullet(Vector3 v) { return {v.x, v.y, v.z}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline btQuaternion ToBullet(Quaternion turn) { return {turn.x, turn.y, turn.z, turn.w}; }
inline Quaternion FromBullet(const btQuaternion& turn) {
    return {turn.w(), turn.x(), turn.y(), turn.z()};
}

/// A collider as Bullet knows it.
struct ColliderShape {
    /// What the shape was made from.
    struct Form {
        Collider::Kind kind;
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
    Body* body = nullptr;
    std::optional<btTriangleMesh> triangles;
    /// Where each triangle looks, of any length.
    std::vector<btVector3> fronts;
    std::variant<btEmptyShape, btBoxShape, btSphereShape, btCapsuleShape, btBvhTriangleMeshShape>
        shape;
    /// Has its shape once it stands in the world.
    btCollisionObject object;

    bool Stands() const { return object.getCollisionShape() != nullptr; }
};

/// A body as Bullet's solver knows it.
struct RigidBody {
    btRigidBody object{0, nullptr, nullptr};
    /// What it would go in this step if nothing stopped it.
    btVector3 way{0, 0, 0};
};

}  // namespace detail

/// All enabled colliders, brought up to date before each question, and the bodies that they belong to.
class PhysicsWorld {
public:
    static PhysicsWorld& Now();
    static bool Exists();

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void Add(Body& body);
    void Remove(Body& body);

    btCollisionWorld& UpToDate();
    void Update(Collider& collider);
    /// How far a cast may go and still hit something: Bullet grows inexact with the length.
    float Reach(Vector3 from, float distance);
    /// Where a triangle of a mesh looks, in the world; zero for other shapes.
    static Vector3 FrontOf(const Collider& collider, int triangle);
    static Collider& ColliderOf(const btCollisionObject* object) {
        return *static_cast<Collider*>(object->getUserPointer());
    }

    /// Moves the bodies by a fixed step, then tells what overlaps and what met.
    void Step(float seconds);

private:
    /// Two shapes that overlap, the older first.
    struct Pair {
        Ref<Collider> a;
        Ref<Collider> b;
        auto operator<=>(const Pair&) const = default;
    };

    /// Solid shapes of bodies, by so many times the way that these want to go.
    void MoveShapes(float ways);
    void BeginStep(Body& body, float seconds);
    void EndStep(Body& body, float seconds);
    void Collide(btBroadphasePair& pair);
    void Solve(float seconds);
    /// Null for what no contact moves.
    static const btCollisionObject* MovingOf(const Collider& collider);
    std::vector<Pair> FindOverlaps();
    void TellOverlaps();

    btDefaultCollisionConfiguration configuration_;
    btCollisionDispatcher dispatcher_{&configuration_};
    btDbvtBroadphase broadphase_;
    btCollisionWorld world_{&dispatcher_, &broadphase_, &configuration_};
    btSequentialImpulseConstraintSolver solver_;
    std::vector<Collider*> colliders_;
    std::vector<Body*> bodies_;
    btManifoldArray contacts_;
    std::vector<Pair> overlaps_;
};

}  // namespace engine
