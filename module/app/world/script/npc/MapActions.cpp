/*
 * Carries out four actions of a map's scripts: shaking the camera, holding it, switching the
 * default light and reporting an event. A Do that doesn't find its target or lacks a needed field
 * only warns and changes nothing more; otherwise it applies its fields and logs OK. Camera and
 * light are shared by all scripts, so a later action replaces or undoes what an earlier one did.
 * Only ActionAnalytics keeps something from one run to the next: whether its event was sent.
 */
#include "module/app/world/script/npc/MapActions.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/world/camera/ThirdPersonCamera.h"

using namespace QuveloWorld;

// The listed names are the keys by which map data fills the fields. A new field needs its place
// here too; wasSent_ has none because it is state of the run, not data.
ENGINE_COMPONENT(ActionShakeCamera, "QuveloWorld.ActionShakeCamera", shake, powerX, powerY,
                 interval)
ENGINE_COMPONENT(ActionFixCamera, "QuveloWorld.ActionFixCamera", fixZoom, fixZoomValue, fixRotation,
                 xAngle, xAngleValue, applyDeltaTimeX, yAngle, yAngleValue, applyDeltaTimeY,
                 smoothValue)
ENGINE_COMPONENT(ActionDefaultLight, "QuveloWorld.ActionDefaultLight", active)
ENGINE_RECORD(ActionAnalytics::GdidField, key, stringValue, numberValue)
ENGINE_COMPONENT(ActionAnalytics, "QuveloWorld.ActionAnalytics", services, area, gdid,
                 sendOncePerRoom)

namespace QuveloWorld {

using Common = ActionSystemCommon;

// --- The view --------------------------------------------------------------------------------------

void ActionShakeCamera::Do(const ActionRun& /*run*/) {
    auto* camera = ThirdPersonCamera::instance();
    if (!camera) return Common::LogWarning("ShakeCamera({0}): no camera controller", name);
    // One for all scripts, since any of them may end it.
    if (auto* former = camera->Object().Get<CameraShake>()) DestroyNow(*former);
    // With shake false nothing new is added, so removing the former one above is what ends the
    // shaking.
    if (shake.Get()) {
        camera->Object().Add<CameraShake>([this](CameraShake& added) {
            added.powerX = powerX.Get();
            added.powerY = powerY.Get();
            added.interval = interval.Get();
        });
    }
    Common::Log("ShakeCamera({0}): OK ({1}, {2}, {3}, {4})", name, shake.Get(), powerX.Get(),
                powerY.Get(), interval.Get());
}

void ActionFixCamera::Do(const ActionRun& /*run*/) {
    auto* camera = FixedCameraController::instance();
    if (!camera) {
        return Common::LogWarning("FixCamera({0}): FixedCameraController is NULL!!", name);
    }
    // What isn't fixed keeps the controller's former values. Enable follows once the values are in
    // place, and is called with both flags false as well, which is how a script lets go of the
    // camera.
    if (fixZoom) camera->fixZoomValue = fixZoomValue;
    if (fixRotation) {
        camera->xAngle = xAngle;
        camera->xAngleValue = xAngleValue;
        camera->xAngleValueApplyDeltaTime = applyDeltaTimeX;
        camera->yAngle = yAngle;
        camera->yAngleValue = yAngleValue;
        camera->yAngleValueApplyDeltaTime = applyDeltaTimeY;
        camera->smoothValue = smoothValue;
    }
    camera->Enable(fixZoom, fixRotation);
    Common::Log(
        "FixCamera({0}): OK (FixZoom: {1}, ZoomValue: {2}, FixRot: {3}, X: ({4}, {5}), Y: ({6}, "
        "{7}), Smooth: {8}",
        name, fixZoom, fixZoomValue, fixRotation, int(xAngle), xAngleValue, int(yAngle),
        yAngleValue, smoothValue);
}

void ActionDefaultLight::Do(const ActionRun& /*run*/) {
    // Also a hidden one: it was switched off before.
    engine::Ref<engine::SceneObject> light;
    for (engine::Scene scene : engine::Scenes::Loaded()) {
        for (const auto& root : scene.Roots()) {
            root->Walk([&light](engine::SceneObject& object) {
                // The first match wins: once light is set, the walk goes on without changing it.
                if (!light && object.name == "QuveloDefaultLight") light = object;
            });
        }
    }
    if (!light) {
        return Common::LogWarning("DefaultLight({0}): QuveloDefaultLight is not found.", name);
    }
    light->SetActive(active.Get());
    Common::Log("DefaultLight({0}): OK ({1})", name, active.Get());
}

// --- What the services hear ------------------------------------------------------------------------

void ActionAnalytics::Do(const ActionRun& /*run*/) {
    if (sendOncePerRoom && wasSent_) {
        return Common::Log("Analytics({0}): ALREADY SENT (ONCE) ({1}, {2})", name, area, services);
    }
    if (area.empty()) return Common::LogWarning("Analytics({0}): AREA is empty!", name);
    engine::Json data = engine::Json::Object();
    for (const GdidField& field : gdid) {
        // The first field of a key counts. From who = "ann" or 3, who = 4, an empty key = 4 and
        // count = 2 comes {"who":"ann","count":2}: a text goes before its number, and the repeated
        // and the empty key are skipped.
        if (field.key.empty() || data.Has(field.key)) continue;
        std::string text = field.stringValue.Get();
        if (text.empty()) {
            data.Set(field.key, field.numberValue.Get());
        } else {
            data.Set(field.key, text);
        }
    }
    if (data.Size() == 0) return Common::LogWarning("Analytics({0}): GDID is empty!", name);
    // Set after the checks, so a run without area or data doesn't use up the one sending.
    wasSent_ = true;
    QuveloAnalytics::CustomEvent(area, data, AnalyticsType(services));
    Common::Log("Analytics({0}): OK ({1}, {2}, gdid: {3})", name, area, services, data.Size());
}

}  // namespace QuveloWorld
