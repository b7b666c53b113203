/*
 * Shows marks on buttons until they are followed, with the shown ones held in a map and the
 * followed ones stored on the device.
 */
#include "module/app/world/activity/rescue/RescueGuides.h"

#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"

namespace QuveloWorld {

void RescueGuides::CreateGuide(std::string_view button, const engine::Key& key) {
    engine::SceneObject* target = JumpGame::Button(button);
    if (!target || IsCompletedGuide(key)) return;
    shown_[key.Text()].Show("Jump/UIFX_Jump_Guide_small", *target);
}

bool RescueGuides::IsCompletedGuide(const engine::Key& key) {
    return NativePreference::GetInt(key) == 1;
}

void RescueGuides::Complete(const engine::Key& key) {
    auto shown = shown_.find(key.Text());
    // A guide that isn't on show can't be completed, so using its button early doesn't use it up.
    if (shown == shown_.end()) return;
    shown_.erase(shown);
    if (NativePreference::GetInt(key) == 0) NativePreference::SetInt(key, 1);
}

}  // namespace QuveloWorld
