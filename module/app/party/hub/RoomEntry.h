#pragma once

#include <string>

#include "module/app/party/hub/PartyFeature.h"
#include "module/app/party/hub/PartyInterfaces.h"
#include "module/app/room-common/RoomLeaving.h"
#include "module/app/world-network/errors/PartyNetworkErrors.h"

namespace QuveloParty {

/// Chooses a room, enters it, and leaves it once, whoever asked.
class RoomEntry : public RoomLeaving<PartyFeature, IPartyRoom> {
public:
    const qwcommonpb::RoomInfo* roomInfo() const override;
    void Restart() override;
    void AskToLeave() override;

    /// The game, then the players; the connection ends with the scene.
    void EndRoom() override;
    /// Also of a room that has ended.
    bool HasCompany() const;

    void Init() override;
    void Begin() override { EnterRoom(); }
    void OnQuit() override;

private:
    void EnterRoom();
    void EnterExistRoom(const std::string& address, const std::string& division);
    void QuickEnterRoom();
    void GoBack();
    void OnRoomConnected(const engine::RpcStatus& status);
    bool IsIn() const override { return PartyGamePlayerRegistry::Local() != nullptr; }
    engine::RoutineOf<bool> AskAgain(engine::RpcStatus status) override;
    engine::Routine LoadBlockUserList();

    engine::Routine HandleExitReason(int reason) override;
    void OnBackKeyDown();
    engine::Routine Ask();

    bool isAsking_ = false;
    bool hadCompany_ = false;
    /// The party that the user was in, until it lets them in again.
    std::optional<Party::NetworkErrors::CachedRoom> former_;
};

}  // namespace QuveloParty
