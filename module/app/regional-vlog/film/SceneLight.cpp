/*
 * Puts one booth at a time in charge of the light in a scene that can hold several. Add and Remove
 * edit the ordered list shown_, and Update derives the light from it: the first entry sets the
 * ambient light and has its lights on, the others have theirs off. The ambient light found before
 * the first booth waits in before_ and is put back once the list is empty.
 */
#include "module/app/regional-vlog/film/SceneLight.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "module/app/camera/ar/BoothJson.h"
#include "module/app/camera/ar/Controllers.h"

ENGINE_COMPONENT(QuveloHesparo::SceneLight, "QuveloHesparo.SceneLight")

namespace QuveloHesparo {

void SceneLight::Add(engine::SceneObject& stage, const QuveloBoothContent& booth) {
    if (std::ranges::count(shown_, engine::Ref(stage), &Booth::stage) > 0) return;
    auto wish = BoothJson::Of(booth);
    shown_.push_back({stage, wish ? ColorId::ParseToColor(wish->ambientLight) : std::nullopt});
    Update();
}

void SceneLight::Remove(const engine::SceneObject& stage) {
    std::erase_if(shown_, [&](const Booth& booth) { return booth.stage.Get() == &stage; });
    Update();
}

void SceneLight::DrawAlone(const engine::SceneObject& stage, engine::Camera& camera) {
    std::vector<Booth> before = shown_;
    // At the front the booth is the one that Update picks; the copy taken above brings the old
    // order back after the drawing.
    std::ranges::stable_partition(shown_,
                                  [&](const Booth& booth) { return booth.stage.Get() == &stage; });
    Update();
    camera.DrawNow();
    shown_ = std::move(before);
    Update();
}

/// A deleted booth doesn't say that it goes.
void SceneLight::OnFrame() {
    if (std::ranges::any_of(shown_, [](const Booth& booth) { return !booth.stage; })) Update();
}

void SceneLight::Update() {
    std::erase_if(shown_, [](const Booth& booth) { return !booth.stage; });
    if (!before_) before_ = engine::Light::Ambient();
    engine::Light::SetAmbient(shown_.empty() ? *before_ : shown_[0].ambient.value_or(*before_));
    // Forgotten here so that the next first booth saves the ambient light of its own time.
    if (shown_.empty()) before_.reset();
    for (size_t i = 0; i < shown_.size(); ++i) {
        for (auto* light : shown_[i].stage->GetAllBelow<engine::Light>(true))
            light->SetEnabled(i == 0);
    }
}

void SceneLight::OnDestroy() {
    shown_.clear();
    if (before_) Update();
}

}  // namespace QuveloHesparo
