/*
 * Settles on which server a new room is made, notes the chosen room in the static state of
 * `Connector`, and leaves the present room. The last step ends in a scene reload that is given no
 * room, so `ChooseRoom` has to run before `LeaveForNewRoom`.
 */
#include "module/app/world/lobby/NewRooms.h"

#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/room-common/RoomLeaving.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

using VezeZurozu::Net::ReferrerType;
using VezeZurozu::Net::WorldMapInfo;
using World::Connector;

engine::RoutineOf<engine::Result<std::string>> ServerOfNewRooms() {
    auto present = Connector::selectedMapInfo();
    auto referrer = Connector::referrerInfo();
    // Only an invitation into an existing room asks the service; if either piece is missing the
    // answer is "" at once, without a loading screen.
    bool isElsewhere = present &&
                       present->type == WorldMapInfo::ENTER_ROOM_TYPE::ENTER_EXIST_ROOM &&
                       referrer && referrer->type == ReferrerType::INVITE_SHARE;
    if (!isElsewhere) co_return std::string();
    auto loading = Loading::Create("ServerOfNewRooms");
    auto server = co_await VezeZurozu::Net::ServiceLayer::Now().getServer("", "ST_World");
    // The user has ended the wait.
    if (!loading.IsThere()) co_return engine::Error{"cancelled", engine::RpcStatus::Cancelled};
    // A failed answer teaches nothing and goes to the caller as it is.
    if (server) VezeZurozu::Net::KnownServers::Learn(*server);
    co_return server;
}

void ChooseRoom(const WorldMapInfo& room, ReferrerType type, bool isRecently) {
    // Who comes back after a lost line wants the kept one.
    Connector::SetSelectedMapInfo(room, type != ReferrerType::RECONNECT);
    Connector::SetSelectedMapKey(room.mapCode);
    Connector::SetInvites({});
    Connector::SetReferrerInfo({.region = WorldLobby::TheConnector().serverSetting->Region(),
                                .type = type,
                                .isPortrait = WorldFlags::Is(isPortraitMode),
                                .isRecently = isRecently});
}

void LeaveForNewRoom(IWorldRoom& present, const std::string& server) {
    auto* rpc = VezeZurozu::Net::Static<World::RpcManager>::Instance();
    // The two cases exclude each other: with "" the setting is saved before leaving, while a named
    // server is applied in the callback.
    if (rpc && server.empty()) rpc->SaveRoomServerSetting();
    // The callback holds its own copy of the string, as the caller's may be gone by then.
    present.ExitRoom([server] {
        auto* rpc = VezeZurozu::Net::Static<World::RpcManager>::Instance();
        if (rpc && !server.empty()) {
            auto isOther = rpc->ChangeAddress(server);
            // Shut down only if the change succeeded and the address differs; the scene reloads in
            // every case.
            if (isOther && *isOther) rpc->Shutdown();
        }
        ReloadScene();
    });
}

}  // namespace QuveloWorld
