/*
 * Turns the joystick into the motion of the user's own character and reports the result to the
 * room. Once a frame OnFrame reads the input, looks for the ground and, unless somebody else holds
 * the character, lets Walk set the body's velocity. After that SyncMovement compares a fresh
 * sample with told_, the last one that was sent, and sends it if it differs. Jumps run through
 * states: a tap only sets a tried state, CheckJump carries it out from Walk, and SetJumpState
 * tells the room of a change without waiting for the tick. Gestures wait in actionKey_ until a
 * tick finds the character standing still.
 */
#include "module/app/world/movement/CharacterMovementController.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/movement/IMoveInput.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/room/IItems.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/room/QuestCheck.h"

ENGINE_COMPONENT(QuveloWorld::CharacterMovementController,
                 "QuveloWorld.CharacterMovementController")

namespace QuveloWorld {

using engine::Vector2;
using engine::Vector3;
using VezeZurozu::Net::Debug;
using VezeZurozu::Net::RoomController;

namespace {

/// Changes below it are nobody's business.
constexpr float leastChange = 0.01F;
/// Of the joystick's way: from here on one walks, from there on one runs.
constexpr float walking = 0.1F;
constexpr float running = 0.8F;
constexpr float walkingSpeed = 0.3F;
/// Metres per second, whatever maps and items add up to.
constexpr float fastest = 60;

// Shortens the vector but keeps its direction: (0, -80, 60) has length 100 and becomes (0, -48,
// 36).
Vector3 Limited(Vector3 velocity) {
    float speed = glm::length(velocity);
    return speed > fastest ? velocity * (fastest / speed) : velocity;
}

VIEW_MODE ViewMode() {
    auto* camera = ThirdPersonCamera::instance();
    return camera ? camera->viewMode() : VIEW_MODE::TPS;
}

engine::Quaternion CameraTurn() {
    auto* camera = ThirdPersonCamera::instance();
    return camera ? camera->GetCameraDirection() : engine::Quaternion();
}

void PlayJumpSound(bool hasLanded) {
    if (!WorldFlags::HasCourse()) return;
    VezeZurozu::Audio::SoundManager::instance().Play(hasLanded ? "Jump/game_jumpmaster_land"
                                                               : "Jump/game_jumpmaster_jump");
}

}  // namespace

// The first sample is only remembered, not sent, so HasChanged has the starting place to compare
// with.
void CharacterMovementController::Init(VezeZurozu::Net::StreamDispatcherBase* dispatcher) {
    CharacterMovementBase::Init(dispatcher);
    told_ = Sample();
}

void CharacterMovementController::OnFrame() {
    tickElapsed_ += float(engine::Time::Delta());
    ReadInput();
    CheckGround(!IsOccupied());
    // Whoever holds the character moves it, so the samples have to say that it doesn't walk by
    // itself. The body's own velocity isn't touched here.
    if (IsOccupied()) {
        currVelocity_ = {};
    } else {
        Walk();
    }
    // In the air or on a mount the tick is 0.05 seconds instead of 0.1. With frames of 0.03
    // seconds that is every second frame instead of every fourth, as SyncMovement sets the clock
    // back to zero and drops the rest.
    bool isQuick = IsJumpingState() || Object().Get<IMount>();
    if (tickElapsed_ >= (isQuick ? SensitiveTickInterval : TickInterval)) {
        SyncMovement(false);
    }
}

// --- Walking ---------------------------------------------------------------------------------------

void CharacterMovementController::ReadInput() {
    // A parachute glides ahead by itself, wherever the camera looks. 0.7 lies below running, so
    // FindWay makes walking speed of it.
    if (JumpState() == JUMP_STATE::PARACHUTE) {
        constexpr float gliding = 0.7F;
        input_ = {0, IsOccupied() ? 0 : gliding};
        return;
    }
    auto* joystick = RoomController::Find<IMoveInput>();
    bool canMove = joystick && !WorldFlags::Is(isOneToOne);
    input_ = canMove ? joystick->JoystickDirection() : Vector2();
}

// Gives direction, share of the full speed and heading. How they hang together depends on the
// view: in FPS and SELF the camera sets the heading and one can walk sideways, otherwise the
// character turns to where it goes.
Way CharacterMovementController::FindWay() const {
    float least = Parameters().minimumMoveSpeed;
    float push = glm::length(input_);
    VIEW_MODE view = ViewMode();
    engine::Quaternion turn = CameraTurn();
    // Who looks through the own eyes, or into the own camera, turns with it, also on the spot.
    constexpr float besideTheCamera = 230;
    float cameraHeading = engine::ToAngles(turn).y;
    float heading = view == VIEW_MODE::FPS    ? cameraHeading
                    : view == VIEW_MODE::SELF ? cameraHeading - besideTheCamera
                                              : Object().Angles().y;
    // Has to come before the division by push. Without a push there is only a heading, which lets
    // the character turn on the spot with the camera.
    if (push == 0) return {.heading = heading};
    Vector3 wanted = turn * Vector3(input_.x, 0, input_.y) / push;
    // Steps instead of a smooth scale: a push of 0.9 gives 0.8, 0.5 gives 0.3, and 0.05 stays
    // 0.05. The clamps below then lift it to minimumMoveSpeed, so with a minimum of 0.5 even the
    // light push gives 0.5.
    float speed = push >= running ? running : push >= walking ? walkingSpeed : push;
    switch (view) {
        case VIEW_MODE::FPS: {
            // Sideways and backwards nobody runs.
            constexpr float halfAhead = 0.5F;
            // The quotient is the cosine of the angle to straight ahead, so running ends at 60
            // degrees. A stick at (0.6, 0.6) gives 0.71 and runs; (0.9, 0.2) gives 0.22 and walks.
            if (input_.y / push <= halfAhead) speed = walkingSpeed;
            return {wanted, std::clamp(speed, least, 1.0F), heading};
        }
        case VIEW_MODE::SELF:
            return {wanted, std::clamp(std::min(speed, walkingSpeed), least, 1.0F), heading};
        default:
            // Z is ahead, hence x comes first: a wanted direction of (1, 0, 0) means 90 degrees.
            // Below the walking threshold the heading stays, and the character creeps ahead
            // instead of sideways. The direction is built from the heading again, which keeps it
            // level and of length one.
            heading = push >= walking ? glm::degrees(std::atan2(wanted.x, wanted.z)) : heading;
            return {engine::FromAngles({0, heading, 0}) * Vector3(0, 0, 1),
                    std::clamp(speed, least, 3.0F), heading};
    }
}

void CharacterMovementController::Walk() {
    if (!body()) return;
    MovementParameters now = Parameters();
    // While it finds its feet or is hit, nothing below runs: no steering, no turning and no jump.
    // The body keeps the velocity that physics gives it.
    bool findsItsFeet = JumpState() == JUMP_STATE::LAND && landDuration_ < now.delayAfterLanding;
    auto* motions = Object().Get<VezeZurozu::Net::AvatarMotions>();
    bool isHit = motions && motions->Number("Hited") != 0;
    if (findsItsFeet || isHit) return;
    Way way = FindWay();
    auto* mount = Object().Get<IMount>();
    if (mount) way = mount->Steer(input_, way);
    MovementModifier modifier = Modifier();
    Turn(way.heading);
    // The acceleration serves as full speed in metres per second: 0.8 of the way with an
    // acceleration of 5 and a modifier of 1.2 makes 4.8.
    SetSpeed(way.direction * (way.speed * now.acceleration * modifier.speed));
    // Comes after SetSpeed, because a jump takes over the sideways speed that was just set, and
    // before the velocity is read, so that the room hears of the leap.
    CheckJump();
    // Taken before wind and extra weight are added: avatar, mount and room get the velocity
    // without this frame's share of them.
    currVelocity_ = body()->Velocity();
    // Sideways one is as fast as the wind says; upwards it adds up, on slow phones as much as at sixty frames a second.
    constexpr float rate = 60;
    // An upward wind of 0.1 adds 0.1 in each of sixty frames or 0.2 in each of thirty, 6 metres
    // per second after a second either way.
    now.environmentForce.y *= rate * float(engine::Time::Delta());
    Vector3 velocity = currVelocity_ + now.environmentForce;
    // Only on the way down, and not with a strong drag, which would be fought by it. A fall
    // modifier of 2 adds one and a half times gravity.
    if (modifier.fall > 1 && JumpState() != JUMP_STATE::NONE && IsDeclining() &&
        now.dragInFall * modifier.drag <= 1) {
        // Large ones fall as heavily as they look.
        constexpr float heavier = 0.75F;
        velocity +=
            engine::Body::Gravity() * (modifier.fall * heavier * float(engine::Time::Delta()));
    }
    body()->SetVelocity(Limited(velocity));
    ShowMovement(currVelocity_);
    if (mount) mount->OnMoved(currVelocity_, way.heading);
}

// Replaces only the sideways speed. The vertical one is kept, as gravity, wind and jumps build it
// up from frame to frame; only the rocket overrides it while it burns.
void CharacterMovementController::SetSpeed(Vector3 wanted) {
    Vector3 now = body()->Velocity();
    Vector3 next = wanted;
    // In the air it changes slowly: so much of the old speed is left after a sixtieth of a second.
    auto glide = [&now](Vector3 goal, float left) {
        constexpr float rate = 60;
        return glm::mix(goal, now, std::pow(left, rate * float(engine::Time::Delta())));
    };
    switch (JumpState()) {
        case JUMP_STATE::JUMPING:
        case JUMP_STATE::FALL: next = glide(wanted * 0.75F, 0.5F); break;
        case JUMP_STATE::PARACHUTE: next = glide(wanted, 0.75F); break;
        // A rocket can't be steered. It rises with the speed from CheckJump at first, then burns
        // for one second at 15 metres per second, and afterwards keeps whatever vertical speed is
        // left.
        case JUMP_STATE::ROCKET_JUMPING: {
            constexpr float begin = 0.5F;
            constexpr float end = 1.5F;
            constexpr float speed = 15;
            bool burns = jumpDuration_ >= begin && jumpDuration_ < end;
            return body()->SetVelocity({0, burns ? speed : now.y, 0});
        }
        default: break;
    }
    body()->SetVelocity({next.x, now.y, next.z});
}

// --- Jumps -----------------------------------------------------------------------------------------

void CharacterMovementController::TryJumpAction() {
    // Only from NONE does a tap begin a jump; during a jump it can become a super jump, and in
    // other states it is ignored.
    if (JumpState() == JUMP_STATE::NONE) return SetJumpState(JUMP_STATE::TRY_JUMP);
    if (CanSuperJump()) SetJumpState(JUMP_STATE::TRY_SUPER_JUMP);
}

// Counts from the change of TRY_JUMP to JUMPING, where SetJumpState notes the time: after a jump
// at 10.0 a tap at 10.8 is in time, one at 11.2 isn't.
bool CharacterMovementController::CanSuperJump() const {
    constexpr double inTime = 1;
    auto* items = RoomController::Find<IItems>();
    return JumpState() == JUMP_STATE::JUMPING && items &&
           items->Has(Object().name, ITEM_TYPE::SUPER_JUMP) &&
           engine::Time::Real() - jumpedAt_ <= inTime;
}

// Works for a seated character too, because OnFrame reads the joystick before it asks whether
// somebody holds the character.
bool CharacterMovementController::WantsToGetUp() const {
    return glm::length(input_) >= walking || HasActionValue() || IsTried(JumpState());
}

void CharacterMovementController::TryParachuteAction() {
    if (JumpState() != JUMP_STATE::FALL || WorldFlags::Is(isOneToOne)) return;
    SetJumpState(JUMP_STATE::PARACHUTE);
    if (body()) body()->drag = DragInParachute;
}

void CharacterMovementController::CancelParachuteAction() {
    // UseJumpItems doesn't open a parachute for a fall that comes from PARACHUTE; otherwise it
    // would open again at once.
    if (JumpState() == JUMP_STATE::PARACHUTE) SetJumpState(JUMP_STATE::FALL);
}

void CharacterMovementController::CheckJump() {
    // Returning leaves the tried state as it is, so a tap right after landing can still be carried
    // out once 0.2 seconds are over.
    if (IsJumpingState() || landDuration_ <= IntervalOfJump) return;
    struct Jump {
        JUMP_STATE tried;
        JUMP_STATE next;
        float speed;
    };
    float force = std::min(Parameters().jumpForce * Modifier().jump, fastest);
    const Jump jumps[] = {{JUMP_STATE::TRY_JUMP, JUMP_STATE::JUMPING, force},
                          {JUMP_STATE::TRY_ROCKET_JUMP, JUMP_STATE::ROCKET_JUMPING, 5},
                          {JUMP_STATE::TRY_SUPER_JUMP, JUMP_STATE::SUPER_JUMPING, 25}};
    for (const Jump& jump : jumps) {
        if (jump.tried != JumpState()) continue;
        Vector3 now = body()->Velocity();
        bool isRocket = jump.next == JUMP_STATE::ROCKET_JUMPING;
        // The jump's speed replaces the vertical speed instead of adding to it. Only the rocket
        // also stops the sideways motion.
        body()->SetVelocity({isRocket ? 0 : now.x, jump.speed, isRocket ? 0 : now.z});
        body()->Push({0, force, 0});
        return SetJumpState(jump.next);
    }
}

void CharacterMovementController::SetJumpState(JUMP_STATE state) {
    using enum JUMP_STATE;
    // Both have to be read before the base class changes them; landing and take-off are found by
    // comparing before and after.
    JUMP_STATE before = JumpState();
    bool wasInAir = IsJumpingState();
    if (before == TRY_JUMP && state == JUMPING) {
        jumpedAt_ = engine::Time::Real();
        CheckQuests("jumpstart");
    }
    CharacterMovementBase::SetJumpState(state);
    if (!wasInAir && IsJumpingState()) CheckQuests("floating");
    bool hasLanded = wasInAir && !IsJumpingState();
    if (hasLanded || state == TRY_JUMP) PlayJumpSound(hasLanded);
    // FallDepth measures from here: a fall from 20 metres has a depth of 8 at a height of 12, and
    // LAND brings it back to zero.
    if (state == FALL || state == LAND) fallStart_ = Object().Position().y;
    if (before == state) return;
    SyncMovement(true);
    // Comes last, since it may call SetJumpState again for the parachute. The room then hears of
    // FALL first and of PARACHUTE after it.
    UseJumpItems(before, state);
}

void CharacterMovementController::UseJumpItems(JUMP_STATE before, JUMP_STATE now) {
    auto* items = RoomController::Find<IItems>();
    if (!items) return;
    if (before == JUMP_STATE::ROCKET_JUMPING) {
        // It is burnt out.
        for (const auto& item : items->GetActivatedList(Object().name)) {
            if (item.type == ITEM_TYPE::ROCKET_JUMP) items->DeactivateItem(item.key);
        }
    }
    bool opens = now == JUMP_STATE::FALL && before != JUMP_STATE::PARACHUTE;
    if (opens && items->Has(Object().name, ITEM_TYPE::PARACHUTE)) TryParachuteAction();
}

void CharacterMovementController::OnLanded() {
    // Zero means that the room was already told in this frame, for instance by a change of the
    // jump state.
    if (tickElapsed_ > 0) SyncMovement(false);
}

// --- Where it is put -------------------------------------------------------------------------------

void CharacterMovementController::UpdateGround() {
    // Whoever holds the character chooses its ground, as CharacterSeat does with its place; a
    // search from here would replace it.
    if (IsOccupied()) return;
    // Platforms take along who hops on them, but not where the jump itself counts.
    bool isUp = WorldFlags::HasCourse() ? IsJumpingState() || IsTried(JumpState())
                                        : IsJumpingState() && JumpState() != JUMP_STATE::JUMPING;
    auto hit = isUp ? std::nullopt : FindGround();
    engine::SceneObject* ground = hit ? &hit->collider->Object() : nullptr;
    if (ground != Ground()) SetGround(ground);
}

void CharacterMovementController::Teleport(Vector3 position, Vector3 angles,
                                           std::string_view effectOut, std::string_view effectIn) {
    // Needs the old position, so it comes before the move, as the other effect has to come after
    // it.
    if (!effectOut.empty()) ShowEffect(effectOut, Object());
    Object().SetPosition(position);
    // Whoever was falling hasn't fallen as deep as that.
    fallStart_ = position.y;
    Turn(angles.y);
    if (body()) body()->SetVelocity({0, 0, 0});
    if (!effectIn.empty()) ShowEffect(effectIn, Object());
    // The sample holds the ground and the position on it, so the ground must be found first. As
    // told_ then is the new place, the next tick doesn't report the leap as a walk.
    UpdateGround();
    actionKey_ = idle;
    told_ = Sample();
    if (evt) evt->SendTeleport(told_);
    tickElapsed_ = 0;
}

// The spawn point comes later. Without a map or a free point the character stays where it is and
// arrived isn't called, so callers can't count on it.
void CharacterMovementController::Respawn(
    std::function<void(CharacterMovementController&)> arrived) {
    auto* map = RoomController::Find<IWorldMap>();
    if (!map || !map->mapLoader()) return;
    Debug::Log("[CharacterMovementController] NeedRespawn");
    map->mapLoader()->FindSpawnPoint().Then(
        *this, [this, arrived = std::move(arrived)](const auto& point) {
            if (!point) return;
            Teleport(point->position, point->angles);
            if (arrived) arrived(*this);
        });
}

// --- What the room is told -------------------------------------------------------------------------

MoveSample CharacterMovementController::Sample() const {
    // Others see which way one looks into the own camera.
    auto* camera = ThirdPersonCamera::instance();
    bool isSelfie = camera && camera->viewMode() == VIEW_MODE::SELF;
    return {.world = Object().Position(),
            .local = LocalPosition(),
            .ground = GroundPath(),
            .velocity = currVelocity_,
            .angle = Object().Angles().y,
            .cameraAngle = isSelfie ? camera->rotateY() : 0,
            .jumpState = int(JumpState()),
            .period = tickElapsed_};
}

bool CharacterMovementController::HasChanged(const MoveSample& now) const {
    return glm::distance(now.world, told_.world) >= leastChange ||
           std::abs(now.angle - told_.angle) >= leastChange ||
           glm::distance(now.velocity, told_.velocity) >= leastChange;
}

void CharacterMovementController::SyncInstantMovement() {
    tickElapsed_ = 0;
    SyncMovement(true);
}

void CharacterMovementController::OnPause(bool paused) {
    if (!paused) return;
    // Nothing more is told until the user is back.
    currVelocity_ = {0, 0, 0};
    SyncInstantMovement();
}

// The sample must be taken before the clock is reset, as it carries the time since the last tick
// as its period.
void CharacterMovementController::SyncMovement(bool always) {
    UpdateGround();
    MoveSample now = Sample();
    tickElapsed_ = 0;
    if (!evt) return;
    bool hasMoved = false;
    if (always || HasChanged(now)) {
        movedAt_ = engine::Time::Real();
        evt->Send(now);
        // Who steps onto another ground hasn't gone anywhere by that.
        hasMoved =
            now.ground == told_.ground && glm::distance(now.local, told_.local) >= leastChange;
        told_ = std::move(now);
    }
    // Walking drops a waiting gesture unsent; standing still sends it.
    hasMoved ? void(actionKey_ = idle) : SyncAction();
}

double CharacterMovementController::IdleDuration() const { return engine::Time::Real() - movedAt_; }

void CharacterMovementController::SyncAction() {
    if (!HasActionValue()) return;
    // Putting idle back makes each gesture go out once, while the told one stays for
    // LastActionKey.
    toldActionKey_ = std::exchange(actionKey_, std::string(idle));
    evt->Send(toldActionKey_, 0);
    if (auto* states = Object().Get<QuveloStateController>()) {
        states->UpdateActionState(toldActionKey_);
    }
}

void CharacterMovementController::UpdateActionKey(std::string key) {
    // Nothing is sent yet. A later key replaces one that still waits, so only the last before a
    // tick goes out.
    if (key == actionKey_) return;
    Debug::Log("Current: " + key);
    actionKey_ = std::move(key);
}

void CharacterMovementController::AnswerSync() const {
    auto* states = Object().Get<QuveloStateController>();
    auto* motions = Object().Get<VezeZurozu::Net::AvatarMotions>();
    if (!evt || !states) return;
    evt->Send(states->repeatAction() ? "REPEAT" : "ONCE", 0);
    // One that was over before gestures were to go on doesn't begin again for them.
    bool goesOn = states->repeatAction() && motions && !motions->PlayingGesture().empty();
    bool lasts = goesOn || states->IsAlwaysRepeated();
    // Nobody else sees what the user only tries out.
    if (states->currState() == QUVELO_STATE::ACTION && lasts && !states->isTrial()) {
        evt->Send("SYNC_ACTION:" + states->currAction(), 0);
    }
}

// Doesn't wait for a tick. LastActionKey still gives the gesture from before.
void CharacterMovementController::SetIdleState() {
    actionKey_ = idle;
    if (evt) evt->Send(std::string(idle), 0);
    if (auto* states = Object().Get<QuveloStateController>()) states->UpdateActionState(idle);
}

std::string CharacterMovementController::LastActionKey() const {
    size_t content = toldActionKey_.find(':');
    if (content == std::string::npos) return toldActionKey_;
    // Takes what is between the first two colons, or up to the end without a second:
    // "ACTION:QW_POSE_01" gives "QW_POSE_01", and "A:B:C" gives "B".
    return toldActionKey_.substr(content + 1, toldActionKey_.find(':', content + 1) - content - 1);
}

}  // namespace QuveloWorld
