#include "module/app/master-data/Install.h"

#include "module/app/master-data/WorldContents.h"
#include "module/app/world-network/lobby/LobbyFeatures.h"

namespace MasterData {

void Install() {
    using VezeZurozu::Net::WorldContents;
    auto& lobby = VezeZurozu::Net::World::LobbyFeatures::Now();
    lobby.loadWorldContents = WorldContents::Load;
    lobby.roomCapacity = WorldContents::GetWarningRoomCapacity;
}

}  // namespace MasterData
