/*
 * Fills the lobby's hooks with the functions for maps and room settings, so that the lobby can
 * call them without including this folder. Install() must run before the lobby uses those hooks.
 */
#include "module/app/master-data/Install.h"

#include "module/app/master-data/MapInfoRegistry.h"
#include "module/app/master-data/RoomSetting.h"
#include "module/app/world-network/connection/LobbyFeatures.h"

namespace MasterData {

void Install() {
    using VezeZurozu::Net::WorldContents;
    using VezeZurozu::Net::World::MapInfoRegistry;
    // The reference matters: with a copy, the hooks would be set on a temporary object.
    auto& lobby = VezeZurozu::Net::World::LobbyFeatures::Now();
    lobby.loadWorldContents = WorldContents::Load;
    lobby.roomCapacity = WorldContents::GetWarningRoomCapacity;
    lobby.forgetMapLists = [] {
        MapInfoRegistry::Instance().MakeDirty(MapInfoRegistry::DATA::VISITED);
        MapInfoRegistry::Instance().MakeDirty(MapInfoRegistry::DATA::FAVORITE);
    };
    // Goes further than forgetMapLists, which only marks two lists as dirty.
    lobby.forgetMapSearch = [] {
        VezeZurozu::Net::World::RoomSearchFilter::Clear();
        VezeZurozu::Net::World::RoomCreateSetting::Clear();
        MapInfoRegistry::Dispose();
    };
}

}  // namespace MasterData
