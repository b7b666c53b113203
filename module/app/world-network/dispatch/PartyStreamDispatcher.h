#pragma once

#include "module/app/world-network/dispatch/StreamDispatcherOf.h"
#include "module/app/world-network/rpc/PartyRpcManager.h"
#include "module/app/world-protocol/Requests.h"

namespace VezeZurozu::Net::Party {

/// Connects to the rooms of the party game. Its calls are made on `rpcManager()`.
class StreamDispatcher : public StreamDispatcherOf<RpcManager> {
public:
    StreamDispatcher();
    void OnEnable() override;

    /// Finds a room and points to its server. Its id, or an error with a status's code and detail.
    engine::Answer<std::string> MatchGame();
    /// Like an entry into a world's room; an empty address means the present server.
    void EnterRoom(const std::string& address, const std::string& division,
                   const RoomVisitor& visitor, OnStatus onStatus);

private:
    engine::RoutineOf<engine::Result<std::string>> Match();
    engine::Routine Room(std::string address, qwpb::ReqEnter request);
};

}  // namespace VezeZurozu::Net::Party
