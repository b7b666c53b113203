#include <algorithm>
#include <cmath>
#include <iterator>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Describe.h"

namespace engine {

using detail::ColliderShape;
using detail::FromBullet;
using detail::RigidBody;
using detail::ToBullet;

namespace {

/// A step that would move a body less leaves it where it is: it rests.
constexpr float leastWay = 1e-5F;

/// 0 for each axis that is frozen, 1 for the others.
btVector3 Free(uint8_t frozen, Body::Freeze x) {
    auto free = [&](int shift) { return (frozen & x << shift) != 0 ? 0.0F : 1.0F; };
    return {free(0), free(1), free(2)};
}

float Combined(float a, Combine ruleOfA, float b, Combine ruleOfB) {
    switch (std::max(ruleOfA, ruleOfB)) {
        case Combine::Average: return (a + b) * 0.5F;
        case Combine::Minimum: return std::min(a, b);
        case Combine::Multiply: return a * b;
        case Combine::Maximum: return std::max(a, b);
    }
    return 0;
}

/// Whether two shapes overlap, and nothing more.
struct Touch : btManifoldResult {
    using btManifoldResult::btManifoldResult;
    void addContactPoint(const btVector3&, const btVector3&, btScalar depth) override {
        found |= depth <= 0;
    }
    bool found = false;
};

/// Runs Bullet's algorithm for the two shapes, which remembers what it found in the step before.
void Compare(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, btManifoldResult& result,
             const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b) {
    if (!pair.m_algorithm) {
        pair.m_algorithm = dispatcher.findAlgorithm(&a, &b, nullptr, BT_CONTACT_POINT_ALGORITHMS);
    }
    if (pair.m_algorithm) pair.m_algorithm->processCollision(&a, &b, btDispatcherInfo(), &result);
}

btCollisionObjectWrapper Wrap(const btCollisionObject& object) {
    return {nullptr, object.getCollisionShape(), &object, object.getWorldTransform(), -1, -1};
}

btCollisionObject& ObjectOf(btBroadphaseProxy* proxy) {
    return *static_cast<btCollisionObject*>(proxy->m_clientObject);
}

/// The components of the object that one of two shapes belongs to hear of the other shape.
template <typename Listener>
void Tell(const Ref<Collider>& shape, const Ref<Collider>& other, const char* name,
          void (Listener::*hook)(Collider&)) {
    if (!shape) return;
    auto components = shape->Object().Components();
    for (const Ref<Component>& component :
         std::vector<Ref<Component>>(components.begin(), components.end())) {
        auto* listener = As<Listener>(component.Get());
        if (!listener || !other) continue;
        try {
            (listener->*hook)(*other);
        } catch (...) {
            Log::Error(detail::Describe(component.Get()) + " failed in " + name + ": " +
                       detail::Describe(std::current_exception()));
        }
    }
}

}  // namespace

void detail::RunBodies() {
    if (PhysicsWorld::Exists()) PhysicsWorld::Now().Step(Time::fixedStep);
}

void PhysicsWorld::Add(Body& body) {
    body.rigid_ = std::make_unique<RigidBody>();
    body.rigid_->object.setFlags(0);
    bodies_.push_back(&body);
}

void PhysicsWorld::Remove(Body& body) {
    if (!body.rigid_) return;
    body.rigid_ = nullptr;
    std::erase(bodies_, &body);
}

void PhysicsWorld::Step(float seconds) {
    if (bodies_.empty() && overlaps_.empty()) return;
    UpToDate();
    for (Body* body : bodies_) BeginStep(*body, seconds);
    MoveShapes(1);
    broadphase_.calculateOverlappingPairs(&dispatcher_);
    contacts_.resizeNoInitialize(0);
    auto& pairs = broadphase_.getOverlappingPairCache()->getOverlappingPairArray();
    for (int i = 0; i < pairs.size(); ++i) Collide(pairs[i]);
    Solve(seconds);
    MoveShapes(-1);
    for (Body* body : bodies_) EndStep(*body, seconds);
    TellOverlaps();
}

void PhysicsWorld::MoveShapes(float ways) {
    for (Collider* collider : colliders_) {
        ColliderShape& shape = *collider->shape_;
        if (collider->trigger || !shape.body || !shape.body->rigid_) continue;
        shape.object.getWorldTransform().getOrigin() += shape.body->rigid_->way * ways;
        world_.updateSingleAabb(&shape.object);
    }
}

void PhysicsWorld::BeginStep(Body& body, float seconds) {
    SceneObject& object = body.Object();
    btRigidBody& rigid = body.rigid_->object;
    Vector3 pushed = std::exchange(body.pushed_, {});
    if (body.kinematic) return;
    if (body.gravity) pushed += Body::Gravity() * seconds;
    Vector3 velocity = (body.velocity_ + pushed) * std::max(0.0F, 1 - body.drag * seconds);
    if (!std::isfinite(glm::dot(velocity, velocity))) velocity = {};
    btVector3 free = Free(body.frozen, Body::PositionX);
    rigid.setLinearFactor(free);
    rigid.setAngularFactor(Free(body.frozen, Body::RotationX));
    rigid.setWorldTransform(btTransform(ToBullet(object.Rotation()), ToBullet(object.Position())));
    rigid.setLinearVelocity(ToBullet(velocity) * free);
    rigid.setMassProps(body.mass, btVector3(0, 0, 0));
    rigid.updateInertiaTensor();
    body.rigid_->way = rigid.getLinearVelocity() * seconds;
}

void PhysicsWorld::EndStep(Body& body, float seconds) {
    if (body.kinematic) return;
    btRigidBody& rigid = body.rigid_->object;
    body.velocity_ = FromBullet(rigid.getLinearVelocity());
    btTransform after;
    rigid.predictIntegratedTransform(seconds, after);
    Vector3 before = body.Object().Position();
    Vector3 position = FromBullet(after.getOrigin());
    if (glm::distance(position, before) > leastWay) body.Object().SetPosition(position);
}

/// Finds where solids would touch after the way that they want to go.
void PhysicsWorld::Collide(btBroadphasePair& pair) {
    btCollisionObject& a = ObjectOf(pair.m_pProxy0);
    btCollisionObject& b = ObjectOf(pair.m_pProxy1);
    Collider& colliderA = ColliderOf(&a);
    Collider& colliderB = ColliderOf(&b);
    if (colliderA.trigger || colliderB.trigger) return;
    if (colliderA.shape_->body == colliderB.shape_->body) return;
    if (!MovingOf(colliderA) && !MovingOf(colliderB)) return;
    btCollisionObjectWrapper wrapA = Wrap(a);
    btCollisionObjectWrapper wrapB = Wrap(b);
    btManifoldResult result(&wrapA, &wrapB);
    Compare(pair, dispatcher_, result, wrapA, wrapB);
    if (pair.m_algorithm) pair.m_algorithm->getAllContactManifolds(contacts_);
}

void PhysicsWorld::Solve(float seconds) {
    if (contacts_.size() == 0) return;
    btAlignedObjectArray<btCollisionObject*> bodies;
    for (Body* body : bodies_) {
        if (!body->kinematic) bodies.push_back(&body->rigid_->object);
    }
    struct Sides {
        const btCollisionObject* a;
        const btCollisionObject* b;
    };
    std::vector<Sides> sides;
    for (int i = 0; i < contacts_.size(); ++i) {
        btPersistentManifold& contact = *contacts_[i];
        Sides& shapes = sides.emplace_back(contact.getBody0(), contact.getBody1());
        const Collider& a = ColliderOf(shapes.a);
        const Collider& b = ColliderOf(shapes.b);
        const btCollisionObject* movingA = MovingOf(a);
        const btCollisionObject* movingB = MovingOf(b);
        btVector3 wayA = movingA ? a.shape_->body->rigid_->way : btVector3(0, 0, 0);
        btVector3 wayB = movingB ? b.shape_->body->rigid_->way : btVector3(0, 0, 0);
        for (int k = 0; k < contact.getNumContacts(); ++k) {
            btManifoldPoint& point = contact.getContactPoint(k);
            // From where they would touch back to where they are now.
            point.m_positionWorldOnA -= wayA;
            point.m_positionWorldOnB -= wayB;
            point.m_distance1 -= (wayA - wayB).dot(point.m_normalWorldOnB);
            point.m_combinedFriction =
                Combined(a.friction, a.frictionRule, b.friction, b.frictionRule);
        }
        contact.setBodies(movingA ? movingA : shapes.a, movingB ? movingB : shapes.b);
    }
    btContactSolverInfo info;
    info.m_timeStep = seconds;
    info.m_solverMode |= SOLVER_USE_2_FRICTION_DIRECTIONS;
    info.m_erp2 = 0.8F;
    info.m_splitImpulsePenetrationThreshold = 0;  // what is pushed out gains no velocity
    solver_.solveGroup(&bodies[0], bodies.size(), &contacts_[0], contacts_.size(), nullptr, 0, info,
                       nullptr, &dispatcher_);
    for (int i = 0; i < contacts_.size(); ++i) {
        contacts_[i]->setBodies(sides[size_t(i)].a, sides[size_t(i)].b);
    }
}

std::vector<PhysicsWorld::Pair> PhysicsWorld::FindOverlaps() {
    UpToDate();
    std::vector<Pair> found;
    auto& pairs = broadphase_.getOverlappingPairCache()->getOverlappingPairArray();
    for (int i = 0; i < pairs.size(); ++i) {
        btBroadphasePair& pair = pairs[i];
        btCollisionObject& a = ObjectOf(pair.m_pProxy0);
        btCollisionObject& b = ObjectOf(pair.m_pProxy1);
        Collider& colliderA = ColliderOf(&a);
        Collider& colliderB = ColliderOf(&b);
        if (!colliderA.trigger && !colliderB.trigger) continue;
        if (colliderA.shape_->body == colliderB.shape_->body) continue;
        btCollisionObjectWrapper wrapA = Wrap(a);
        btCollisionObjectWrapper wrapB = Wrap(b);
        Touch touch(&wrapA, &wrapB);
        Compare(pair, dispatcher_, touch, wrapA, wrapB);
        if (!touch.found) continue;
        Pair& added = found.emplace_back(colliderA, colliderB);
        if (added.b < added.a) std::swap(added.a, added.b);
    }
    std::ranges::sort(found);
    return found;
}

void PhysicsWorld::TellOverlaps() {
    std::vector<Pair> before = std::exchange(overlaps_, FindOverlaps());
    std::vector<Pair> ended;
    std::vector<Pair> begun;
    std::ranges::set_difference(before, overlaps_, std::back_inserter(ended));
    std::ranges::set_difference(overlaps_, before, std::back_inserter(begun));
    for (const auto& [a, b] : ended) {
        // What was switched off ends quietly on its own side.
        if (a && a->shape_) Tell(a, b, "OnOverlapEnd", &OverlapListener::OnOverlapEnd);
        if (b && b->shape_) Tell(b, a, "OnOverlapEnd", &OverlapListener::OnOverlapEnd);
    }
    for (const auto& [a, b] : begun) {
        Tell(a, b, "OnOverlapBegin", &OverlapListener::OnOverlapBegin);
        Tell(b, a, "OnOverlapBegin", &OverlapListener::OnOverlapBegin);
    }
}

const btCollisionObject* PhysicsWorld::MovingOf(const Collider& collider) {
    Body* body = collider.shape_->body;
    return body && body->rigid_ && !body->kinematic ? &body->rigid_->object : nullptr;
}

}  // namespace engine
