/*
 * Runs the model side of a ride: clips, seats, and the lights and smoke that go with the driving
 * state. Init prepares a model for a ride and Dispose drops its effects. UpdateState passes each
 * change on to OnUpdateState, which switches effects by the keys that the kind of vehicle gives.
 * Effects are made on first use and kept in a map with their wanted state, so that one whose model
 * is still loading comes up as last asked.
 */
#include "module/app/world/vehicle/VehicleStateController.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world/vehicle/VehicleAreas.h"

ENGINE_ENUM(QuveloWorld::VehicleStateController::STATE, Idle, Move, Back, MaxSpeed, Boost, None)
ENGINE_COMPONENT(QuveloWorld::VehicleStateController, "QuveloWorld.VehicleStateController",
                 clipMove, clipLeft, clipRight, driver, passenger, exitPoints, cameraFPS, cameraTPS,
                 viewSize, body, animator, boundCollider, bound)
ENGINE_COMPONENT(QuveloWorld::CarStateController, "QuveloWorld.CarStateController")
ENGINE_COMPONENT(QuveloWorld::BikeStateController, "QuveloWorld.BikeStateController", BACKLIGHT,
                 HEADLIGHT, SMOKE, BOOST_SMOKE)
ENGINE_COMPONENT(QuveloWorld::SkateBoardStateController, "QuveloWorld.SkateBoardStateController")
ENGINE_COMPONENT(QuveloWorld::HorseStateController, "QuveloWorld.HorseStateController")

namespace QuveloWorld {

using engine::SceneObject;

void VehicleStateController::OnCreate() {
    if (!animator) return;
    const std::pair<const char*, engine::Shared<engine::Clip>> clips[] = {
        {"Vehicle_Move", clipMove},
        {"Vehicle_Left", clipLeft ? clipLeft : clipMove},
        {"Vehicle_Right", clipRight ? clipRight : clipMove}};
    for (const auto& [name, clip] : clips) {
        auto usual = engine::Resources::Load<engine::Clip>(std::string("vehicles/") + name);
        // An override needs both sides; where one is missing the graph keeps its own clip.
        if (usual && clip) animator->overrides.push_back({usual, clip});
    }
}

void VehicleStateController::Init(const std::string& vehicleId, const std::string& hornAssetKey) {
    // Seats count from 1, so the area at index 0 gets seat 1, as GetArea expects.
    for (size_t i = 0; i < passenger.size(); ++i) {
        passenger[i]->VehicleId = vehicleId;
        passenger[i]->Seat = int(i) + 1;
    }
    hornAssetKey_ = hornAssetKey;
    // On a new model this goes from None to Idle, which plays no start smoke, as only leaving Idle
    // does.
    UpdateState(STATE::Idle);
    UpdateBlend(0);
    UpdateSpeed(0);
}

void VehicleStateController::Dispose() { effects_.clear(); }

void VehicleStateController::UpdateState(STATE state) {
    // Callers may report the same state again and again; without this check the start smoke would
    // be played anew for each report.
    if (state == state_) return;
    OnUpdateState(state_, state);
    state_ = state;
}

void VehicleStateController::UpdateBlend(float blend) {
    if (animator) animator->SetNumber("Blend", blend);
}
void VehicleStateController::UpdateSpeed(float speed) {
    if (animator) animator->speed = speed;
}

// With two passenger areas, seats 1 and 2 give indexes 0 and 1, while 0, 3 and negative numbers
// give null.
WorldVehicleGetOnObjectArea* VehicleStateController::GetArea(int seat) const {
    return seat > 0 && size_t(seat) <= passenger.size() ? passenger[size_t(seat) - 1].Get()
                                                        : nullptr;
}

SceneObject& VehicleStateController::Seat() const {
    return driver ? *driver : body ? *body : Object();
}

// --- What is seen ----------------------------------------------------------------------------------

VehicleStateController::Effects CarStateController::Keys() const {
    return {"FX_VE_Car_HeadLight", "FX_VE_Car_BackLight", "FX_VE_Car_Smoke", "FX_VE_Car_StartSmoke",
            "FX_VE_Car_BoostSmoke"};
}

void VehicleStateController::OnUpdateState(STATE previous, STATE next) {
    const Effects keys = Keys();
    // What belongs to the old state goes first, then the new one adds its own. From Move to Back
    // the smoke stays on and the backlight joins it; from Back to Idle both go out.
    switch (previous) {
        case STATE::Boost: TurnOffFx(keys.boostSmoke); break;
        case STATE::Back: TurnOffFx(keys.backlight); break;
        case STATE::Idle:
            if (!keys.startSmoke.empty()) Start(PlayEffect(keys.startSmoke));
            TurnOnFx(keys.smoke);
            break;
        default: break;
    }
    switch (next) {
        case STATE::Idle: return TurnOffFx(keys.smoke);
        case STATE::Back: return TurnOnFx(keys.backlight);
        case STATE::Boost: return TurnOnFx(keys.boostSmoke);
        default: return;
    }
}

void VehicleStateController::SetHeadLight(bool isOn) {
    isOn ? TurnOnFx(Keys().headlight) : TurnOffFx(Keys().headlight);
}

VehicleStateController::Effect* VehicleStateController::Find(const std::string& key, bool isOn) {
    // The wish is stored before the model is asked for, so the callback finds it however soon it
    // runs. A later call only changes the wish and doesn't load again.
    auto [found, isNew] = effects_.try_emplace(key);
    Effect& effect = found->second;
    effect.isOn = isOn;
    if (!isNew) return &effect;
    effect.model.Show("Vehicle/" + key, Object(), [this, key](SceneObject& model) {
        model.SetLocalPosition({});
        model.SetLocalRotation({});
        // Looked up by key, since the wish may have changed while the model was loading.
        model.SetActive(effects_[key].isOn);
    });
    return &effect;
}

void VehicleStateController::TurnOnFx(const std::string& key) {
    // Kinds without an effect give "", which must not get an entry in the map.
    if (key.empty()) return;
    Effect* effect = Find(key, true);
    if (auto* model = effect->model.Get()) model->SetActive(true);
}

void VehicleStateController::TurnOffFx(const std::string& key) {
    auto found = effects_.find(key);
    // Turning off what was never on loads nothing.
    if (found == effects_.end()) return;
    found->second.isOn = false;
    if (auto* model = found->second.model.Get()) model->SetActive(false);
}

// The key is taken by value, as the caller's set of keys is gone by the time the routine goes on.
engine::Routine VehicleStateController::PlayEffect(std::string key) {
    // Loaded switched off, so that the effect starts only when its length can be measured.
    Find(key, false);
    // Searched anew each time, as Dispose may have emptied the map during a wait.
    auto model = [this, key] {
        auto found = effects_.find(key);
        return found == effects_.end() ? nullptr : found->second.model.Get();
    };
    co_await engine::Until([model] { return model() != nullptr; });
    TurnOnFx(key);
    co_await engine::Seconds(VezeZurozu::Net::Misc::GetParticleDuration(model()));
    TurnOffFx(key);
}

}  // namespace QuveloWorld
