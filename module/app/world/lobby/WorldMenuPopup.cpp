/*
 * Decides, as the room's menu is created, which entries it offers: those that need other people
 * vanish for who is alone.
 */
#include "module/app/world/lobby/WorldMenuPopup.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/app/state/WorldFlags.h"

ENGINE_COMPONENT(QuveloWorld::WorldMenuPopup, "QuveloWorld.WorldMenuPopup", globalMove, withOthers)
ENGINE_CALLS(QuveloWorld::WorldMenuPopup, ReadAboutMap, ShareRoom, FindRoom, MakeRoom,
             GoToAnotherRoom, GoHome)

namespace QuveloWorld {

void WorldMenuPopup::OnCreate() {
    bool isAlone = WorldFlags::Is(isSingleMode);
    for (const auto& entry : withOthers) entry->SetActive(!isAlone);
    // Needs both conditions itself, being set after the loop and apart from withOthers.
    globalMove->SetActive(!isAlone && !QuveloRuntimeSettings::Active().IsChina());
}

}  // namespace QuveloWorld
