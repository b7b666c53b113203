/*
 * Keeps what all players share: hit points, the change into a zombie, speeds, place, visibility
 * and the picture for the result. The rules come from `GameRoad`, first for a human and after the
 * last bite for a zombie. First, full and present speed are changed together by effects, while
 * `Accelerate` moves the present one between the other two. Cloak and transfer are separate flags
 * that `ShowBody` combines, and `changed` tells listeners about name, hit points and state.
 */
#include "module/app/minigame/player/MiniGame4PlayerBase.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Common/camera/SoftEdges.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/app/minigame/flow/GameRoad.h"
#include "module/app/minigame/map/MiniGame4MapController.h"
#include "module/app/minigame/player/MiniGame4PlayerFastLoader.h"
#include "module/app/minigame/player/PlayerLook.h"
#include "module/app/room-common/AvatarMotions.h"

namespace MiniGame {

using engine::SceneObject;
using engine::Vector3;
using VezeZurozu::Net::AvatarMotions;
using VezeZurozu::Net::RoomController;

void MiniGame4PlayerBase::OnCreate() {
    const GameConfig& rules = RoomController::Find<GameRoad>()->gameConfig();
    initSpeed_ = rules.humanSpeedInit;
    // The present speed starts at the maximum, since `HandleHeartBeat` measures distance by it
    // even if `Accelerate` was never called.
    moveSpeed_ = maxSpeed_ = rules.humanSpeedMax;
    hp_ = rules.humanInitHp;
}

void MiniGame4PlayerBase::SetPlayerName(const std::string& name) {
    constexpr int widest = 14;
    if (name.empty()) return;
    displayName = TextExtension::SubStringByteWithPostfix(name, widest, "...");
    changed.Raise();
}

// --- Bites -----------------------------------------------------------------------------------------

void MiniGame4PlayerBase::UpdateHP(int hp) {
    hp = std::max(hp, 0);
    // `BecomeZombie` sets the points and raises `changed` itself, so returning here avoids telling
    // it twice.
    if (hp == 0 && state_ == PlayerState::Human) return BecomeZombie();
    if (std::exchange(hp_, hp) != hp) changed.Raise();
}

void MiniGame4PlayerBase::BecomeZombie() {
    // The server may tell of 0 points repeatedly. A second call would otherwise make the zombie
    // lie down again.
    if (std::exchange(state_, PlayerState::Zombie) == PlayerState::Zombie) return;
    const GameConfig& rules = RoomController::Find<GameRoad>()->gameConfig();
    hp_ = 0;
    initSpeed_ = rules.zombieSpeedInit;
    moveSpeed_ = maxSpeed_ = rules.zombieSpeedMax;
    // The zombie's speeds never contained the running gain. If its timer still ended, it would
    // subtract 2 m/s, say, from speeds that never got them.
    gain_ = 0;
    gainEnd_.End();
    // `canMove` is what the local player's input asks. The three seconds run from the bite.
    canMove_ = false;
    constexpr double lies = 3;
    engine::After(*this, lies, [this] { canMove_ = true; });
    if (auto* look = Object().Get<PlayerLook>()) {
        look->BecomeZombie();
        // The last bite may be told after the result, in whose picture nobody falls.
        if (!Enabled()) look->Pose();
    }
    changed.Raise();
}

// --- Speeds ----------------------------------------------------------------------------------------

void MiniGame4PlayerBase::Accelerate(float share) {
    // From 2 to 4 m/s, a share of 0.5 gives 3. The last step of a run-up may go past the duration,
    // so a share above 1 is cut.
    moveSpeed_ = initSpeed_ + (maxSpeed_ - initSpeed_) * std::min(share, 1.F);
}

void MiniGame4PlayerBase::SpeedUp(float metresPerSecond, float duration) {
    // The old timer has to go first, or it would take the gain back too early. With 2 m/s for 5 s
    // and another such effect after 3 s, the speed rises once and falls after 8 s.
    gainEnd_.End();
    if (gain_ == 0) ChangeSpeed(gain_ = metresPerSecond);
    // The gain is cleared as it is taken back, so that the next effect can give one again.
    gainEnd_ = engine::After(*this, duration, [this] { ChangeSpeed(-std::exchange(gain_, 0.F)); });
}

void MiniGame4PlayerBase::ChangeSpeed(float metresPerSecond) {
    // Changing all three lets the effect work at once and also last through later calls of
    // `Accelerate`.
    initSpeed_ += metresPerSecond;
    maxSpeed_ += metresPerSecond;
    moveSpeed_ += metresPerSecond;
}

// --- Where it is -----------------------------------------------------------------------------------

MoveInfo MiniGame4PlayerBase::Moving() const {
    return {UserIndex, Object().Position(), angle_, action_};
}

void MiniGame4PlayerBase::Turn(int angle) {
    angle_ = angle;
    Object().SetAngles({0, float(angle), 0});
}

void MiniGame4PlayerBase::UpdateAnimationState(float action) {
    constexpr float hundredth = 100;
    // Messages carry hundredths as whole numbers: 1.5 becomes 150. The animation gets the number
    // itself.
    action_ = int(action * hundredth);
    if (auto* motions = Object().Get<AvatarMotions>()) motions->SetNumber("aniParam", action);
    if (auto* look = Object().Get<PlayerLook>()) look->SetSteps(action_ > 0);
}

void MiniGame4PlayerBase::Jump(const MoveInfo& move) {
    constexpr float hundredth = 100;
    Object().SetPosition(move.pos);
    Turn(move.angle);
    // Divides because `UpdateAnimationState` multiplies again: 150 arrives as 1.5 and is kept as
    // 150.
    UpdateAnimationState(float(move.action) / hundredth);
}

void MiniGame4PlayerBase::HandleHeartBeat(const MoveInfo& standing) {
    // A standing avatar is corrected when it is off by more than a second's way, at 3 m/s by more
    // than 3 m. One that runs is left alone.
    bool isFar = glm::distance(standing.pos, Object().Position()) > moveSpeed_;
    if (action_ == 0 && isFar) Jump(standing);
}

// --- Who is seen -----------------------------------------------------------------------------------

void MiniGame4PlayerBase::Cloaking(bool cloaking) {
    // Kept apart from the transfer, so that the end of one doesn't show a player whom the other
    // still hides.
    isCloaked_ = cloaking;
    ShowBody();
}

void MiniGame4PlayerBase::TransferToPlace(Vector3 place) {
    constexpr Vector3 middle(0, 1, 0);
    auto gone = [this, place] {
        Object().SetPosition(place);
        // From here until `there` runs, the local player ignores positions from the server, which
        // may still be those of the old place.
        isTransferred_ = true;
        ShowBody();
    };
    auto there = [this] {
        isTransferred_ = false;
        ShowBody();
    };
    // The effect is drawn 1 m above the ground at both ends, while the avatar itself is set to
    // `place`.
    Start(MiniGame4MapController::GenerateTransferEffect(Object().Position() + middle,
                                                         place + middle, gone, there));
}

void MiniGame4PlayerBase::ShowBody() {
    auto* look = Object().Get<PlayerLook>();
    if (!look) return;
    look->ShowBody(!isCloaked_ && !isTransferred_);
    // Who is cloaked still sees his own label.
    look->ShowLabel(!isTransferred_ && (!isCloaked_ || isLocalPlayer));
}

// --- The result's picture --------------------------------------------------------------------------

engine::Shared<engine::Texture> MiniGame4PlayerBase::InitCamera() {
    constexpr int size = 1024;
    constexpr int layer = 11;
    if (auto* look = Object().Get<PlayerLook>()) look->Pose();
    // On a layer of its own the avatar can be drawn without the map, as the camera below sees no
    // other layer.
    Object().SetLayers(layer);
    auto target = engine::Make<engine::RenderTarget>(size, size);
    SceneObject& eye = SceneObject::Create("ResultCamera", Object());
    // Camera and light hang on the avatar, so the view stays the same wherever it stands. A yaw of
    // 211 looks back at it from the front and side.
    eye.SetLocalPosition({0.46F, 0.55F, 0.78F});
    eye.SetLocalAngles({0, 211, 0});
    eye.Add<engine::Camera>([&](engine::Camera& camera) {
        camera.near = 0.1F;
        camera.far = 2;
        camera.orthographic = true;
        camera.orthographicSize = 0.6F;
        camera.background = {};
        camera.layers = 1 << layer;
        camera.order = -2;
        camera.target = target;
    });
    eye.Add<SoftEdges>();
    // The picture has a light of its own, whatever the map is like.
    for (engine::Light* light : engine::Scenes::All<engine::Light>())
        light->layers &= ~(1 << layer);
    // Made after the loop above, which would otherwise take the layer from this light too.
    SceneObject& sun = SceneObject::Create("ResultLight", Object());
    sun.SetLocalAngles({30, -156, -69});
    sun.Add<engine::Light>([](engine::Light& light) {
        light.intensity = 0.8F;
        light.layers = 1 << layer;
    });
    // The camera draws into the same target that the caller gets.
    return target;
}

}  // namespace MiniGame
