#pragma once

#include "engine/graphics/Model.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/vehicle/VehicleStateController.h"

namespace QuveloWorld::Game {

/// On the model of each rescued animal: how it moves, and what it gets with its levels.
class AnimalStateController : public VehicleStateController {
public:
    engine::Ref<engine::Model> rend;
    /// Shown, worn and done from some level on; the table names them by their places.
    std::vector<engine::Ref<engine::SceneObject>> fxRoots;
    std::vector<engine::Shared<engine::Material>> materials;

    /// For pictures and cages; a model of another kind stays as it is.
    static void Show(engine::SceneObject& model, const std::string& animal, int32_t level);
    void SetLevelEffect(const std::string& animal, int32_t level);
    /// The rider's; small ones sit lower.
    void SetQuveloHeight(double height);
    void SetAnimatorState(QUVELO_STATE state);
    void UpdateJumpState(JUMP_STATE state) const;

    /// It walks by itself.
    void UpdateBlend(float /*blend*/) override {}
    void UpdateSpeed(float /*speed*/) override {}
    void OnCreate() override;

private:
    void ReleaseResources();
    void ChooseIdle() const;

    /// Ways to stand, by their number in the graph.
    std::vector<int32_t> idles_{0};
    engine::Vector3 initialBodyLocalPosition_;
};

}  // namespace QuveloWorld::Game
