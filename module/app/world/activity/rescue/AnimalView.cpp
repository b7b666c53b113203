/*
 * Shows an animal in a picture by rendering it on a stage of its own, far below the world. The
 * stage and its render target are made at the first Show() and reused; later calls swap the model
 * or just renew its level.
 */
#include "module/app/world/activity/rescue/AnimalView.h"

#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "module/app/master-data/AnimalRescue.h"
#include "module/app/world/activity/rescue/AnimalStateController.h"

ENGINE_COMPONENT(QuveloWorld::Game::AnimalView, "QuveloWorld.Game.AnimalView", stage)

namespace QuveloWorld::Game {

void AnimalView::Show(const std::string& animal, int32_t level) {
    auto row = MasterData::AnimalRescueAnimal::Get(animal);
    auto* picture = Object().Get<engine::Picture>();
    if (!row || !stage || !picture) return;
    level_ = level;
    if (std::exchange(animal_, animal) == animal) {
        // If the model isn't there yet, nothing is lost: the callback below reads the level from
        // the member when it runs.
        if (model_.Get()) AnimalStateController::Show(*model_.Get(), animal_, level_);
        return;
    }
    if (!standing_) {
        standing_ = engine::Instantiate(*stage);
        // Where no other camera looks.
        standing_->SetPosition({0, -5100, 0});
        constexpr int size = 640;
        auto* camera = standing_->GetBelow<engine::Camera>();
        camera->target =
            engine::Make<engine::RenderTarget>(size, size, engine::TargetOptions{.samples = 4});
        picture->texture = camera->target;
    }
    model_.Show(row->resource, *standing_->Child("Place"), [this](engine::SceneObject& model) {
        model.SetLocalPosition({});
        model.SetLocalRotation({});
        AnimalStateController::Show(model, animal_, level_);
    });
}

void AnimalView::SetGray(bool isGray) const {
    auto* picture = Object().Get<engine::Picture>();
    // Any material on the picture counts as gray, so repeated calls make no new one.
    if (!picture || isGray == bool(picture->material)) return;
    picture->material = isGray ? engine::Make<engine::Material>("UI/GrayScale") : nullptr;
    if (isGray) picture->material->SetNumber("_value", 1);
}

void AnimalView::OnDestroy() {
    // The model stands below the stage, so its slot lets go of it before the stage is destroyed.
    model_.Clear();
    if (standing_) DestroyNow(*standing_);
}

}  // namespace QuveloWorld::Game
