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

struct ColliderShape;

/// A body as Bullet's solver knows it: a mass with a place and a turn. Its shapes touch, it moves.
struct RigidBody {
    explicit RigidBody(Body& body) : body(body) {}

    Body& body;
    btRigidBody object{0, nullptr, nullptr};
    std::vector<ColliderShape*> shapes;
    /// Where its mass was before the step, and how it would move if nothing stopped it.
    btTransform before = btTransform::getIdentity();
    btTransform way = btTransform::getIdentity();
    /// Less than 1 when it is so fast that it would miss what is in its way.
    float part = 1;
    /// Who steps onto an edge isn't thrown up by it.
    std::optional<float> fastestUp;
};

/// A collider as Bullet knows it.
struct ColliderShape final : Follower {
    explicit ColliderShape(Collider& collider) : collider(collider) {}
    void OnMoved() override;

    /// What was last read of the collider.
    struct Fields {
        Collider::Kind kind;
        Vector3 center;
        Vector3 size;
        float radius;
        float height;
        uint32_t mesh;
        uint32_t meshChanges;
        bool operator==(const Fields&) const = default;
    };

    Collider& collider;
    Fields fields{};
    Vector3 scale;
    /// Half of its least side; 0 for meshes.
    float thin = 0;
    /// In the list of all.
    size_t place = 0;
    /// Waits to be brought up to date.
    bool listed = false;
    /// That moves it; null for what stands still.
    RigidBody* body = nullptr;
    std::optional<btTriangleMesh> triangles;
    /// Where each triangle looks, of any length.
    std::vector<btVector3> fronts;
    std::variant<btEmptyShape, btBoxShape, btSphereShape, btCapsuleShape, btBvhTriangleMeshShape>
        shape;
    /// Has its shape once it stands in the world.
    btCollisionObject object;

    bool Stands() const { return object.getCollisionShape() != nullptr; }
};

}  // namespace detail

/// All enabled colliders in Bullet's tree, and the bodies that move some of them.
class PhysicsWorld {
public:
    static PhysicsWorld& Now();
    static bool Exists();

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void Add(Body& body);
    void Remove(Body& body);

    /// With every placement written so far, and every field written before this frame.
    btCollisionWorld& UpToDate();
    void Update(detail::ColliderShape& shape);
    /// It moved or changed.
    void List(detail::ColliderShape& shape);
    /// How far a cast may go and still hit something: Bullet grows inexact with the length.
    float Reach(Vector3 from, float distance);
    /// Where a triangle of a mesh looks, in the world; zero for other shapes.
    static Vector3 FrontOf(const btCollisionObject* object, int triangle);
    static detail::ColliderShape& ShapeOf(const btCollisionObject* object) {
        return *static_cast<detail::ColliderShape*>(object->getUserPointer());
    }

    /// Moves the bodies by a fixed step, then tells what overlaps and what met.
    void Step(float seconds);

private:
    /// Two shapes, the older first.
    struct Pair {
        Ref<Collider> a;
        Ref<Collider> b;
        auto operator<=>(const Pair&) const = default;
    };
    using Pairs = std::vector<Pair>;
    /// A shape that was switched off, and another that it overlapped then.
    struct Cut {
        Ref<Collider> off;
        Ref<Collider> other;
    };
    struct Bounce {
        btPersistentManifold* contact;
        int point;
        float speed;
    };

    void LookAtFields();

    void BeginStep(Body& body, float seconds);
    float PartOfWay(const std::vector<detail::ColliderShape*>& solids, const btVector3& way);
    struct Obstacle {
        /// Of the way until there.
        float part;
        /// How far its normal points up.
        float up;
    };
    std::optional<Obstacle> FirstInWay(const detail::ColliderShape& shape, const btVector3& from,
                                       const btVector3& way);
    float EdgeAhead(const std::vector<detail::ColliderShape*>& solids, btVector3 way);
    void FindContacts();
    void Solve(float seconds);
    void Prepare(btPersistentManifold& contact);
    static void JumpBack(const Bounce& bounce);
    void EndStep(Body& body);

    /// So that it begins anew, even when it is switched on again before the next step.
    void EndPairsOf(Collider& collider);
    static Pair PairOf(const detail::ColliderShape& a, const detail::ColliderShape& b);
    Pairs FindOverlaps();
    Pairs FindMet();
    void Tell(const Pairs& overlapped, const Pairs& met);

    /// What contacts are kept in. Bullet's own pools take 4 MB, and the first frame of a room fills them; it gets what
    /// goes beyond these one by one.
    static btDefaultCollisionConstructionInfo Pools() {
        btDefaultCollisionConstructionInfo pools;
        pools.m_defaultMaxPersistentManifoldPoolSize = 256;
        pools.m_defaultMaxCollisionAlgorithmPoolSize = 256;
        return pools;
    }
    btDefaultCollisionConfiguration configuration_{Pools()};
    btCollisionDispatcher dispatcher_{&configuration_};
    btDbvtBroadphase broadphase_;
    btCollisionWorld world_{&dispatcher_, &broadphase_, &configuration_};
    btSequentialImpulseConstraintSolver solver_;

    std::vector<detail::ColliderShape*> shapes_;
    std::vector<detail::ColliderShape*> listed_;
    /// The frame in which all fields were last looked at.
    std::optional<uint64_t> looked_;

    std::vector<Body*> bodies_;
    btManifoldArray contacts_;
    std::vector<Bounce> bounces_;
    Pairs overlaps_;
    Pairs met_;
    std::vector<Cut> cuts_;
};

}  // namespace engine
