/*
 * Keeps the state of a character that runs, jumps, falls, swims and stands on moving ground.
 * `CheckGround` measures the height, counts the time in the air and leads from jump to fall to
 * landing, while `Swim` takes over the vertical speed in water. Places, areas, waters and
 * modifiers register themselves with their source, and what they change is worked out whenever it
 * is asked for. Every change of the jump state goes through `SetJumpState`, which keeps friction
 * and timers in step with it.
 */
#include "module/app/world/movement/CharacterMovementBase.h"

#include <algorithm>
#include <limits>

#include "engine/base/Record.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scenes.h"
#include "module/app/room-common/Misc.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/movement/QuveloStateController.h"

ENGINE_RECORD(QuveloWorld::CharacterMovementBase, RespawnDelay)

namespace QuveloWorld {

using engine::Vector3;

namespace {

/// How deep the ground may lie; animals jump high.
float FarBelow() { return WorldFlags::Is(isAnimalRescue) ? 200 : 100; }

/// Around all that characters stand on, and that place.
engine::Bounds MapAround(Vector3 place) {
    // Starts without size at the place itself, so there is a box even when nothing carries.
    engine::Bounds all{place, {}};
    for (engine::Collider* shape : engine::Scenes::All<engine::Collider>()) {
        bool carries = !shape->trigger && shape->Active() &&
                       (1 << shape->Object().Layer() & CharacterMovementBase::EnvironmentMask());
        if (!carries) continue;
        all.Include(shape->Bounds().Min());
        all.Include(shape->Bounds().Max());
    }
    return all;
}

/// Whoever swims lies in the water, and reaches farther ahead than the capsule that stops at walls. Over low edges one
/// climbs out.
Vector3 BeforeWall(const engine::SceneObject& swimmer, float surface, Vector3 velocity) {
    constexpr float edge = 0.3F;
    constexpr float reach = 0.6F;
    // The ray runs 0.3 above the surface, so a wall that ends lower doesn't stop the swimmer.
    Vector3 head(swimmer.Position().x, surface + edge, swimmer.Position().z);
    auto wall = engine::Physics::Ray({head, swimmer.Forward()}, reach * swimmer.LocalScale().y,
                                     CharacterMovementBase::EnvironmentMask());
    if (!wall || wall->collider->trigger) return velocity;
    Vector3 out(wall->normal.x, 0, wall->normal.z);
    // Takes away only the part that goes into the wall. Velocity (1, 0, 1) against normal (0, 0,
    // -1) has the product -1 and becomes (1, 0, 0). Going away from the wall gives a positive
    // product, which is cut to 0. Rising and sinking stay as they are.
    return velocity - out * std::min(glm::dot(velocity, out), 0.0F);
}

}  // namespace

// --- Jumps -----------------------------------------------------------------------------------------

void CharacterMovementBase::Init(VezeZurozu::Net::StreamDispatcherBase* dispatcher) {
    StreamListener::Init(dispatcher);
    SetFriction();
}

void CharacterMovementBase::SetJumpState(JUMP_STATE state) {
    JUMP_STATE before = std::exchange(jumpState_, state);
    SetJumping(IsInAir(state));
    // Raised last, when state, timers and friction already fit the new state. It is raised even if
    // the state was the same before.
    jumpStateChanged.Raise(before, state);
}

void CharacterMovementBase::SetJumping(bool isJumping) {
    // A change from one state in the air to another ends here, so `jumpDuration_` covers the whole
    // time aloft and not just the latest state.
    if (isJumping_ == isJumping) return;
    isJumping_ = isJumping;
    jumpDuration_ = 0;
    if (isJumping) landingRequired_ = false;
    // Undoes the drag that `SetDrag` gave during the fall.
    if (body()) body()->drag = 1;
    SetFriction();
}

void CharacterMovementBase::SetFriction() const {
    auto* shape = Object().Get<engine::Collider>();
    if (!shape) return;
    // In the air the smaller friction of the two counts, so 0 wins and nobody sticks to a wall. On
    // the ground the greater one counts, so it is at least 0.75.
    shape->friction = isJumping_ ? 0 : 0.75F;
    shape->frictionRule = isJumping_ ? engine::Combine::Minimum : engine::Combine::Maximum;
}

bool CharacterMovementBase::IsFalling() const {
    return jumpState_ == JUMP_STATE::FALL || jumpState_ == JUMP_STATE::PARACHUTE;
}

Vector3 CharacterMovementBase::Velocity() const { return body() ? body()->Velocity() : Vector3(); }

// --- What changes how it moves ---------------------------------------------------------------------

namespace {
// Shared by all characters; `Modifier` multiplies it with the character's own.
engine::Global<std::vector<std::pair<engine::Ref<const engine::Tracked>, MovementModifier>>>
    forEverybody;
}  // namespace

void CharacterMovementBase::Set(Modifiers& modifiers, const engine::Tracked& source,
                                MovementModifier modifier) {
    // Each source has one modifier at a time, so setting it again replaces the old one rather than
    // multiplying. Sources that are gone are swept out on the way.
    std::erase_if(modifiers,
                  [&](const auto& known) { return !known.first || known.first == &source; });
    modifiers.emplace_back(source, modifier);
}

MovementModifier CharacterMovementBase::Product(const Modifiers& modifiers) {
    MovementModifier product;
    for (const auto& [source, modifier] : modifiers) {
        // A source may have gone since the last sweep; its modifier no longer counts.
        if (source) product *= modifier;
    }
    return product;
}

void CharacterMovementBase::Modify(const engine::Tracked& source, MovementModifier modifier) {
    Set(modifiers_, source, modifier);
}

void CharacterMovementBase::ModifyAll(const engine::Tracked& source, MovementModifier modifier) {
    Set(*forEverybody, source, modifier);
}

MovementModifier CharacterMovementBase::Modifier() const {
    MovementModifier modifier = Product(modifiers_);
    return modifier *= Product(*forEverybody);
}

MovementParameters CharacterMovementBase::Parameters() const {
    const IMovementPlace* best = nullptr;
    for (const auto& place : places_) {
        // The highest priority wins, and among equals the later one: of 1, 3 and 3 the third is
        // taken. A place below 0 doesn't count, even if it is the only one.
        bool counts = place && place->Priority() >= (best ? best->Priority() : 0);
        if (counts) best = place.Get();
    }
    MovementParameters now = best ? best->Parameters() : MovementParameters();
    // Nobody lies there or hangs in the air for ever.
    constexpr float longest = 5;
    now.delayAfterLanding = std::min(now.delayAfterLanding, longest);
    now.dragInFall = std::min(now.dragInFall, DragInParachute);
    return now;
}

void CharacterMovementBase::LeavePlace(const IMovementPlace& place) {
    std::erase_if(places_, [&](const auto& each) { return !each || each.Get() == &place; });
}

bool CharacterMovementBase::IsOccupied() const {
    return std::ranges::any_of(occupiedBy_, [](const auto& source) { return bool(source); });
}

void CharacterMovementBase::EnterArea(const engine::Tracked& place, MOVE_AREA area) {
    // Entering twice makes two entries, and leaving once removes both.
    areas_.emplace_back(place, area);
}

void CharacterMovementBase::LeaveArea(const engine::Tracked& place) {
    std::erase_if(areas_, [&](const auto& each) { return !each.first || each.first == &place; });
}

void CharacterMovementBase::EnterWater(const engine::Tracked& place, float surface) {
    // The order matters, as `Depth` measures against the water that was entered last.
    waters_.emplace_back(place, surface);
}

void CharacterMovementBase::LeaveWater(const engine::Tracked& place) {
    std::erase_if(waters_, [&](const auto& each) { return !each.first || each.first == &place; });
}

// --- The ground ------------------------------------------------------------------------------------

int CharacterMovementBase::EnvironmentMask() {
    return engine::Layer::Mask({"Environment", "Environment_ignore", "Environment_light",
                                "Environment_fixedrotation", "Environment_fixedscale"});
}

std::optional<engine::CastHit> CharacterMovementBase::FindGround() const {
    constexpr float deep = 1000;
    // Starts a little above the feet, so that ground exactly at their height is still hit.
    return engine::Physics::Ray({Object().Position() + Vector3(0, 0.1F, 0), {0, -1, 0}}, deep,
                                EnvironmentMask());
}

std::optional<Vector3> CharacterMovementBase::GroundBelow(Vector3 position) {
    auto hit = engine::Physics::Ray({position + Vector3(0, 0.1F, 0), {0, -1, 0}}, FarBelow(),
                                    EnvironmentMask());
    return hit ? std::optional(hit->point) : std::nullopt;
}

void CharacterMovementBase::SetGround(engine::SceneObject* ground) {
    // Follows who carries whom, so that nobody stands on himself through others. If A stands on B
    // and B steps onto A, the walk goes from A to its ground B, meets the character itself and
    // changes nothing.
    for (const engine::SceneObject* below = ground; below;) {
        if (below == &Object() || below->IsUnder(Object())) return;
        const auto* carrier = below->GetAbove<CharacterMovementBase>();
        below = carrier ? carrier->Ground() : nullptr;
    }
    if (ground != Ground() || !ground) footing_.StepOn(ground);
}

// With `decides` false, the timers, the drag and the landing still run, but no jump state is set
// and nobody counts as lost; the state then has to come from elsewhere.
void CharacterMovementBase::CheckGround(bool decides) {
    auto delta = float(engine::Time::Delta());
    MovementParameters now = Parameters();
    MovementModifier modifier = Modifier();
    auto hits = engine::Physics::Sphere({Object().Position() + Vector3(0, 0.6F, 0), {0, -1, 0}},
                                        0.1F, FarBelow(), EnvironmentMask());
    // Nobody stands on the vehicle that he carries along.
    std::erase_if(hits,
                  [this](const auto& hit) { return hit.collider->Object().IsUnder(Object()); });
    // Without ground the height is the greatest float, so it can't count as touching below. The
    // first hit left is taken for the ground, which relies on the nearest coming first.
    float height = hits.empty() ? std::numeric_limits<float>::max()
                                : Object().Position().y - hits.front().point.y;
    if (isJumping_) {
        // Stepping off an edge begins as a jump and becomes a fall only after enough time in the
        // air. It doesn't begin over nothing, in water or while a jump is being tried.
        jumpDuration_ += delta;
    } else if (decides && !hits.empty() && height >= now.minimumDistanceForFall * modifier.fall &&
               !IsTried(jumpState_) && Depth() <= 0) {
        SetJumpState(JUMP_STATE::JUMPING);
    }
    // With 0.5 seconds required and a fall modifier of 2, this takes a full second. From then on
    // the landing will be a hard one.
    if (jumpDuration_ >= now.durationRequiredToFall * modifier.fall) landingRequired_ = true;
    // Whoever floats hasn't fallen out of the world, however deep it is.
    if (decides) CheckLost(!hits.empty() || Depth() > 0);
    if (isJumping_ && IsDeclining()) {
        SetDrag(now, modifier);
        if (decides && landingRequired_ && !IsFalling()) SetJumpState(JUMP_STATE::FALL);
    }

    constexpr float touching = 0.05F;
    constexpr float shortestJump = 0.5F;
    // Whoever has just jumped is still close to the ground; without the shortest time he would
    // land at once. On the ground `jumpDuration_` is 0, so standing isn't landing.
    if (height <= touching && jumpDuration_ > shortestJump) return Land(decides);
    // `Land` has set this to 0, so the landing state lasts for `delayAfterLanding` and then gives
    // way to none.
    landDuration_ += delta;
    if (decides && jumpState_ == JUMP_STATE::LAND && landDuration_ >= now.delayAfterLanding) {
        SetJumpState(JUMP_STATE::NONE);
    }
}

void CharacterMovementBase::SetDrag(const MovementParameters& now,
                                    const MovementModifier& modifier) const {
    if (!body()) return;
    // The drag of a parachute is fixed; neither the place nor a modifier changes it.
    body()->drag =
        jumpState_ == JUMP_STATE::PARACHUTE ? DragInParachute : now.dragInFall * modifier.drag;
}

void CharacterMovementBase::Land(bool decides) {
    landDuration_ = 0;
    jumpDuration_ = 0;
    // A long fall stops the character and leads to the landing state. After a short jump he keeps
    // his speed and goes on without a pause.
    bool isHard = std::exchange(landingRequired_, false);
    if (isHard) {
        currVelocity_ = {};
        if (body()) body()->SetVelocity({0, 0, 0});
    }
    if (decides) SetJumpState(isHard ? JUMP_STATE::LAND : JUMP_STATE::NONE);
    OnLanded();
    // After a hard landing the velocity is 0 by now, so this shows him idle.
    ShowMovement(currVelocity_);
}

float CharacterMovementBase::Depth() const {
    // How far the position lies below the surface: 1.5 for a surface at 5 and a position at 3.5.
    // It is negative above the water.
    return waters_.empty() ? 0 : waters_.back().second - Object().Position().y;
}

/// Rises until it floats with the head above the surface; larger ones float deeper.
void CharacterMovementBase::Swim() {
    using enum JUMP_STATE;
    float depth = Depth();
    // Whoever is jumping isn't held, or nobody could leap out of the water.
    if (!body() || depth <= 0 || jumpState_ == JUMPING || jumpState_ == SUPER_JUMPING ||
        jumpState_ == TRY_ROCKET_JUMP || jumpState_ == ROCKET_JUMPING) {
        return;
    }
    constexpr float floatingDepth = 0.72F;
    constexpr float fastestDown = -2.2F;
    // From here on a share of the floating depth. At scale 1, 0.36 below the surface gives 0.5; at
    // scale 2 the full share is reached only at 1.44.
    depth /= floatingDepth * Object().LocalScale().y;
    bool isDeep = depth > 1;
    if (isDeep && jumpState_ != NONE) SetJumpState(NONE);
    Vector3 velocity = body()->Velocity();
    // The push grows with the depth: 20 per second at a share of 2, but a steady 6 near the
    // surface. It counts one fixed step, so this belongs in the physics step. The clamp then keeps
    // the rise gentle, and slower near the surface.
    velocity.y += (isDeep ? depth * 10 : 6) * engine::Time::fixedStep;
    velocity.y = std::clamp(velocity.y, fastestDown, isDeep ? 0.9F : 0.5F);
    constexpr float floating = 0.8F;
    if (depth > floating) velocity = BeforeWall(Object(), waters_.back().second, velocity);
    body()->SetVelocity(velocity);
}

void CharacterMovementBase::CheckLost(bool hasGround) {
    if (hasGround) return lost_.reset();
    double now = engine::Time::Real();
    // Measured once when the ground is first missing, since it goes through every collider of the
    // scenes.
    if (!lost_) lost_ = {.since = now, .map = MapAround(Object().Position())};
    // Who is so far away doesn't fall back onto it.
    constexpr float far = 100;
    // How far outside the box he is along each axis, negative within it. With extents of 50, a
    // place 160 from the centre is 110 outside; that is more than 100, so he is lost without
    // waiting.
    Vector3 off = glm::abs(Object().Position() - lost_->map.center) - lost_->map.extents;
    bool isNear = std::max({off.x, off.y, off.z}) <= far;
    if (isNear && now < lost_->since + RespawnDelay) return;
    // Reset before `OnLost`, so that a later loss is timed and measured anew. Whoever is near but
    // still rising when the time is up waits for another `RespawnDelay`.
    lost_.reset();
    if (!isNear || IsDeclining()) OnLost();
}

// --- What is seen ----------------------------------------------------------------------------------

void CharacterMovementBase::ShowMovement(Vector3 velocity) {
    if (IsOccupied()) return;
    auto* states = Object().Get<QuveloStateController>();
    if (!states) return;
    constexpr float walking = 0.01F;
    constexpr float runningShare = 2.0F / 3;
    Vector3 way(velocity.x, 0, velocity.z);
    // Without the modifier's share, so that a slowed character still shows the gait he would have.
    // With an acceleration of 6, running begins above 4; a real speed of 2.5 at a modifier of 0.5
    // counts as 5 and shows running.
    float speed = glm::length(way) / Modifier().speed;
    MOVE_STATE state = speed > Parameters().acceleration * runningShare ? MOVE_STATE::RUN
                       : speed > walking                                ? MOVE_STATE::WALK
                                                                        : MOVE_STATE::IDLE;
    states->UpdateMoveState(state, jumpState_);
}

void CharacterMovementBase::ShowEffect(std::string_view key, Vector3 position,
                                       engine::Quaternion rotation, float size) {
    // Copies all it needs, and the key becomes a string of its own below, since the effect may be
    // placed after this method has returned.
    auto place = [=](engine::SceneObject& effect) {
        effect.SetPosition(position);
        effect.SetRotation(rotation);
        effect.SetLocalScale(Vector3(size));
    };
    engine::Dispatcher::Start(
        VezeZurozu::Net::Misc::PlayEffect(std::string(key), nullptr, 0, true, place));
}

}  // namespace QuveloWorld
