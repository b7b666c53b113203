/*
 * Hides the ways out that don't fit the user's situation as the menu is created, while its
 * handlers pass the chosen WayOut to Choose.
 */
#include "module/app/world/screen/WorldExitMenuController.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/app/world/state/WorldFlags.h"

ENGINE_COMPONENT(QuveloWorld::WorldExitMenuController, "QuveloWorld.WorldExitMenuController",
                 globalMove, findRoom, newRoom)
ENGINE_CALLS(QuveloWorld::WorldExitMenuController, FindRoom, MakeRoom, GoToAnotherRoom, GoHome)

namespace QuveloWorld {

void WorldExitMenuController::OnCreate() {
    // Read once: a later change of the flag doesn't alter this menu.
    bool isAlone = WorldFlags::Is(isSingleMode);
    globalMove->SetActive(!isAlone && !QuveloRuntimeSettings::Active().IsChina());
    findRoom->SetActive(!isAlone);
    newRoom->SetActive(!isAlone);
}

}  // namespace QuveloWorld
