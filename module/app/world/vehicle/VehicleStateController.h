#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/animation/MotionPlayer.h"
#include "engine/graphics/Mesh.h"
#include "engine/physics/Collider.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld {

class WorldVehicleGetOnObjectArea;

/// On each vehicle's model: where people sit and get off, how it moves, and which lights and smoke it shows. The kinds
/// differ in their effects.
class VehicleStateController : public engine::Component {
public:
    enum class STATE : int32_t { Idle, Move, Back, MaxSpeed, Boost, None };

    // --- Set on the model

    /// In place of the graph's clips "Vehicle_Move", "Vehicle_Left" and "Vehicle_Right".
    engine::Shared<engine::Clip> clipMove, clipLeft, clipRight;
    /// Where the driver stands or sits, unless on `body`.
    engine::Ref<engine::SceneObject> driver;
    /// Of the first seat behind the driver's, and so on.
    std::vector<engine::Ref<WorldVehicleGetOnObjectArea>> passenger;
    std::vector<engine::Ref<engine::SceneObject>> exitPoints;
    /// What the camera follows through the driver's eyes, and from behind.
    engine::Ref<engine::SceneObject> cameraFPS, cameraTPS;
    /// From behind it is seen from so much further off, and higher, than somebody on foot.
    float viewSize = 1;
    /// What carries the driver; without one the model.
    engine::Ref<engine::SceneObject> body;
    /// May be missing. Its graph hears "Blend", how far it is steered, and it is as fast as the vehicle.
    engine::Ref<engine::MotionPlayer> animator;
    /// How much space it takes.
    engine::Ref<engine::Collider> boundCollider;
    /// Where it touches the ground or the water.
    std::vector<engine::Ref<engine::SceneObject>> bound;

    // --- A ride

    void Init(const std::string& vehicleId, const std::string& hornAssetKey);
    void Dispose();
    const std::string& hornAssetKey() const { return hornAssetKey_; }
    STATE state() const { return state_; }
    void UpdateState(STATE state);
    /// -1 to the left, 1 to the right.
    virtual void UpdateBlend(float blend);
    /// 1 ahead at the speed of most vehicles.
    virtual void UpdateSpeed(float speed);
    /// Of passengers, from 1 on; null for others.
    WorldVehicleGetOnObjectArea* GetArea(int seat) const;
    /// Where the driver is put.
    engine::SceneObject& Seat() const;

    virtual void SetHeadLight(bool isOn);
    /// The user has pressed these buttons; kinds may show something.
    virtual void OnBoost() {}
    virtual void OnAction() {}
    /// Of the common pool; "" for the usual one.
    virtual std::string GetLandingFxKey() const { return {}; }

    void OnCreate() override;

protected:
    /// Keys of effects; "" for none.
    struct Effects {
        std::string headlight, backlight, smoke, startSmoke, boostSmoke;
    };
    virtual Effects Keys() const { return {}; }
    virtual void OnUpdateState(STATE previous, STATE next);

    void TurnOnFx(const std::string& key);
    void TurnOffFx(const std::string& key);
    /// Once, as long as it lasts.
    engine::Routine PlayEffect(std::string key);

private:
    struct Effect {
        VezeZurozu::Net::PoolSlot model;
        bool isOn = true;
    };
    Effect* Find(const std::string& key, bool isOn);

    std::map<std::string, Effect> effects_;
    std::string hornAssetKey_;
    STATE state_ = STATE::None;
};

class CarStateController : public VehicleStateController {
public:
    std::string GetLandingFxKey() const override { return "Vehicle/FX_VE_Car_FallDust"; }

protected:
    Effects Keys() const override;
};

class BikeStateController : public VehicleStateController {
public:
    std::string BACKLIGHT = "FX_VE_Car_BackLight";
    std::string HEADLIGHT = "FX_VE_Car_HeadLight";
    std::string SMOKE = "FX_VE_Car_Smoke";
    std::string BOOST_SMOKE = "FX_VE_Car_BoostSmoke";

protected:
    Effects Keys() const override { return {HEADLIGHT, BACKLIGHT, SMOKE, "", BOOST_SMOKE}; }
};

class SkateBoardStateController : public VehicleStateController {
protected:
    Effects Keys() const override {
        return {.smoke = "FX_VE_Car_Smoke", .boostSmoke = "FX_VE_Car_BoostSmoke"};
    }
};

class HorseStateController : public VehicleStateController {};

}  // namespace QuveloWorld
