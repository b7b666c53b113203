/*
 * Moves another player's character along the samples that the room's stream holds for it. OnFrame
 * asks for the next sample when the character has had nothing to do for a tick, and OnReceive
 * makes a Way of it, from the present place to the told one. Follow blends along that way and,
 * once it is over, asks for the next at once. Time left over from one way is passed on through
 * left_, so that a backlog doesn't lose a part of a frame with each sample.
 */
#include "module/app/world/movement/MoveListener.h"

#include <algorithm>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/events/Nowhere.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(QuveloWorld::MoveListener, "QuveloWorld.MoveListener")

namespace QuveloWorld {

using engine::Vector3;

namespace {

/// Others may send anything.
bool IsKnown(JUMP_STATE state) {
    auto known = engine::EnumValues<JUMP_STATE>();
    return std::ranges::find(known, state) != known.end();
}

}  // namespace

void MoveListener::Init(VezeZurozu::Net::StreamDispatcherBase* dispatcher) {
    CharacterMovementBase::Init(dispatcher);
    dispatcher_ = dispatcher;
    // Who jumps for points isn't in anybody's way.
    engine::Watch(
        *this, [] { return WorldFlags::HasCourse(); },
        [this](bool isPassable) {
            auto* shape = Object().Get<engine::Collider>();
            if (shape && !IsOccupied()) shape->trigger = isPassable;
        });
    if (!evt) return;
    (*evt)[Object().name].Add(
        *this, [this](const std::string&, qwpb::EventType type, const MoveSample& sample,
                      double time) { OnReceive(type == qwpb::ET_Teleport, sample, time); });
}

void MoveListener::OnFrame() {
    // Nobody here pushes somebody who stands elsewhere on the own device.
    if (body()) body()->kinematic = true;
    CheckGround(false);
    auto delta = float(engine::Time::UnscaledDelta());
    if (IsOccupied()) way_.reset();
    if (way_) {
        way_->elapsed += delta;
    } else {
        waited_ += delta;
        StandWhenSilent(delta);
        // In the air the next sample is asked for at another interval than on the ground.
        if (waited_ < (IsJumpingState() ? SensitiveTickInterval : TickInterval)) return;
        ContinueMove();
    }
    Follow();
}

void MoveListener::StandWhenSilent(float delta) {
    constexpr float longest = 0.5F;
    bool wasSilent = silent_ > longest;
    silent_ += delta;
    // Acts just once, in the frame in which the silence passes half a second: with 0.49 before and
    // 0.51 now it stops the motion, and in later frames wasSilent ends it here.
    if (wasSilent || silent_ <= longest || currVelocity_ == Vector3()) return;
    currVelocity_ = {0, 0, 0};
    ShowMovement(currVelocity_);
    if (auto* mount = Object().Get<IMount>()) mount->OnMoved(currVelocity_, Object().Angles().y);
}

void MoveListener::ContinueMove() {
    waited_ = 0;
    if (evt) evt->RaiseNextEvent(Object().name);
}

void MoveListener::OnReceive(bool isTeleport, const MoveSample& sample, double time) {
    constexpr float straight = 80;
    // An angle of 40 gives 40 / 80 + 1 = 1.5. Zero leaves the former value, so samples without an
    // angle don't lower the camera.
    if (sample.cameraAngle != 0) selfieCameraAngle_ = sample.cameraAngle / straight + 1;
    if (IsOccupied()) {
        // What waits for one who sits is of no use any more: the next one comes in the next frame.
        way_.reset();
        // With a full interval already waited, OnFrame doesn't hold back the next request.
        waited_ = TickInterval;
        return;
    }
    // Has to be read before the way begins to move the character. Who was nowhere is put at its
    // place at once and doesn't glide there.
    const bool isNowhere = VezeZurozu::Net::IsNowhere(Object().Position());
    bool hasGround = TrySetGround(sample.ground);
    auto state = JUMP_STATE(sample.jumpState);
    if (state != JumpState() && IsKnown(state)) SetJumpState(state);
    currVelocity_ = sample.velocity;
    silent_ = 0;
    ShowMovement(sample.velocity);
    if (auto* mount = Object().Get<IMount>()) mount->OnMoved(sample.velocity, sample.angle);
    // The ground is set before LocalPosition is read. If the told path wasn't found, the world
    // position is the target, as the local one would refer to a ground that isn't there.
    way_ = Way{.from = LocalPosition(),
               .to = hasGround ? sample.local : sample.world,
               .fromTurn = Object().Rotation(),
               .toTurn = engine::FromAngles({0, sample.angle, 0}),
               .duration = isTeleport || isNowhere ? 0 : DurationNow(sample.period, time),
               .elapsed = std::exchange(left_, 0.0F)};
    if (!isTeleport) return;
    ShowEffect("FX_Spawn_Ride_Out", Object());
    ShowEffect("FX_Spawn_Ride_In", sample.world, way_->toTurn, Object().LocalScale().y);
}

float MoveListener::DurationNow(float period, double time) const {
    // Nobody's packets tell of more than a moment.
    constexpr float longest = 2;
    period = std::clamp(period, 0.0F, longest);
    constexpr double skipForward = 0.6;
    constexpr double fastForward = 0.3;
    double lag = dispatcher_ ? dispatcher_->serverTime().Now() - time : 0;
    // For a period of 0.4 s: told 0.2 s ago it takes 0.4 s, told 0.5 s ago 0.2 s, and told 0.7 s
    // ago it is over at once.
    return lag > skipForward ? 0 : lag > fastForward ? period / 2 : period;
}

bool MoveListener::TrySetGround(const std::string& path) {
    if (Ground() && !path.empty() && path == GroundPath()) return true;
    engine::SceneObject* ground = FindMapGround(path);
    SetGround(ground);
    // An empty path is a valid answer, no ground; only a path that leads to nothing gives false.
    return ground || path.empty();
}

void MoveListener::Follow() {
    // Several short ways of a backlog may end in one frame.
    while (way_ && way_->elapsed >= way_->duration) {
        Way done = *std::exchange(way_, std::nullopt);
        SetLocalPosition(done.to);
        Object().SetRotation(done.toTurn);
        // Must be stored before ContinueMove, since OnReceive takes it as the start of the next
        // way. A way of 0.1 s that is 0.13 s old hands on 0.03 s.
        left_ = done.elapsed - done.duration;
        ContinueMove();
    }
    left_ = 0;
    if (!way_) return;
    // The loop has left elapsed below duration, so this doesn't divide by zero.
    float share = way_->elapsed / way_->duration;
    SetLocalPosition(glm::mix(way_->from, way_->to, share));
    Object().SetRotation(glm::slerp(way_->fromTurn, way_->toTurn, share));
}

}  // namespace QuveloWorld
