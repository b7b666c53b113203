/*
 * Gives an avatar copies made with a carrier's material while the carrier is shown, and its own
 * materials back afterwards. `Load` waits for each carrier in a booth, adds the component and ties
 * it to a slot; from then on enabling dresses and disabling undresses. `dressed_` holds what has
 * to be put back.
 */
#include "module/app/camera/ar/FxTrigger.h"

#include <algorithm>
#include <utility>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO/photo/QuveloBooth.h"

ENGINE_COMPONENT(FxTrigger, "FxTrigger")

using engine::Material;
using engine::Model;
using engine::Shared;

engine::Routine FxTrigger::Load(std::vector<FX> effects, engine::Ref<Quvelo::QuveloBooth> booth) {
    for (const FX& effect : effects) {
        Model* carrier = nullptr;
        while (booth && !carrier) {
            auto models = booth->Object().GetAllBelow<Model>(true);
            auto found = std::ranges::find(models, effect.goName,
                                           [](const Model* model) { return model->Object().name; });
            if (found != models.end()) carrier = *found;
            if (!carrier) co_await engine::Seconds(0.3);
        }
        // The booth can go during a wait. The carrier was found since the last one, so its pointer
        // still holds.
        if (!booth) co_return;
        bool isSet = carrier->Object().Add<FxTrigger>().Initialize(effect.slotNumber);
        engine::Log::Info(engine::Format("BoothJson.FX Load({0}) : {1}", effect.goName,
                                         isSet ? "True" : "False"));
    }
}

bool FxTrigger::Initialize(int slotNumber) {
    auto* booth = Object().GetAbove<Quvelo::QuveloBooth>();
    if (!booth || !booth->AvatarOfSlot(slotNumber)) return false;
    // Undresses the avatar of a former slot before the number changes; otherwise the effect would
    // be dressed over itself and remembered as the avatar's own.
    OnDisable();
    slot_ = slotNumber;
    if (Object().InScene()) OnEnable();
    return true;
}

void FxTrigger::OnEnable() {
    // Until `Initialize` has set a slot it is -1, and nobody is dressed.
    auto* booth = slot_ < 0 ? nullptr : Object().GetAbove<Quvelo::QuveloBooth>();
    auto* avatar = booth ? booth->AvatarOfSlot(slot_) : nullptr;
    auto* carrier = Object().Get<Model>();
    if (!avatar || !carrier || carrier->materials.empty()) return;
    const Shared<Material>& effect = carrier->materials.front();
    bool keepsPictures = effect->name.starts_with(KeepMainTexPrefix);
    for (Model* model : avatar->Object().GetAllBelow<Model>(true)) {
        dressed_.push_back({*model, model->materials});
        for (Shared<Material>& material : model->materials) {
            if (!material) continue;
            // A copy, so neither the carrier's nor the avatar's own material is changed. With the
            // prefix, the avatar's material is copied and given the carrier's shader.
            Shared<Material> made = (keepsPictures ? material : effect)->Copy();
            if (keepsPictures) made->SetShader(effect->Shader());
            made->name = "FxTrigger" + effect->name;
            material = std::move(made);
        }
    }
}

void FxTrigger::OnDisable() {
    for (Dressed& each : std::exchange(dressed_, {})) {
        if (each.model) each.model->materials = std::move(each.own);
    }
}
