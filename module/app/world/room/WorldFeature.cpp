/*
 * Gets the worlds' dispatcher by casting the room's own, so one of another type also gives null.
 */
#include "module/app/world/room/WorldFeature.h"

#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"

namespace QuveloWorld {

World::StreamDispatcher* WorldFeature::Dispatcher() const {
    return dynamic_cast<World::StreamDispatcher*>(Room().streamDispatcher.Get());
}

}  // namespace QuveloWorld
