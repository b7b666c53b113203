/*
 * Moves the characters, the user's own by joystick and the others by samples from the network. The
 * controller turns the stick into a velocity on a physics body and, at intervals, sends where it
 * is if something changed. The listener takes such samples one at a time and glides from its
 * present place to each. Both share the play state, which picks the animation, and the ground
 * check that leads from the air through landing to playing.
 */
#include "module/app/party/game/spotlight/SpotlightMovement.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/scene/Layer.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_ENUM(QuveloParty::SpotlightCharacterMovementBase::PLAY_STATE, PLAYING, FAIL, SUCCESS,
            PARACHUTE, LANDING, FALL, NONE)
ENGINE_COMPONENT(QuveloParty::SpotlightCharacterMovementController,
                 "QuveloParty.SpotlightCharacterMovementController")
ENGINE_COMPONENT(QuveloParty::SpotlightCharacterMoveListener,
                 "QuveloParty.SpotlightCharacterMoveListener")

namespace QuveloParty {

using engine::Vector2;
using engine::Vector3;

namespace {

// Leaves out the vertical part, so that rising or sinking doesn't count as walking.
Vector3 Flat(Vector3 vector) { return {vector.x, 0, vector.z}; }

}  // namespace

// --- What all have ---------------------------------------------------------------------------------

void SpotlightCharacterMovementBase::OnCreate() {
    container_ = Object().Get<QuveloLoadingContainer>();
}

void SpotlightCharacterMovementBase::SetPlayState(PLAY_STATE state) {
    if (std::exchange(playState_, state) == state) return;
    // A parachute lasts only as long as its state; a change to any other state unloads it.
    if (state != PLAY_STATE::PARACHUTE) parachute_.Unload();
}

void SpotlightCharacterMovementBase::LoadParachute(const std::string& key) {
    if (container_) parachute_.Load(*container_, key);
}

void SpotlightCharacterMovementBase::UpdateState(Vector3 velocity) {
    constexpr float walks = 0.01F;
    constexpr float runs = 3;
    // Indexed by the play state, so the order must match the enum. The empty entry belongs to
    // PLAYING, where speed decides instead.
    constexpr const char* motions[] = {"",        "FAIL", "SUCCESS", "PARACHUTE",
                                       "LANDING", "FALL", "IDLE"};
    const char* motion = motions[size_t(playState_)];
    if (playState_ == PLAY_STATE::PLAYING) {
        float speed = glm::length(velocity);
        motion = speed > runs ? "RUN" : speed > walks ? "WALK" : "IDLE";
    }
    // Played only on a change, since this is called again and again with the same motion.
    if (std::exchange(motion_, motion) != motion && container_) container_->PlayAnimation(motion);
}

void SpotlightCharacterMovementBase::CheckGroundDistance() {
    using enum PLAY_STATE;
    if (playState_ != PARACHUTE && playState_ != LANDING && playState_ != FALL) return;
    const int ground =
        engine::Layer::Mask({"Environment", "Environment_ignore", "Environment_light"});
    constexpr float near = 0.1F;
    Vector3 place = Object().Position();
    // The ray starts 0.6 above the feet, so that the floor is still below its start when the
    // character stands on it.
    auto hits =
        engine::Physics::Sphere({place + Vector3(0, 0.6F, 0), {0, -1, 0}}, near, 100, ground);
    bool isDown = !hits.empty() && place.y - hits.front().point.y <= near;
    if (isDown && playState_ != LANDING) {
        // Touching down starts the landing clock. Later calls add to it, and after one second in
        // LANDING play begins; both changes stop any leftover movement.
        landDuration_ = 0;
        SetPlayState(LANDING);
        return StopMove();
    }
    landDuration_ += float(engine::Time::Delta());
    if (playState_ != LANDING || landDuration_ < 1) return;
    SetPlayState(PLAYING);
    StopMove();
}

// --- The user's own --------------------------------------------------------------------------------

void SpotlightCharacterMovementController::OnCreate() {
    SpotlightCharacterMovementBase::OnCreate();
    if (auto* shape = Object().Get<engine::Collider>()) {
        // Kept for OnDestroy, which gives the collider back as it was before the game.
        former_ = {shape->trigger, shape->radius, shape->friction, shape->frictionRule};
        shape->trigger = false;
        shape->radius = 0.25F;
        shape->friction = 0;
        // With the minimum rule, the zero friction above wins over whatever the floor has, so only
        // the velocity set here decides the speed.
        shape->frictionRule = engine::Combine::Minimum;
    }
    body_ = Object().Add<engine::Body>([](engine::Body& body) {
        body.gravity = false;
        // Nothing but the game lifts or turns it.
        body.frozen = engine::Body::PositionY | engine::Body::Rotation;
    });
}

void SpotlightCharacterMovementController::OnDestroy() {
    SpotlightCharacterMovementBase::OnDestroy();
    if (body_) Destroy(*body_);
    auto* shape = Object().Get<engine::Collider>();
    if (!shape) return;
    shape->trigger = former_.trigger;
    shape->radius = former_.radius;
    shape->friction = former_.friction;
    shape->frictionRule = former_.frictionRule;
}

void SpotlightCharacterMovementController::SetPlayState(PLAY_STATE state) {
    // Leaving early keeps a repeated state from forcing another sample out.
    if (state == PlayState()) return;
    // The comparison in SyncMovement doesn't look at the state, so someone who stands still would
    // otherwise not report the change.
    needSync_ = true;
    constexpr float dragInParachute = 10;
    if (body_) body_->drag = state == PLAY_STATE::PARACHUTE ? dragInParachute : 1;
    SpotlightCharacterMovementBase::SetPlayState(state);
}

void SpotlightCharacterMovementController::ConnectJoystick(
    QuveloWorld::QuveloWorldJoystick& joystick) {
    joystick_ = joystick;
    joystick.ChangeFixed(true);
}

void SpotlightCharacterMovementController::StopMove() {
    if (body_) body_->SetVelocity({});
    SpotlightCharacterMovementBase::StopMove();
}

void SpotlightCharacterMovementController::OnFrame() {
    tickElapsed_ += float(engine::Time::Delta());
    if (!joystick_) return;
    UpdateMovement();
    if (tickElapsed_ >= DEFAULT_TICK_INTERVAL) SyncMovement();
    CheckGroundDistance();
}

void SpotlightCharacterMovementController::UpdateMovement() {
    constexpr float walk = 0.1F;
    constexpr float run = 0.8F;
    constexpr float acceleration = 4.5F;
    Vector2 input = joystick_->Direction();
    float length = glm::length(input);
    if (length > walk) {
        // Straight up on the stick gives 0 degrees and so the view's own direction; fully right
        // adds 90. Below the threshold the old direction stays, and creeping follows it.
        Object().SetAngles({0, viewAngle + glm::degrees(std::atan2(input.x, input.y)), 0});
    }
    // Two speeds, and creeping.
    float speed = length >= run ? run : length >= walk ? 0.3F : length;
    // Full tilt gives 0.8 * 4.5 = 3.6, above the limit for RUN; the middle step gives 0.3 * 4.5 =
    // 1.35, which is WALK.
    ControlSpeed(Object().Forward() * speed * acceleration);
    if (body_) UpdateState(Flat(body_->Velocity()));
}

void SpotlightCharacterMovementController::ControlSpeed(Vector3 force) const {
    if (!body_) return;
    Vector3 now = body_->Velocity();
    // In the air it turns slowly.
    if (PlayState() == PLAY_STATE::PARACHUTE) force = (force * 0.5F + now * 1.5F) * 0.5F;
    if (PlayState() == PLAY_STATE::FALL) force = (force * 0.75F + now) * 0.5F;
    // The vertical speed is passed on untouched.
    body_->SetVelocity({force.x, now.y, force.z});
}

void SpotlightCharacterMovementController::SyncMovement() {
    // The time really passed since the last attempt, which can exceed the interval. It restarts
    // even if nothing is sent, so a long rest doesn't stretch the next sample.
    float period = std::exchange(tickElapsed_, 0.0F);
    if (!evt || !enableSync) return;
    MoveSample now{.world = Object().Position(),
                   .local = Object().LocalPosition(),
                   .velocity = body_ ? body_->Velocity() : Vector3(),
                   .angle = Object().Angles().y,
                   .jumpState = int(PlayState()),
                   .period = period};
    // Measured against the last sample sent, not the last tick, so slow creeping adds up until it
    // is worth sending.
    bool isSame = glm::distance(now.world, told_.world) < SYNC_MINIMUM_DIFF &&
                  std::abs(now.angle - told_.angle) < SYNC_MINIMUM_DIFF &&
                  glm::distance(now.velocity, told_.velocity) < SYNC_MINIMUM_DIFF;
    if (isSame && !needSync_) return;
    evt->Send(now);
    told_ = now;
    // Cleared only after sending; a state change made while syncing is off stays pending.
    needSync_ = false;
}

// --- Somebody else's -------------------------------------------------------------------------------

void SpotlightCharacterMoveListener::Init(VezeZurozu::Net::StreamDispatcherBase* dispatcher) {
    SpotlightCharacterMovementBase::Init(dispatcher);
    dispatcher_ = dispatcher;
    if (!evt) return;
    (*evt)[Object().name].Add(
        *this, [this](const std::string&, qwpb::EventType, const MoveSample& sample, double time) {
            OnReceive(sample, time);
        });
}

void SpotlightCharacterMoveListener::OnReceive(const MoveSample& sample, double timestamp) {
    constexpr double late = 0.1;
    // Nobody's packets tell of more than a moment.
    constexpr float longest = 2;
    float duration = std::clamp(sample.period, 0.0F, longest);
    // A sample more than 0.1 seconds old is played in half its time to catch up: a period of 0.4
    // then takes 0.2.
    if (dispatcher_ && dispatcher_->serverTime().Now() - timestamp > late) duration /= 2;
    // Others may send anything.
    bool isKnown = sample.jumpState >= 0 && sample.jumpState <= int(PLAY_STATE::NONE);
    if (isKnown) SetPlayState(PLAY_STATE(sample.jumpState));
    // Comes after the state, because the state decides whether speed matters for the animation.
    UpdateState(Flat(sample.velocity));
    // Starts from where the character is now rather than where the last sample ended, so it
    // doesn't jump. A flush makes the duration zero, and Follow then places it at once.
    way_ = Way{.from = Object().LocalPosition(),
               .to = sample.local,
               .fromTurn = Object().Rotation(),
               .toTurn = engine::FromAngles({0, sample.angle, 0}),
               .duration = isFlush ? 0 : duration};
}

void SpotlightCharacterMoveListener::ContinueMove() {
    waited_ = 0;
    if (evt) evt->RaiseNextEvent(Object().name);
}

void SpotlightCharacterMoveListener::OnFrame() {
    CheckGroundDistance();
    auto seconds = float(engine::Time::UnscaledDelta());
    if (!way_) {
        waited_ += seconds;
        // With no way to follow, the next sample is asked for once per interval, or every frame
        // during a flush.
        if (waited_ < DEFAULT_TICK_INTERVAL && !isFlush) return;
        ContinueMove();
        // The time spent waiting isn't part of the new way.
        seconds = 0;
    }
    Follow(seconds);
}

void SpotlightCharacterMoveListener::Follow(float seconds) {
    // Several short ways of a backlog may end in one frame.
    while (way_ && way_->elapsed + seconds >= way_->duration) {
        // Time left over goes to the next way: 0.05 seconds remaining in a frame of 0.1 leave 0.05
        // for it.
        seconds -= way_->duration - way_->elapsed;
        Object().SetLocalPosition(way_->to);
        Object().SetRotation(way_->toTurn);
        // Cleared before asking for more, since a new sample fills the same field.
        way_.reset();
        ContinueMove();
    }
    if (!way_) return;
    way_->elapsed += seconds;
    // Can't divide by zero: the loop above has already finished every way whose duration is used
    // up, zero included.
    float share = way_->elapsed / way_->duration;
    Object().SetLocalPosition(glm::mix(way_->from, way_->to, share));
    Object().SetRotation(glm::slerp(way_->fromTurn, way_->toTurn, share));
}

}  // namespace QuveloParty
