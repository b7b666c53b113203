#pragma once

#include "module/app/world-network/dispatch/StreamDispatcherOf.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/Requests.h"

namespace VezeZurozu::Net::World {

/// Connects to the world's lobby and rooms. Whoever needs another call of the server makes it on
/// `rpcManager()`.
class StreamDispatcher : public StreamDispatcherOf<RpcManager> {
public:
    StreamDispatcher();
    void OnEnable() override;
    void Refuse(const qwpb::DivisionEvent& question) override;

    // Each entry returns at once and tells its callback "ok" when the server has been asked for the room, or
    // why it failed, and later what goes wrong with the stream. A newer one ends it.
    using PlayType = qwcommonpb::RoomPlayType_Enum;

    /// On the server that the service names.
    void EnterLobby(const RoomVisitor& visitor, qwcommonpb::RoomAccess access, OnStatus onStatus);
    /// On its server; an empty address means the present one.
    void EnterRoom(const std::string& address, const std::string& division, PlayType playType,
                   const RoomVisitor& visitor, OnStatus onStatus);
    void EnterInvitedRoom(const std::string& address, const std::string& division,
                          PlayType playType, const RoomVisitor& visitor, OnStatus onStatus);

    struct NewRoom {
        std::string title;
        /// With blanks or "#" between.
        std::string tags;
        qwcommonpb::MapType_Enum mapType{};
        std::string mapCode;
        /// Of a user-made map.
        std::string customMapId;
        int maxUserCount = 0;
        bool enableSpectator = false;
    };
    void CreatePublicRoom(const RoomVisitor& visitor, const NewRoom& room, OnStatus onStatus);
    void CreateSecretRoom(const RoomVisitor& visitor, const NewRoom& room, OnStatus onStatus);

    /// Finds a room that fits and points to its server, without entering it. The error has a status's code and
    /// detail.
    engine::Answer<qwpb::ResQuickEnterRoom> QuickEnterRoom(const qwcommonpb::RoomOption& option);

private:
    engine::Routine Lobby(qwpb::ReqEnter request);
    engine::Routine Room(std::string address, qwpb::ReqEnter request);
    engine::RoutineOf<engine::Result<qwpb::ResQuickEnterRoom>> FindRoom(
        qwcommonpb::RoomOption option);
    /// Token and block list: what every room needs.
    engine::RoutineOf<engine::Result<>> Prepare();
    void CreateRoom(const RoomVisitor& visitor, const NewRoom& room, qwcommonpb::RoomAccess access,
                    OnStatus onStatus);
};

}  // namespace VezeZurozu::Net::World
