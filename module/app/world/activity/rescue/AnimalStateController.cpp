/*
 * Dresses a rescued animal's model for its level and feeds its animation graph. SetLevelEffect()
 * strips the model and then applies the table row of the level, which also decides the idle poses
 * that ChooseIdle() draws from. The rider's height moves the body, measured from the place stored
 * in OnCreate().
 */
#include "module/app/world/activity/rescue/AnimalStateController.h"

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/app/master-data/AnimalRescue.h"

ENGINE_COMPONENT(QuveloWorld::Game::AnimalStateController, "QuveloWorld.Game.AnimalStateController",
                 rend, fxRoots, materials)

namespace QuveloWorld::Game {

using Option = MasterData::AnimalRescueAnimalManageRow::RESOURCE_OPTION;

void AnimalStateController::OnCreate() {
    VehicleStateController::OnCreate();
    // Heights are always worked out from this first position, so repeated calls of
    // SetQuveloHeight() don't add up.
    if (body) initialBodyLocalPosition_ = body->LocalPosition();
}

void AnimalStateController::Show(engine::SceneObject& model, const std::string& animal,
                                 int32_t level) {
    if (auto* controller = model.Get<AnimalStateController>()) {
        controller->Init(animal, "");
        controller->SetLevelEffect(animal, level);
        // Somebody may have got off it in a run.
        controller->SetAnimatorState(QUVELO_STATE::IDLE);
    }
    model.SetActive(true);
}

void AnimalStateController::ReleaseResources() {
    // Pose 0 always remains, so ChooseIdle() never draws from an empty list.
    idles_ = {0};
    for (const auto& effect : fxRoots) effect->SetActive(false);
    // The first material is the model's own; those behind it came from a level.
    if (rend && rend->materials.size() > 1) rend->materials.resize(1);
}

void AnimalStateController::SetLevelEffect(const std::string& animal, int32_t level) {
    // Nothing carries over from the level before, so a row has to name everything its level shows.
    ReleaseResources();
    auto row = MasterData::AnimalRescueAnimalManage::Get(animal, level);
    if (!row) return;
    for (const auto& [option, key] : row->Resources()) {
        auto number = engine::Text::Read<int32_t>(key);
        // Keys that aren't a number from 0 up are skipped, as are places beyond the end of the
        // effect and material lists.
        if (!number || *number < 0) continue;
        auto place = size_t(*number);
        if (option == Option::FX && place < fxRoots.size()) fxRoots[place]->SetActive(true);
        if (option == Option::MATERIAL && rend && place < materials.size()) {
            rend->materials.push_back(materials[place]);
        }
        if (option == Option::IDLE) idles_.push_back(*number);
    }
    ChooseIdle();
}

void AnimalStateController::SetQuveloHeight(double height) {
    if (!body) return;
    constexpr double usual = 1.2;
    const engine::Vector3& at = initialBodyLocalPosition_;
    // With a body at 0.5, a rider of 1.2 gives about 0.67 + 0.15 = 0.83, and one of 0.6 about
    // 0.49.
    double y = at.y * 1.346561958008812 * (height / usual) + 0.1524872615238772;
    body->SetLocalPosition({at.x, float(y), at.z});
}

void AnimalStateController::ChooseIdle() const {
    int chosen = idles_[size_t(engine::Random::Range(0, int(idles_.size())))];
    // Named like this in the graphs.
    if (animator) animator->SetNumber("IDEL_SELECT", float(chosen));
}

void AnimalStateController::SetAnimatorState(QUVELO_STATE state) {
    if (!animator) return;
    animator->SetNumber("State", float(state));
    if (state == QUVELO_STATE::IDLE) ChooseIdle();
}

void AnimalStateController::UpdateJumpState(JUMP_STATE state) const {
    // The graph counts from JUMPING, which is 0 there.
    if (animator) animator->SetNumber("JumpState", float(int(state) - int(JUMP_STATE::JUMPING)));
}

}  // namespace QuveloWorld::Game
