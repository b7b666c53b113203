/*
 * Moves somebody who watches, either along with a player or as a drone that flies by joystick.
 * Follow and PlayDrone switch between the two: each sets followed_, changes the body through
 * SetFlying and puts a new CameraView in place of the old one. OnFrame then copies the player's
 * position or steers the flight.
 */
#include "module/app/world/people/ObserverController.h"

#include "engine/base/Record.h"
#include "engine/physics/Collider.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/movement/IMoveInput.h"

ENGINE_COMPONENT(QuveloWorld::ObserverController, "QuveloWorld.ObserverController")

namespace QuveloWorld {

using engine::Vector3;

namespace {
const engine::HeldKey hidesDrone("world.drone.show");
}  // namespace

// The stored number tells of hiding, the reverse of the bool: SetShowDrone(false) stores 1, and
// only 0 reads as shown.
bool ObserverController::IsShowDrone() { return NativePreference::GetInt(hidesDrone) == 0; }
void ObserverController::SetShowDrone(bool isShown) {
    NativePreference::SetInt(hidesDrone, isShown ? 0 : 1);
}

void ObserverController::SetFlying(bool isFlying) {
    isFlying_ = isFlying;
    // Who goes with somebody would take the taps on their feet.
    if (auto* shape = Object().Get<engine::Collider>()) shape->SetEnabled(isFlying);
    if (auto* body = Object().Get<engine::Body>()) {
        // Kinematic while following, so that physics doesn't work against the position set by
        // OnFrame.
        body->kinematic = !isFlying;
        body->SetVelocity({0, 0, 0});
    }
    ShowDrone();
}

void ObserverController::Follow(engine::SceneObject& player) {
    followed_ = player;
    SetFlying(false);
    // Goes at once, so that the object never carries two views.
    if (view_) DestroyNow(*view_);
    view_ = Object().Add<CameraView>([&player](CameraView& view) {
        view.target = player;
        // Through its eyes one doesn't see its head.
        view.nearLimit = 0.4F;
    });
}

void ObserverController::PlayDrone(Vector3 position, Vector3 angles) {
    // Otherwise OnFrame would put the drone back to the player in each frame.
    followed_ = nullptr;
    Object().SetPosition(position);
    Object().SetAngles(angles);
    SetFlying(true);
    if (view_) DestroyNow(*view_);
    view_ = Object().Add<CameraView>([this](CameraView& view) {
        view.target = Object();
        view.mode = VIEW_MODE::TPS;
        view.height = 0.3F;
        view.steepest = 89.9F;
        // It climbs where the camera looks.
        view.steepestUp = 80;
    });
}

void ObserverController::ShowDrone() {
    if (!droneRoot_) droneRoot_ = engine::SceneObject::Create("Drone", Object());
    bool isSeen = isFlying_ && IsShowDrone();
    droneRoot_->SetActive(isSeen);
    // The model is loaded when it is first to be seen. As this runs every frame in flight,
    // IsComing keeps a second load from starting meanwhile.
    if (isSeen && !drone_.Get() && !drone_.IsComing()) drone_.Show("WatchDrone", *droneRoot_);
}

void ObserverController::OnFrame() {
    if (followed_) Object().SetPosition(followed_->Position());
    if (!isFlying_) return;
    Fly();
    // Repeated each frame so that a changed setting shows during the flight.
    ShowDrone();
}

void ObserverController::Fly() const {
    constexpr float speed = 4.5F;
    constexpr float slope = 20;
    auto* camera = ThirdPersonCamera::instance();
    auto* input = VezeZurozu::Net::RoomController::Find<IMoveInput>();
    auto* body = Object().Get<engine::Body>();
    if (!input || !body) return;
    engine::Vector2 thumb = input->JoystickDirection();
    Vector3 looks = camera ? Vector3(camera->rotateY(), camera->rotateX(), 0) : Object().Angles();
    Vector3 way(thumb.x, 0, thumb.y);
    // A zero vector can't be normalized, hence the check. The thumb gives the direction only: (0,
    // 0.5) and (0, 1) both fly at 4.5.
    if (way != Vector3(0)) way = engine::FromAngles(looks) * glm::normalize(way) * speed;
    body->SetVelocity(way);
    Object().SetAngles(looks);
    // Only the model tilts, by up to 20 degrees per axis for a full push; half a push forward, (0,
    // 0.5), gives 10.
    if (auto* model = drone_.Get())
        model->SetLocalRotation(engine::FromAngles({slope * thumb.y, 0, -slope * thumb.x}));
}

}  // namespace QuveloWorld
