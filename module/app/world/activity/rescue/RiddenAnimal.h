#pragma once

#include <optional>
#include <string>

#include "module/app/world/activity/rescue/AnimalStateController.h"
#include "module/app/world/vehicle/DrivenVehicle.h"

namespace QuveloWorld {

/// The rescued animal that a player rides: a component of the player's object. It runs, jumps and falls better than people.
class RiddenAnimal : public engine::Component {
public:
    /// "": gets off. The one that is ridden already only takes its level.
    static void Ride(const std::string& user, const std::string& animal, int32_t level);
    /// Does nothing for who rides another one.
    static void SetLevel(const std::string& user, const std::string& animal, int32_t level);
    /// "" for none.
    static std::string Of(std::string_view user);

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void SetLevel(int32_t level);
    void OnLoaded(VehicleStateController& model);
    /// To the rider, whose avatar may come and be measured later than the animal.
    void FitSeat(Game::AnimalStateController& animal);
    /// Not at the animal's feet.
    void LookAtRider(const engine::SceneObject& seat);
    Game::AnimalStateController* Model() const;

    std::string animal_;
    int32_t level_ = 0;
    /// Of the rider, as the seat fits it.
    float height_ = 0;
    engine::Ref<engine::SceneObject> ride_, view_;
    engine::Ref<DrivenVehicle> driven_;
    QUVELO_STATE shown_ = QUVELO_STATE::NONE;
    std::optional<JUMP_STATE> jump_;
};

}  // namespace QuveloWorld
