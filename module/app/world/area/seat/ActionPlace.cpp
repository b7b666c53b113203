/*
 * Turns the settings of a place into the action an avatar does there and the seat that holds it.
 */
#include "module/app/world/area/seat/ActionPlace.h"

#include "engine/base/Record.h"
#include "module/app/world/movement/CharacterSeat.h"

ENGINE_COMPONENT(QuveloWorld::WorldActionObjectSetting, "QuveloWorld.WorldActionObjectSetting",
                 action)
ENGINE_COMPONENT(QuveloWorld::WorldActionPaidObjectSetting,
                 "QuveloWorld.WorldActionPaidObjectSetting")
ENGINE_RECORD(QuveloWorld::ActionPlace, actionObjectSetting, exitPoints, exitToGround,
              ignoreShoesHeight, ignoreQuveloScale, childCameraMode, useBoneTransform, container,
              offset, rotation)

namespace QuveloWorld {

// The same for every user here; overrides may tell them apart. Without a setting the answer is
// empty, and SitDown then leaves the avatar's state as it is.
std::string ActionPlace::GetActionState(const std::string& /*user*/) {
    return actionObjectSetting ? "ACTION:" + actionObjectSetting->action : "";
}

void ActionPlace::Furnish(CharacterSeat& seat) {
    seat.place = Place();
    seat.offset = offset;
    seat.rotation = rotation;
    seat.exits = exitPoints;
    seat.exitToGround = exitToGround;
    seat.ignoreShoesHeight = ignoreShoesHeight;
    seat.ignoreQuveloScale = ignoreQuveloScale;
    // Otherwise the seat's bone stays as it was, whatever `container` says.
    if (useBoneTransform) seat.bone = container;
}

}  // namespace QuveloWorld
