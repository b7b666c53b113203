/*
 * Copies facts of the room into shared variables that maps can read. Init subscribes to room infos
 * and changes of owner and watches the user counts; OnMapLoaded adds the level and raises the
 * event. Whether the link may be shared hangs on both the room's type and its owner, so isSecret_
 * is kept between the two events.
 */
#include "module/app/world/hub/RoomVariables.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world/room/IMapLoader.h"

ENGINE_COMPONENT(QuveloWorld::RoomVariables, "QuveloWorld.RoomVariables", currentMapCode,
                 currentRoomType, currentServerRegion, currentRoomLevel, roomUserCountString,
                 roomObserverCountString, isRoomLinkAvailable, isObserverEnabledRoom,
                 mapLoadedEvent)

namespace QuveloWorld {

namespace {

/// How many are here, and how many may be.
std::pair<int, int> CountOf(PlayerInfo::PlayType type) {
    auto* users = VezeZurozu::Net::RoomController::Find<IRoomUsers>();
    return users ? std::pair(users->Count(type), users->Most(type)) : std::pair(0, 0);
}

}  // namespace

void RoomVariables::Init() {
    if (!Dispatcher()) return;
    // Before the map is loaded: its scripts begin with it.
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
        if (!room) return;
        currentMapCode->SetValue(room->mapcode());
        currentRoomType->SetValue(AccessName(*room));
        currentServerRegion->SetValue(Dispatcher()->serverSetting->Region());
        isObserverEnabledRoom->SetValue(IsEnableObservation(*room));
        // Must be set before OnOwner, which reads it.
        isSecret_ = room->type() == qwcommonpb::Secret;
        OnOwner(room->owner());
    });
    Channel<World::ChangeOwnerEvent>()->handler.Add(
        *this, [this](const std::string& owner) { OnOwner(owner); });
    // The second lambda holds its own copy of the variable, since it is called long after this
    // reference has ended.
    auto tell = [this](PlayerInfo::PlayType type, const Variable& variable) {
        engine::Watch(
            *this, [type] { return CountOf(type); },
            [variable](const std::pair<int, int>& count) {
                auto [here, most] = count;
                // 2 of 4 gives "2/4"; with a limit of 0 it is "2".
                variable->SetValue(std::to_string(here) +
                                   (most > 0 ? "/" + std::to_string(most) : ""));
            });
    };
    tell(qwcommonpb::RoomPlayType_Enum_Player, roomUserCountString);
    tell(qwcommonpb::RoomPlayType_Enum_Spectator, roomObserverCountString);
}

// In a secret room only the owner may share the way; elsewhere everybody may.
void RoomVariables::OnOwner(const std::string& owner) const {
    isRoomLinkAvailable->SetValue(!isSecret_ || Account::IsMe(owner));
}

void RoomVariables::OnMapLoaded() {
    auto* map = Find<IWorldMap>();
    // Set before the event is raised, so that whoever hears it can read the level. Without a map
    // feature the variable stays as it was, but the event still comes.
    if (map) currentRoomLevel->SetValue(std::to_string(map->GetSelectedLevel()));
    mapLoadedEvent->Raise("true");
}

}  // namespace QuveloWorld
