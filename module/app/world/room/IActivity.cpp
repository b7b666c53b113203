/*
 * Goes through the activities of the present room and gives the first that has the user, or null.
 */
#include "module/app/world/room/IActivity.h"

#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

IActivity* IActivity::OfUser() {
    auto* room = RoomController::Present();
    if (!room) return nullptr;
    for (IActivity* each : room->All<IActivity>()) {
        if (each->HasUser()) return each;
    }
    return nullptr;
}

}  // namespace QuveloWorld
