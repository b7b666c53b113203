/*
 * Sets up flags, screen and camera while the user rides, and resets them at the end. OnEnable
 * branches on vehicle: a driver gets block colliders, a handle icon, buttons and a
 * VehicleCameraController, while a passenger follows the driver's areas and has the camera turned
 * once. OnFrame shows wind during a boost, and OnDisable resets the flags, colliders and icon
 * alike for both, whichever had been set up.
 */
#include "module/app/world/vehicle/UserOnBoard.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/area/WorldObjectArea.h"
#include "module/app/world/area/zone/UIBlockArea.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/movement/WorldInputController.h"
#include "module/app/world/room/WorldPlayerRegistry.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldScreen.h"
#include "module/app/world/vehicle/VehicleBlockCollider.h"

ENGINE_COMPONENT(QuveloWorld::VehicleCameraController, "QuveloWorld.VehicleCameraController",
                 angleY_TPS, angleY_FPS)
ENGINE_COMPONENT(QuveloWorld::UserOnBoard, "QuveloWorld.UserOnBoard")

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::RoomController;

void VehicleCameraController::OnFrame() {
    using STATE = VehicleStateController::STATE;
    auto* camera = ThirdPersonCamera::instance();
    auto* model = vehicle ? vehicle->controller() : nullptr;
    if (!camera || !model) return;
    bool isInside = camera->cameraMode() == VIEW_MODE::FPS;
    const auto& point = isInside ? model->cameraFPS : model->cameraTPS;
    // A model without this point leaves the last target in place.
    if (point) target = point;
    targetSize = isInside ? 1 : model->viewSize;
    // The camera leads only where the thumb turns the vehicle and its state is neither Idle nor
    // None; otherwise the angles are left to the user.
    bool leads = vehicle->setting->isInputRotate && model->state() != STATE::Idle &&
                 model->state() != STATE::None;
    constexpr float atOnce = 9999;
    smooth = leads ? std::optional(atOnce) : std::nullopt;
    rotateX.reset();
    rotateY.reset();
    if (!leads) return;
    // Fingers change nothing now; from here they turn it once the vehicle stands.
    rotateX = vehicle->Object().Angles().y;
    // With the default angle, seen from behind at a pitch of -10, this is 20 - 10, so 10 degrees
    // down.
    rotateY = (isInside ? angleY_FPS : angleY_TPS) + vehicle->Pitch();
    camera->SetCameraRotation(*rotateX, *rotateY);
}

void UserOnBoard::OnEnable() {
    WorldPopupUIController::ClosePanels();
    WorldFlags::Set(isVehicle, true);
    // Nobody would see one.
    Object().Add<BlockedButton>(
        [](auto& blocked) { blocked.button = UIBlockSetting::UIType::Gesture; });
    WorldActionStrip::KeepOpen(*this, [this] { return !exit_; }, [this] { OfferExit(); });
    vehicle ? Drive() : RideAlong();
}

void UserOnBoard::OfferExit() {
    exit_ = WorldExitContentsPopup::Create(
        WorldLocalization::Get("QW_Popup_Vehicle_Mode_Info", setting->LocalName()),
        WorldLocalization::Get("QW_Button_Fishing_Exit"), getOff);
    // If no popup was made, exit_ stays null, so the condition given to KeepOpen still holds.
    if (!exit_) return;
    exit_->Open();
    // Then only the way out stays over the road.
    constexpr double readable = 5;
    engine::After(*exit_, readable, [strip = exit_] { strip->HideText(); });
}

void UserOnBoard::Drive() {
    VehicleBlockCollider::AllOn(setting->category);
    if (auto* input = RoomController::Find<WorldInputController>()) {
        input->SetHandleIcon(setting->handle);
    }
    Object().Add<VehicleCameraController>([this](auto& camera) { camera.vehicle = vehicle; });
    // With the model already there, loaded may have been raised before anyone listened, so the
    // buttons come at once; otherwise they wait for it.
    vehicle->controller()
        ? ShowButtons()
        : void(vehicle->loaded.Add(*this, [this](VehicleStateController&) { ShowButtons(); }));
}

void UserOnBoard::ShowButtons() {
    // A flag that is set here must also be in the list in OnDisable, or it would outlast the ride.
    WorldFlags::Set(isVehicleJump, setting->isJump);
    WorldFlags::Set(isVehicleHorn, setting->isHorn);
    WorldFlags::Set(isVehicleHeadlight, setting->isHeadlight);
    WorldFlags::Set(isVehicleBoost, setting->isBoost);
    WorldFlags::Set(isVehicleAction, setting->isAction);
}

void UserOnBoard::RideAlong() {
    WorldObjectArea::FollowDriver(driver);
    auto* camera = ThirdPersonCamera::instance();
    const PlayerInfo* user = WorldPlayerRegistry::Local();
    // The areas follow the driver even when this returns early; only the first look ahead is left
    // out.
    if (!camera || !user || !user->object) return;
    // Then it turns with the vehicle, as with all that carries the user.
    camera->SetCameraRotation(user->object->Angles().y, camera->rotateY());
}

void UserOnBoard::OnFrame() {
    bool isBoosting = vehicle && vehicle->IsBoosting();
    // Goes on only when a boost starts or ends. One that starts while there is no HUD therefore
    // shows no wind for its whole length.
    if (std::exchange(isBoosting_, isBoosting) == isBoosting) return;
    auto* screen = engine::Scenes::First<WorldScreen>();
    if (!isBoosting || !screen || !screen->hud) return wind_.Clear();
    wind_.Show("SkiJump/UIFX_WindFrame_A", *screen->hud);
}

void UserOnBoard::OnDisable() {
    for (WorldFlag flag : {isVehicle, isVehicleJump, isVehicleHorn, isVehicleHeadlight,
                           isVehicleBoost, isVehicleAction}) {
        WorldFlags::Set(flag, false);
    }
    if (exit_) exit_->Close();
    WorldObjectArea::FollowDriver("");
    VehicleBlockCollider::AllOff();
    if (auto* input = RoomController::Find<WorldInputController>()) input->SetHandleIcon(nullptr);
}

}  // namespace QuveloWorld
