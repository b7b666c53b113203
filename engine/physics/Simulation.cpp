#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>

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
/// What meets more slowly, in metres per second, doesn't jump back.
constexpr float leastBounce = 0.5F;
/// Of how deep two shapes lie in each other, this share ends in one step.
constexpr float pushedOut = 0.8F;
/// Whoever stands upright steps onto edges that are no higher, and rises by so much in a step.
constexpr float highestEdge = 0.12F;
constexpr float fastestRise = 0.04F;
/// What is less steep carries those who stand upright. The height of its normal.
constexpr float steepest = 0.7F;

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

bool IsUpright(const Body& body) { return (body.frozen & Body::Rotation) == Body::Rotation; }

/// Whoever stands upright holds on to what is below it, not to edges and walls.
bool HoldsOn(const ColliderShape& shape, float up) {
    return !shape.body || !IsUpright(shape.body->body) || up >= steepest;
}

/// Null for what contacts don't move.
btRigidBody* MovingOf(const ColliderShape& shape) {
    return shape.body && !shape.body->body.kinematic ? &shape.body->object : nullptr;
}

/// Where a body's mass lies and how it resists turns: as its only shape, or as a box around several.
btTransform MassOf(const SceneObject& object, const std::vector<ColliderShape*>& shapes, float mass,
                   btVector3& inertia) {
    if (shapes.size() == 1 && shapes[0]->thin > 0) {
        shapes[0]->object.getCollisionShape()->calculateLocalInertia(mass, inertia);
        return shapes[0]->object.getWorldTransform();
    }
    btTransform place(ToBullet(object.Rotation()), ToBullet(object.Position()));
    btVector3 least(0, 0, 0);
    btVector3 most(0, 0, 0);
    for (const ColliderShape* shape : shapes) {
        btVector3 from;
        btVector3 to;
        shape->object.getCollisionShape()->getAabb(
            place.inverse() * shape->object.getWorldTransform(), from, to);
        if (shape == shapes.front()) std::tie(least, most) = std::pair(from, to);
        least.setMin(from);
        most.setMax(to);
    }
    btBoxShape((most - least) * 0.5F).calculateLocalInertia(mass, inertia);
    return place * btTransform(btQuaternion::getIdentity(), (least + most) * 0.5F);
}

/// Whether two shapes overlap, and nothing more.
struct Touch : btManifoldResult {
    using btManifoldResult::btManifoldResult;
    void addContactPoint(const btVector3&, const btVector3&, btScalar depth) override {
        found |= depth <= 0;
    }
    bool found = false;
};

btCollisionObject& ObjectOf(btBroadphaseProxy* proxy) {
    return *static_cast<btCollisionObject*>(proxy->m_clientObject);
}

/// Runs Bullet's algorithm for two shapes that are near each other, which remembers what it found in the
/// step before.
template <typename Result>
Result Compare(btBroadphasePair& pair, btCollisionDispatcher& dispatcher) {
    auto wrap = [](const btCollisionObject& object) {
        return btCollisionObjectWrapper(nullptr, object.getCollisionShape(), &object,
                                        object.getWorldTransform(), -1, -1);
    };
    btCollisionObjectWrapper a = wrap(ObjectOf(pair.m_pProxy0));
    btCollisionObjectWrapper b = wrap(ObjectOf(pair.m_pProxy1));
    Result result(&a, &b);
    if (!pair.m_algorithm) {
        pair.m_algorithm = dispatcher.findAlgorithm(&a, &b, nullptr, BT_CONTACT_POINT_ALGORITHMS);
    }
    if (pair.m_algorithm) pair.m_algorithm->processCollision(&a, &b, btDispatcherInfo(), &result);
    return result;
}

/// As with nearly everybody who is in an area.
bool IsMiddleInBox(const btCollisionObject& object, const btCollisionObject& box) {
    if (box.getCollisionShape()->getShapeType() != BOX_SHAPE_PROXYTYPE) return false;
    const auto* shape = static_cast<const btBoxShape*>(box.getCollisionShape());
    return shape->isInside(box.getWorldTransform().invXform(object.getWorldTransform().getOrigin()),
                           0);
}

/// Whether two shapes that are near each other overlap. How deep costs most of Bullet's time, and only contacts
/// need it.
bool Overlap(btBroadphasePair& pair, btCollisionDispatcher& dispatcher) {
    const btCollisionObject& a = ObjectOf(pair.m_pProxy0);
    const btCollisionObject& b = ObjectOf(pair.m_pProxy1);
    if (a.getCollisionShape()->isConvex() && b.getCollisionShape()->isConvex()) {
        if (IsMiddleInBox(a, b) || IsMiddleInBox(b, a)) return true;
        const auto* first = static_cast<const btConvexShape*>(a.getCollisionShape());
        const auto* second = static_cast<const btConvexShape*>(b.getCollisionShape());
        const btTransform& placeOfA = a.getWorldTransform();
        const btTransform& placeOfB = b.getWorldTransform();
        btVector3 way = placeOfB.getOrigin() - placeOfA.getOrigin();
        // Between what is left of the shapes without their round hulls.
        btGjkEpaSolver2::sResults apart;
        if (btGjkEpaSolver2::Distance(first, placeOfA, second, placeOfB, way, apart)) {
            return apart.distance <= first->getMargin() + second->getMargin();
        }
        if (apart.status == btGjkEpaSolver2::sResults::Penetrating) return true;
    }
    return Compare<Touch>(pair, dispatcher).found;
}

/// Bullet's tree keeps pairs for a while that lie apart again.
bool AreNear(const btBroadphasePair& pair) {
    return TestAabbAgainstAabb2(pair.m_pProxy0->m_aabbMin, pair.m_pProxy0->m_aabbMax,
                                pair.m_pProxy1->m_aabbMin, pair.m_pProxy1->m_aabbMax);
}

/// How fast A moves away from B where they touch, along the contact's normal.
float SpeedApart(const btManifoldPoint& point, const btRigidBody* a, const btRigidBody* b) {
    auto speed = [&point](const btRigidBody* body, const btVector3& at) {
        if (!body) return 0.0F;
        btVector3 arm = at - body->getCenterOfMassPosition();
        return body->getVelocityInLocalPoint(arm).dot(point.m_normalWorldOnB);
    };
    return speed(a, point.m_positionWorldOnA) - speed(b, point.m_positionWorldOnB);
}

/// The components of the object that one of two shapes belongs to hear of the other shape.
template <typename Listener>
void TellOne(const Ref<Collider>& shape, const Ref<Collider>& other, const char* name,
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
    body.rigid_ = std::make_unique<RigidBody>(body);
    body.rigid_->object.setFlags(0);  // a top's wobble isn't worth its time
    bodies_.push_back(&body);
    for (Collider* collider : body.Object().GetAllBelow<Collider>()) {
        if (collider->shape_) List(*collider->shape_);
    }
}

void PhysicsWorld::Remove(Body& body) {
    for (ColliderShape* shape : body.rigid_->shapes) {
        shape->body = nullptr;
        shape->scale = {};  // made anew, among what stands still
        List(*shape);
    }
    body.rigid_ = nullptr;
    std::erase(bodies_, &body);
}

// --- A step ----------------------------------------------------------------------------------------

void PhysicsWorld::Step(float seconds) {
    if (bodies_.empty() && overlaps_.empty() && cuts_.empty()) return;
    LookAtFields();
    UpToDate();
    for (Body* body : bodies_) BeginStep(*body, seconds);
    broadphase_.calculateOverlappingPairs(&dispatcher_);
    FindContacts();
    Solve(seconds);
    // Beforehand: a shape that is made anew takes its contacts with it.
    Pairs met = std::exchange(met_, FindMet());
    for (Body* body : bodies_) EndStep(*body);
    UpToDate();
    Pairs overlapped = std::exchange(overlaps_, FindOverlaps());
    Tell(overlapped, met);
}

/// The shapes go where nothing stops them. What they touch there then shortens their way: so nothing ever
/// sinks in, and seams between plates aren't felt.
void PhysicsWorld::BeginStep(Body& body, float seconds) {
    Vector3 pushed = std::exchange(body.pushed_, {});
    if (body.kinematic) return;
    if (body.gravity) pushed += Body::Gravity() * seconds;
    Vector3 velocity = (body.velocity_ + pushed) * std::max(0.0F, 1 - body.drag * seconds);
    if (!std::isfinite(glm::dot(velocity, velocity))) velocity = {};

    RigidBody& rigid = *body.rigid_;
    SceneObject& object = body.Object();
    std::vector<ColliderShape*> solids;
    std::ranges::copy_if(rigid.shapes, std::back_inserter(solids),
                         [](ColliderShape* shape) { return !shape->collider.trigger; });
    btVector3 free = Free(body.frozen, Body::PositionX);
    if (IsUpright(body) && free.y() > 0) {
        float edge = EdgeAhead(solids, ToBullet(velocity) * free * seconds);
        rigid.fastestUp.reset();
        if (edge > 0) {
            rigid.fastestUp = std::max(velocity.y, 0.0F);
            object.SetPosition(object.Position() + Vector3(0, std::min(edge, fastestRise), 0));
            UpToDate();
        }
    }
    btVector3 inertia(0, 0, 0);
    float mass = std::max(body.mass, 0.001F);
    rigid.before = IsUpright(body)
                       ? btTransform(btQuaternion::getIdentity(), ToBullet(object.Position()))
                       : MassOf(object, solids, mass, inertia);
    rigid.object.setLinearFactor(free);
    rigid.object.setAngularFactor(Free(body.frozen, Body::RotationX));
    rigid.object.setWorldTransform(rigid.before);
    rigid.object.setMassProps(mass, inertia);
    rigid.object.updateInertiaTensor();
    rigid.object.setLinearVelocity(ToBullet(velocity) * free);
    rigid.object.setAngularVelocity(rigid.object.getAngularVelocity() *
                                    rigid.object.getAngularFactor());

    rigid.part = PartOfWay(solids, rigid.object.getLinearVelocity() * seconds);
    btTransform after;
    rigid.object.predictIntegratedTransform(seconds * rigid.part, after);
    rigid.way = after * rigid.before.inverse();
    for (ColliderShape* shape : solids) {
        shape->object.setWorldTransform(rigid.way * shape->object.getWorldTransform());
        world_.updateSingleAabb(&shape->object);
    }
}

/// Less than 1 for what is so fast that it would come out behind a plate or too deep in it.
float PhysicsWorld::PartOfWay(const std::vector<ColliderShape*>& solids, const btVector3& way) {
    struct Ahead : btCollisionWorld::ConvexResultCallback {
        bool needsCollision(btBroadphaseProxy* proxy) const override {
            ColliderShape& other = ShapeOf(&ObjectOf(proxy));
            return !other.collider.trigger && other.body != body;
        }
        btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool) override {
            float nearer = -way.dot(result.m_hitNormalLocal);
            // What it only slides along is no danger.
            if (nearer * (1 - result.m_hitFraction) > deepest) {
                part = std::min(part, result.m_hitFraction + deepest / nearer);
            }
            return 1;
        }
        RigidBody* body = nullptr;
        btVector3 way;
        float deepest = 0;
        float part = 1;
    } ahead;
    ahead.way = way;
    for (ColliderShape* shape : solids) {
        ahead.deepest = shape->thin * 0.5F;
        if (shape->thin == 0 || way.length() < ahead.deepest) continue;
        ahead.body = shape->body;
        btTransform from = shape->object.getWorldTransform();
        btTransform to(from.getBasis(), from.getOrigin() + way);
        world_.convexSweepTest(static_cast<btConvexShape*>(shape->object.getCollisionShape()), from,
                               to, ahead);
    }
    return ahead.part;
}

/// How high an edge is that alone keeps a body from going on; 0 if there is none.
float PhysicsWorld::EdgeAhead(const std::vector<ColliderShape*>& solids, btVector3 way) {
    way.setY(0);
    float length = way.length();
    if (length < leastWay) return 0;
    const btVector3 up(0, highestEdge, 0);
    float highest = 0;
    for (ColliderShape* shape : solids) {
        auto obstacle = FirstInWay(*shape, {0, 0, 0}, way);
        if (shape->thin == 0 || !obstacle) continue;
        // So far that it would stand on the edge with its middle.
        btVector3 ahead = way * std::max(1.0F, shape->thin / length);
        if (FirstInWay(*shape, {0, 0, 0}, up) || FirstInWay(*shape, up, ahead)) return 0;
        auto ground = FirstInWay(*shape, up + ahead, -up);
        // What rises in the same way before it and on it is a slope.
        constexpr float alike = 0.05F;
        if (!ground || ground->up < steepest || ground->up < obstacle->up + alike) return 0;
        highest = std::max(highest, highestEdge * (1 - ground->part));
    }
    return highest;
}

/// What a shape would run into that goes this way, `from` beside where it is now. What it can push isn't in its way.
std::optional<PhysicsWorld::Obstacle> PhysicsWorld::FirstInWay(const ColliderShape& shape,
                                                               const btVector3& from,
                                                               const btVector3& way) {
    struct First : btCollisionWorld::ConvexResultCallback {
        bool needsCollision(btBroadphaseProxy* proxy) const override {
            ColliderShape& other = ShapeOf(&ObjectOf(proxy));
            return !other.collider.trigger && other.body != body && !MovingOf(other);
        }
        btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool) override {
            constexpr float alongside = 0.05F;
            float up = result.m_hitNormalLocal.y();
            if (way.dot(result.m_hitNormalLocal) >= -alongside * way.length()) return 1;
            m_closestHitFraction = result.m_hitFraction;
            found = {.part = result.m_hitFraction, .up = up};
            return m_closestHitFraction;
        }
        RigidBody* body = nullptr;
        btVector3 way;
        std::optional<Obstacle> found;
    } first;
    first.body = shape.body;
    first.way = way;
    const btTransform& now = shape.object.getWorldTransform();
    btTransform begin(now.getBasis(), now.getOrigin() + from);
    btTransform end(now.getBasis(), begin.getOrigin() + way);
    world_.convexSweepTest(static_cast<const btConvexShape*>(shape.object.getCollisionShape()),
                           begin, end, first);
    return first.found;
}

void PhysicsWorld::FindContacts() {
    contacts_.resizeNoInitialize(0);
    auto& pairs = broadphase_.getOverlappingPairCache()->getOverlappingPairArray();
    // Bullet's own store has room for 4,096; contacts beyond it were seen to lose their memory.
    constexpr int most = 4000;
    for (int i = 0; i < pairs.size() && contacts_.size() < most; ++i) {
        const ColliderShape& a = ShapeOf(&ObjectOf(pairs[i].m_pProxy0));
        const ColliderShape& b = ShapeOf(&ObjectOf(pairs[i].m_pProxy1));
        if (a.collider.trigger || b.collider.trigger || a.body == b.body) continue;
        if ((!MovingOf(a) && !MovingOf(b)) || !AreNear(pairs[i])) continue;
        Compare<btManifoldResult>(pairs[i], dispatcher_);
        if (pairs[i].m_algorithm) pairs[i].m_algorithm->getAllContactManifolds(contacts_);
    }
}

void PhysicsWorld::Solve(float seconds) {
    btAlignedObjectArray<btCollisionObject*> moving;
    for (Body* body : bodies_) {
        if (!body->kinematic) moving.push_back(&body->rigid_->object);
    }
    if (moving.size() == 0) return;

    // The contacts are the shapes', the solver moves their bodies.
    std::vector<std::pair<const btCollisionObject*, const btCollisionObject*>> shapes;
    bounces_.clear();
    for (int i = 0; i < contacts_.size(); ++i) {
        btPersistentManifold& contact = *contacts_[i];
        shapes.emplace_back(contact.getBody0(), contact.getBody1());
        Prepare(contact);
    }
    if (contacts_.size() > 0) {
        btContactSolverInfo info;
        info.m_timeStep = seconds;
        info.m_solverMode |= SOLVER_USE_2_FRICTION_DIRECTIONS;
        info.m_erp2 = pushedOut;
        info.m_splitImpulsePenetrationThreshold = 0;  // what is pushed out gains no velocity
        solver_.solveGroup(&moving[0], moving.size(), &contacts_[0], contacts_.size(), nullptr, 0,
                           info, nullptr, &dispatcher_);
    }
    for (Body* body : bodies_) {
        if (body->kinematic) continue;
        RigidBody& rigid = *body->rigid_;
        if (rigid.fastestUp) {
            btVector3 velocity = rigid.object.getLinearVelocity();
            velocity.setY(std::min(velocity.y(), *rigid.fastestUp));
            rigid.object.setLinearVelocity(velocity);
        }
        btTransform after;
        rigid.object.predictIntegratedTransform(seconds * body->rigid_->part, after);
        rigid.object.setWorldTransform(after);
    }
    for (const Bounce& bounce : bounces_) JumpBack(bounce);
    for (int i = 0; i < contacts_.size(); ++i) {
        contacts_[i]->setBodies(shapes[size_t(i)].first, shapes[size_t(i)].second);
    }
}

/// Takes a contact back from where the shapes would touch to where they are now.
void PhysicsWorld::Prepare(btPersistentManifold& contact) {
    const ColliderShape& a = ShapeOf(contact.getBody0());
    const ColliderShape& b = ShapeOf(contact.getBody1());
    btRigidBody* movingA = MovingOf(a);
    btRigidBody* movingB = MovingOf(b);
    float part = std::min(movingA ? a.body->part : 1, movingB ? b.body->part : 1);
    float friction = Combined(a.collider.friction, a.collider.frictionRule, b.collider.friction,
                              b.collider.frictionRule);
    float bounce = Combined(a.collider.bounce, a.collider.bounceRule, b.collider.bounce,
                            b.collider.bounceRule);
    for (int i = 0; i < contact.getNumContacts(); ++i) {
        btManifoldPoint& point = contact.getContactPoint(i);
        btVector3 normal = point.m_normalWorldOnB;
        if (glm::dot(FrontOf(contact.getBody0(), point.m_index0), -FromBullet(normal)) < 0 ||
            glm::dot(FrontOf(contact.getBody1(), point.m_index1), FromBullet(normal)) < 0) {
            point.m_distance1 = BT_INFINITY;  // back faces stop nobody
            point.m_appliedImpulse = 0;
            continue;
        }
        if (movingA) {
            point.m_positionWorldOnA = a.body->way.invXform(point.m_positionWorldOnA);
        }
        if (movingB) {
            point.m_positionWorldOnB = b.body->way.invXform(point.m_positionWorldOnB);
        }
        bool holds = HoldsOn(a, normal.y()) && HoldsOn(b, -normal.y());
        point.m_combinedFriction = holds ? friction : 0;
        point.m_distance1 =
            (point.m_positionWorldOnA - point.m_positionWorldOnB).dot(normal) / part;
        float speed = SpeedApart(point, movingA, movingB);
        // Else the edge of a plate that somebody leaves would push.
        if (speed > 0) point.m_distance1 = std::max(point.m_distance1, 0.0F);
        if (bounce > 0 && speed < -leastBounce) bounces_.push_back({&contact, i, -speed * bounce});
    }
    if (movingA || movingB) {
        contact.setBodies(movingA ? movingA : contact.getBody0(),
                          movingB ? movingB : contact.getBody1());
    }
}

/// Gives two bodies that have met the speed with which they part.
void PhysicsWorld::JumpBack(const Bounce& bounce) {
    const btManifoldPoint& point = bounce.contact->getContactPoint(bounce.point);
    if (point.m_appliedImpulse <= 0) return;
    btVector3 normal = point.m_normalWorldOnB;
    auto bodyOf = [](const btCollisionObject* object) {
        return btRigidBody::upcast(const_cast<btCollisionObject*>(object));
    };
    btRigidBody* a = bodyOf(bounce.contact->getBody0());
    btRigidBody* b = bodyOf(bounce.contact->getBody1());
    float give = (a ? a->computeImpulseDenominator(point.m_positionWorldOnA, normal) : 0) +
                 (b ? b->computeImpulseDenominator(point.m_positionWorldOnB, normal) : 0);
    float impulse = (bounce.speed - SpeedApart(point, a, b)) / give;
    if (impulse <= 0) return;
    if (a)
        a->applyImpulse(normal * impulse, point.m_positionWorldOnA - a->getCenterOfMassPosition());
    if (b)
        b->applyImpulse(-normal * impulse, point.m_positionWorldOnB - b->getCenterOfMassPosition());
}

void PhysicsWorld::EndStep(Body& body) {
    if (body.kinematic) return;
    RigidBody& rigid = *body.rigid_;
    for (ColliderShape* shape : rigid.shapes) List(*shape);  // back from where nothing stopped it
    body.velocity_ = FromBullet(rigid.object.getLinearVelocity());
    SceneObject& object = body.Object();
    btTransform after = rigid.object.getWorldTransform();
    if ((body.frozen & Body::Rotation) == Body::Rotation) {
        if (after.getOrigin().distance(rigid.before.getOrigin()) < leastWay) return;
        object.SetPosition(FromBullet(after.getOrigin()));
        return;
    }
    btTransform moved = after * rigid.before.inverse();
    btVector3 position = moved * ToBullet(object.Position());
    btQuaternion turn = moved.getRotation();
    if (position.distance(ToBullet(object.Position())) < leastWay && turn.getAngle() < leastWay) {
        return;
    }
    object.SetRotation(glm::normalize(FromBullet(turn) * object.Rotation()));
    object.SetPosition(FromBullet(position));
}

// --- Notices ---------------------------------------------------------------------------------------

PhysicsWorld::Pair PhysicsWorld::PairOf(const ColliderShape& a, const ColliderShape& b) {
    Ref first(a.collider);
    Ref second(b.collider);
    return first < second ? Pair{first, second} : Pair{second, first};
}

void PhysicsWorld::EndPairsOf(Collider& collider) {
    auto has = [&collider](const Pair& pair) { return pair.a == &collider || pair.b == &collider; };
    for (const Pair& pair : overlaps_) {
        if (has(pair)) cuts_.push_back({collider, pair.a == &collider ? pair.b : pair.a});
    }
    std::erase_if(overlaps_, has);
    std::erase_if(met_, has);
}

PhysicsWorld::Pairs PhysicsWorld::FindOverlaps() {
    Pairs found;
    auto& pairs = broadphase_.getOverlappingPairCache()->getOverlappingPairArray();
    for (int i = 0; i < pairs.size(); ++i) {
        const ColliderShape& a = ShapeOf(&ObjectOf(pairs[i].m_pProxy0));
        const ColliderShape& b = ShapeOf(&ObjectOf(pairs[i].m_pProxy1));
        if ((!a.collider.trigger && !b.collider.trigger) || a.body == b.body) continue;
        if (AreNear(pairs[i]) && Overlap(pairs[i], dispatcher_)) found.push_back(PairOf(a, b));
    }
    std::ranges::sort(found);
    return found;
}

PhysicsWorld::Pairs PhysicsWorld::FindMet() {
    Pairs found;
    for (int i = 0; i < contacts_.size(); ++i) {
        const btPersistentManifold& contact = *contacts_[i];
        for (int k = 0; k < contact.getNumContacts(); ++k) {
            const btManifoldPoint& point = contact.getContactPoint(k);
            if (point.m_appliedImpulse <= 0 && point.m_distance1 > 0) continue;
            found.push_back(PairOf(ShapeOf(contact.getBody0()), ShapeOf(contact.getBody1())));
            break;
        }
    }
    std::ranges::sort(found);
    return found;
}

void PhysicsWorld::Tell(const Pairs& overlapped, const Pairs& met) {
    auto added = [](const Pairs& before, const Pairs& after) {
        Pairs more;
        std::ranges::set_difference(after, before, std::back_inserter(more));
        return more;
    };
    // Taken beforehand: whoever hears may run a step's worth of changes.
    Pairs ended = added(overlaps_, overlapped);
    Pairs begun = added(overlapped, overlaps_);
    Pairs meeting = added(met, met_);
    // What was switched off ends quietly on its own side.
    for (const auto& [off, other] : std::exchange(cuts_, {})) {
        if (other && other->shape_)
            TellOne(other, off, "OnOverlapEnd", &OverlapListener::OnOverlapEnd);
    }
    for (const auto& [a, b] : ended) {
        TellOne(a, b, "OnOverlapEnd", &OverlapListener::OnOverlapEnd);
        TellOne(b, a, "OnOverlapEnd", &OverlapListener::OnOverlapEnd);
    }
    for (const auto& [a, b] : begun) {
        TellOne(a, b, "OnOverlapBegin", &OverlapListener::OnOverlapBegin);
        TellOne(b, a, "OnOverlapBegin", &OverlapListener::OnOverlapBegin);
    }
    for (const auto& [a, b] : meeting) {
        TellOne(a, b, "OnContactBegin", &ContactListener::OnContactBegin);
        TellOne(b, a, "OnContactBegin", &ContactListener::OnContactBegin);
    }
}

}  // namespace engine
