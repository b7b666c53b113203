/*
 * Lets map scripts move the user, either to a place or save point or back to a start. The actions
 * only choose and log; TakeUserTo, RespawnUser and the room's save points do the moving. A
 * teleport without a destination and a respawn without a controller end in a warning.
 */
#include "module/app/world/area/travel/TravelActions.h"

#include "engine/base/Record.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/area/travel/ISavePoints.h"
#include "module/app/world/area/travel/TravelAreas.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/script/ActionParameter.h"

ENGINE_COMPONENT(QuveloWorld::ActionTeleport, "QuveloWorld.ActionTeleport", UseSavePoint, effectOut,
                 effectIn)
ENGINE_COMPONENT(QuveloWorld::ActionRespawn, "QuveloWorld.ActionRespawn")

namespace QuveloWorld {

void ActionTeleport::Do(const ActionRun& run) {
    if (UseSavePoint) {
        auto* saved = VezeZurozu::Net::RoomController::Find<ISavePoints>();
        if (saved) saved->TeleportToSavePoint(effectOut.Get(), effectIn.Get());
    } else {
        auto* parameter = run.parameter ? run.parameter->Get<TeleportParameter>() : nullptr;
        // Destinations are listed under the name of this action; the parameter's children serve
        // only when there are none.
        Places places = parameter ? parameter->Find(name).destinations : Places();
        if (places.empty() && run.parameter) places = run.parameter->Children();
        // Null also when places are listed but their objects are gone.
        engine::SceneObject* place = AnyOf(places);
        if (!place) {
            return ActionSystemCommon::LogWarning("Teleport({0}): no teleport destinations.", name);
        }
        TakeUserTo(place, effectOut.Get(), effectIn.Get());
    }
    ActionSystemCommon::Log("Teleport({0}): OK (UseSavePoint:{1}, {2}, {3})", name, UseSavePoint,
                            effectOut.Get(), effectIn.Get());
}

void ActionRespawn::Do(const ActionRun& /*run*/) {
    // RespawnUser would quietly do nothing without the controller, so this leaves a trace in the
    // log.
    if (!WorldPlayerRegistry::Local<CharacterMovementController>()) {
        return ActionSystemCommon::LogWarning("Respawn({0}): characterMovementController is NULL!",
                                              name);
    }
    RespawnUser();
    ActionSystemCommon::Log("Respawn({0}): OK", name);
}

}  // namespace QuveloWorld
