#pragma once

#include <functional>
#include <string>

#include "module/app/party/hub/PartyFeature.h"
#include "module/app/party/hub/PartyInterfaces.h"

namespace QuveloParty {

/// Chooses a room, enters it, and leaves it once, whoever asked.
class RoomEntry : public PartyFeature, public IPartyRoom {
public:
    const qwcommonpb::RoomInfo* roomInfo() const override;
    void ExitRoom(std::function<void()> next = {}) override;
    void Restart() override { ExitRoom(ReloadScene); }
    void AskToLeave() override;

    /// At once, without the server.
    void Leave(std::function<void()> next = {});
    /// The game, then the players; the connection ends with the scene.
    void EndParty() const;
    static void ReloadScene();

    void Init() override;
    void Begin() override { EnterRoom(); }
    void OnQuit() override;

private:
    void EnterRoom();
    void EnterExistRoom(const std::string& address, const std::string& division);
    void QuickEnterRoom();
    void OnRoomConnected(const engine::RpcStatus& status);
    engine::Routine LoadBlockUserList();

    void OnExit(int reason);
    engine::Routine HandleExitReason(int reason);
    void OnBackKeyDown();
    engine::Routine Ask();

    /// What has been asked of the server, or of the user.
    bool isLeaving_ = false;
    bool hasLeft_ = false;
    bool isAsking_ = false;
    std::function<void()> next_;
};

}  // namespace QuveloParty
