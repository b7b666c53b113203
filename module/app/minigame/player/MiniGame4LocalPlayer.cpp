/*
 * Moves the user's own avatar by the stick and keeps it in step with the server. In each fixed
 * step it first reports the present state if that differs enough, then sets the body's velocity
 * for the coming step. `serverPos_`, written by `OnReceive`, links the two: it decides whether a
 * report is due and whether the avatar has run too far ahead and must wait. A heartbeat repeats
 * the state every five seconds, even when nothing has changed.
 */
#include "module/app/minigame/player/MiniGame4LocalPlayer.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scenes.h"
#include "module/app/minigame/flow/GameRoad.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/movement/QuveloWorldJoystick.h"

ENGINE_COMPONENT(MiniGame::MiniGame4LocalPlayer, "MiniGame.MiniGame4LocalPlayer")

namespace MiniGame {

using engine::Vector2;
using engine::Vector3;
using VezeZurozu::Net::RoomController;

namespace {

constexpr float circle = 360;
/// Deflections of the stick below this are none.
constexpr float deadZone = 0.1F;

/// 0 to 360, about the vertical axis.
float HeadingOf(Vector2 way) {
    // The arguments are x before y, so 0 is straight ahead and 90 to the right. Left comes out as
    // -90 and becomes 270.
    float heading = glm::degrees(std::atan2(way.x, way.y));
    return heading < 0 ? heading + circle : heading;
}

bool IsSharpTurn(float heading, int angle) {
    constexpr float sharp = 90;
    // The remainder brings the difference into -180 to 180: from 10 to 350 it is -20, not 340, so
    // crossing north is no sharp turn.
    return std::abs(std::remainder(heading - float(angle), circle)) > sharp;
}

}  // namespace

void MiniGame4LocalPlayer::OnStart() {
    // Until the server has spoken, the start counts as confirmed. Otherwise the first step would
    // measure from the origin and might wait there.
    serverPos_ = Object().Position();
    constexpr double beat = 5;
    heartBeat_ = engine::Every(
        *this, beat, [this](float) { RoomController::Find<IGameServer>()->HeartBeat(Moving()); });
}

void MiniGame4LocalPlayer::OnDisable() {
    MiniGame4PlayerBase::OnDisable();
    heartBeat_.End();
    Go({});
}

/// The server hears where the last step has led: walls may have been in the way.
void MiniGame4LocalPlayer::OnFixedStep() {
    AsyncMove();
    Move();
}

Vector2 MiniGame4LocalPlayer::Input() const {
    auto* stick = engine::Scenes::First<QuveloWorld::QuveloWorldJoystick>();
    // Without a stick, or while a bitten player lies, this is zero, which `Move` treats as a stick
    // let go.
    return stick && canMove() ? stick->Direction() : Vector2();
}

void MiniGame4LocalPlayer::Move() {
    Vector2 input = Input();
    Vector3 place = Object().Position();
    // Speed is in metres per second, so the avatar may be up to one second's way ahead of the
    // server.
    bool isAhead = glm::distance(place, serverPos_) >= moveSpeed();
    if (glm::length(input) < deadZone || isAhead) {
        accelerateTime_ = 0;
        if (currentAction() != 0) UpdateAnimationState(0);
        return Go({});
    }
    float duration = RoomController::Find<GameRoad>()->gameConfig().speedTime;
    // Without a duration it runs at full speed at once.
    if (accelerateTime_ < duration || currentAction() == 0) {
        accelerateTime_ += MinAsyncTick;
        // With a `speedTime` of 3 s, 50 steps make 1.5 s and a share of 0.5: halfway between first
        // and full speed, with an action of 1.5.
        float share = duration > 0 ? accelerateTime_ / duration : 1;
        Accelerate(share);
        UpdateAnimationState(share + 1);
    }
    float heading = HeadingOf(input);
    // The old angle is needed here, so this comes before `Turn`. Running then begins anew with the
    // next step.
    if (IsSharpTurn(heading, currentAngle()) || CoiderWall()) accelerateTime_ = 0;
    Turn(int(heading));
    // The stick gives the direction alone, not the speed. Its length is at least `deadZone` here,
    // so there is no division by zero.
    Vector2 way = glm::normalize(input) * moveSpeed() * MinAsyncTick;
    Go(Inside(place + Vector3(way.x, 0, way.y)) - place);
}

/// So far in the coming step, if nothing is in the way.
void MiniGame4LocalPlayer::Go(Vector3 way) {
    auto* body = Object().Get<engine::Body>();
    if (!body) return;
    Vector3 velocity = way / MinAsyncTick;
    // Without a vertical correction from `Inside` the body keeps its own rise or fall. Setting 0
    // would stop gravity in every step.
    if (way.y == 0) velocity.y = body->Velocity().y;
    body->SetVelocity(velocity);
}

Vector3 MiniGame4LocalPlayer::Inside(Vector3 place) const {
    // Who stands up to 0.2 m under the lowest corner isn't pushed up.
    constexpr Vector3 below(0, 0.2F, 0);
    const auto& size = RoomController::Find<GameRoad>()->gameConfig().mapSize;
    return size ? glm::clamp(place, size->first - below, size->second) : place;
}

bool MiniGame4LocalPlayer::CoiderWall() const {
    constexpr int seldom = 5;
    if (engine::Time::Frame() % seldom != 0) return false;
    // Without "Character" in the exception, avatars would count as walls.
    static const int solid = ~engine::Layer::Mask({"Character", "IgnoreRaycast"});
    constexpr float reach = colliderRadius + 0.1F;
    for (float side : {0.8F, -0.8F}) {
        Vector3 from = Object().Position() + Vector3(side * colliderRadius, 0.3F, 0);
        for (const auto& hit : engine::Physics::RayAll({from, Object().Forward()}, reach, solid)) {
            // Triggers can be walked through, and what has a body isn't taken for a wall.
            if (!hit.collider->trigger && hit.collider->Body() == nullptr) return true;
        }
    }
    return false;
}

void MiniGame4LocalPlayer::AsyncMove() {
    // Others see it no smoother than this.
    if (++frameCount_ < 2) return;
    // Every second step gets here, thus every 0.06 s.
    frameCount_ = 0;
    bool isElsewhere = glm::distance(Object().Position(), serverPos_) >= moveSpeed() * MinAsyncTick;
    bool hasTurned = std::abs(previousAngle_ - currentAngle()) >= MinAsyncAngle;
    if (!isElsewhere && !hasTurned && previousAction_ == currentAction()) return;
    // What wasn't taken isn't remembered, so the next attempt still sees the difference and tells
    // it.
    if (!RoomController::Find<IGameServer>()->SendMoveData(Moving())) return;
    previousAngle_ = currentAngle();
    previousAction_ = currentAction();
}

void MiniGame4LocalPlayer::OnReceive(const MoveInfo& move) {
    serverPos_ = move.pos;
    // What the server said before a transfer may come after it, and would take the player back.
    if (isTransferred() || glm::distance(serverPos_, Object().Position()) <= moveSpeed()) return;
    Jump(move);
    // The server has it standing, so it has to gather speed again.
    if (move.action == 0) accelerateTime_ = 0;
}

}  // namespace MiniGame
