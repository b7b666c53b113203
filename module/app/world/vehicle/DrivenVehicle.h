#pragma once

#include <string>
#include <vector>

#include "engine/animation/Constraint.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/vehicle/Driving.h"

namespace QuveloWorld {

/// The vehicle that a player drives: a component of the player's object, with which it goes. At its end the driver is left
/// where he is.
class DrivenVehicle : public engine::Component, public VezeZurozu::Net::AvatarPart, public IMount {
public:
    engine::Shared<WorldVehicleObjectSetting> setting;
    /// As the ground lies.
    bool tilts = false;
    /// Things that the driver has on.
    std::vector<engine::Shared<WorldVehicleAttachObjectSetting>> attaches;
    /// Its model is there; maybe at once.
    engine::Event<VehicleStateController&> loaded;

    /// Null while the model comes.
    VehicleStateController* controller() const;
    /// False while one lasts.
    bool TryBoost();
    bool IsBoosting() const { return driving_.IsBoosting(*setting); }
    /// How far it looks up or down a slope, in degrees.
    float Pitch() const;

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

    void OnAvatarBound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& container) override;

    Way Steer(engine::Vector2 thumb, const Way& onFoot) override;
    void OnMoved(engine::Vector3 velocity, float heading) override;
    std::string LandingEffect() const override;

private:
    /// On a foot or the like, as long as there is an avatar.
    bool IsWorn() const { return setting->targetBone != engine::HumanBone::None; }
    void Load(engine::SceneObject& parent);
    void OnLoaded(engine::SceneObject& model);
    void SeatAvatar();
    /// Right after it came.
    void KeepOutOfWalls(const VehicleStateController& vehicle);
    void PlaceWorn(engine::SceneObject& model) const;
    /// On the water; a large rider's boat is large, too, and would lie too deep.
    void Float(const VehicleStateController& vehicle) const;
    /// As the ground below it lies.
    void Tilt(const VehicleStateController& vehicle) const;

    VezeZurozu::Net::PoolSlot model_;
    std::vector<VezeZurozu::Net::PoolSlot> things_;
    /// Holds the avatar in its seat.
    engine::Ref<engine::Constraint> seat_;

    Driving driving_;
    engine::Vector3 velocity_;
    float heading_ = 0;
    /// -1 to 1: where it is steered, and what is seen of that yet.
    float steered_ = 0;
    float blend_ = 0;
};

}  // namespace QuveloWorld
