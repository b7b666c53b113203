#pragma once

#include "engine/scene/Routine.h"
#include "module/app/world-network/connection/StreamDispatcherBase.h"
#include "module/app/world-network/rpc/PartyRpcManager.h"
#include "module/app/world-protocol/Requests.h"

namespace VezeZurozu::Net::Party {

/// Connects to the rooms of the party game. Its calls are made on `rpcManager()`.
class StreamDispatcher : public StreamDispatcherBase {
public:
    StreamDispatcher();

    /// Finds a room and points to its server. Its id, or an error with a status's code and detail.
    engine::Answer<std::string> MatchGame();
    /// Like an entry into a world's room; an empty address means the present server.
    void EnterRoom(const std::string& address, const std::string& division,
                   const RoomVisitor& visitor, OnStatus onStatus);
    void Dispose() override;

    /// The connection in use, made when there is none.
    RpcManager& rpcManager() const;

protected:
    engine::Channel& RoomChannel() override { return rpcManager().channel(); }
    void SendLog(const std::string& id, int value) override;

private:
    engine::Routine Match(engine::Promise<std::string> found);
    engine::Routine Room(std::string address, qwpb::ReqEnter request);

    engine::Scope search_;
};

}  // namespace VezeZurozu::Net::Party
