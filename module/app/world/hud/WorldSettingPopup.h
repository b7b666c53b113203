#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// What the user sets for all worlds, or parties; `Settings` makes it heard and seen.
class WorldSettingPopup : public WorldBasePopup {
public:
    engine::Ref<engine::Toggle> voiceToggle, bgmToggle, chatBubbleToggle, nameToggle;
    engine::Ref<engine::Label> inviteModeText, viewModeText;
    /// The row of the view; a drone has only one, and so have parties.
    engine::Ref<engine::SceneObject> viewMove;
    /// Whether it is seen; there while the user flies one.
    engine::Ref<engine::Toggle> droneToggle;

    /// Opens it, or closes the open one.
    static void Toggle();
    /// To the next choice.
    void ToggleInvite();
    void ToggleView();
    void OnCreate() override;

private:
    void Refresh();
};

}  // namespace QuveloWorld
