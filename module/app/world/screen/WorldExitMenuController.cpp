#include "module/app/world/screen/WorldExitMenuController.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

ENGINE_COMPONENT(QuveloWorld::WorldExitMenuController, "QuveloWorld.WorldExitMenuController",
                 globalMove)
ENGINE_CALLS(QuveloWorld::WorldExitMenuController, GoToAnotherRoom, GoHome)

namespace QuveloWorld {

void WorldExitMenuController::OnCreate() {
    if (globalMove) globalMove->SetActive(!QuveloRuntimeSettings::Active().IsChina());
}

}  // namespace QuveloWorld
