#pragma once

#include "module/app/world/camera/CameraView.h"
#include "module/app/world/screen/WorldExitContentsPopup.h"
#include "module/app/world/vehicle/DrivenVehicle.h"

namespace QuveloWorld {

/// The camera goes with the vehicle that the user steers; while that stands still the user turns it.
class VehicleCameraController : public CameraView {
public:
    // Degrees down.
    float angleY_TPS = 20;
    float angleY_FPS = -10;
    engine::Ref<DrivenVehicle> vehicle;

    void OnFrame() override;
};

/// The user rides as long as this is there: a strip leads off the vehicle, and who drives has its buttons and its camera.
class UserOnBoard : public engine::Component {
public:
    engine::Shared<WorldVehicleObjectSetting> setting;
    /// Null for who rides along: he reaches what the driver reaches.
    engine::Ref<DrivenVehicle> vehicle;
    std::string driver;
    std::function<void()> getOff;

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void OfferExit();
    void Drive();
    void ShowButtons();
    /// Looks ahead first.
    void RideAlong();

    /// Seen during a boost.
    VezeZurozu::Net::PoolSlot wind_;
    bool isBoosting_ = false;

    engine::Ref<WorldExitContentsPopup> exit_;
};

}  // namespace QuveloWorld
