/*
 * Makes an object ignore touches for 0.35 seconds through its fade, which ends up interactable
 * whatever it was before.
 */
#include "module/QUVELO.GUI/screen/SecondTap.h"

#include "engine/scene/Waits.h"
#include "engine/ui/Mask.h"

void IgnoreSecondTap(engine::SceneObject& object) {
    constexpr double seconds = 0.35;
    auto& fade = object.GetOrAdd<engine::Fade>();
    fade.interactable = false;
    engine::After(fade, seconds, [&fade] { fade.interactable = true; });
}
