#pragma once

#include <string>

#include "module/app/party/hub/PartyFeature.h"
#include "module/app/party/hub/PartyInterfaces.h"
#include "module/app/room-common/RoomLeaving.h"

namespace QuveloParty {

/// Chooses a room, enters it, and leaves it once, whoever asked.
class RoomEntry : public RoomLeaving<PartyFeature, IPartyRoom> {
public:
    const qwcommonpb::RoomInfo* roomInfo() const override;
    void Restart() override;
    void AskToLeave() override;

    /// The game, then the players; the connection ends with the scene.
    void EndRoom() override;

    void Init() override;
    void Begin() override { EnterRoom(); }
    void OnQuit() override;

private:
    void EnterRoom();
    void EnterExistRoom(const std::string& address, const std::string& division);
    void QuickEnterRoom();
    void OnRoomConnected(const engine::RpcStatus& status);
    bool IsIn() const override { return PartyGamePlayerRegistry::Local() != nullptr; }
    engine::RoutineOf<bool> AskAgain(engine::RpcStatus status) override;
    engine::Routine LoadBlockUserList();

    engine::Routine HandleExitReason(int reason) override;
    void OnBackKeyDown();
    engine::Routine Ask();

    bool isAsking_ = false;
};

}  // namespace QuveloParty
