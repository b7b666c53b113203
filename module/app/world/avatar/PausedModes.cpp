/*
 * Disables a user's enabled modes on creation and enables them again on destruction, playing the
 * animation state that each had. The user must be set before OnCreate runs, as the modes are
 * picked by it.
 */
#include "module/app/world/avatar/PausedModes.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/world/room/WorldPlayerRegistry.h"

ENGINE_COMPONENT(QuveloWorld::PausedModes, "QuveloWorld.PausedModes")

namespace QuveloWorld {

void PausedModes::OnCreate() {
    auto* avatar = WorldPlayerRegistry::Get<VezeZurozu::Net::AvatarContainer>(user);
    const engine::MotionPlayer* animator = avatar ? avatar->Animator() : nullptr;
    for (AvatarMode* mode : engine::Scenes::All<AvatarMode>()) {
        // Modes that are already off aren't noted, so OnDestroy doesn't switch them on.
        if (mode->user != user || !mode->Enabled()) continue;
        int layer = animator ? animator->LayerNumber(mode->mode.layer) : -1;
        // Without an animator or layer the state is "", and OnDestroy plays nothing for it.
        modes_.push_back({*mode, layer < 0 ? "" : animator->StateName(layer)});
        mode->SetEnabled(false);
    }
}

void PausedModes::OnDestroy() {
    auto* motions = WorldPlayerRegistry::Get<VezeZurozu::Net::AvatarMotions>(user);
    for (const auto& [mode, state] : modes_) {
        if (!mode) continue;
        mode->SetEnabled(true);
        // Whoever rides along doesn't hold the wheel of what he has tried on.
        if (motions && !state.empty()) motions->PlayAnimation(state);
    }
}

}  // namespace QuveloWorld
