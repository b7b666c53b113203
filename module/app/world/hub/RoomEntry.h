#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/room-common/RoomLeaving.h"
#include "module/app/state/ActionVariable.h"
#include "module/app/world-network/lobby/WorldEntry.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Enters the room when everybody listens, and leaves it. The last feature.
class RoomEntry : public RoomLeaving<WorldFeature, IWorldRoom> {
public:
    using PlayType = PlayerInfo::PlayType;

    /// Where a map that is played alone leads; home without one.
    engine::Shared<ActionVariable> singleModeExit;

    const qwcommonpb::RoomInfo* roomInfo() const override;
    void ExitRoom(std::function<void()> next = {}) override;

    void EnterExistRoom(const std::string& address, const std::string& division, PlayType playType);
    /// Goes to a public room of that map, "" for any; `createRoom` when there is none.
    void QuickEnterRoom(std::function<void()> createRoom, const std::string& mapCode);
    void OnClickRandomRoom();
    void ChangeRoom(const std::string& mapCode) override;
    void OnClickExitWorld();

    void Init() override;
    void Begin() override { EnterRoom(); }
    void OnPause(bool paused) override;
    void OnQuit() override;

private:
    void EnterRoom();
    void GoToRoom(const std::string& address, const std::string& division, PlayType playType);
    void CreateRoom(const VezeZurozu::Net::WorldMapInfo& chosen);
    engine::Routine RefuseEntry();
    void OnRoomConnected(const engine::RpcStatus& status);
    /// The room that the user was in doesn't take him back.
    engine::Routine EndWayBack(engine::RpcStatus status);
    bool IsIn() const override { return WorldPlayerRegistry::Local() != nullptr; }
    engine::RoutineOf<bool> AskAgain(engine::RpcStatus status) override;
    void OnBackKeyDown();
    engine::Routine AskToLeave();
    engine::Routine OpenMenu();
    engine::Routine HandleExitReason(int reason) override;
    engine::Routine CreateAnyRoom(std::string mapCode);
    void StayOn(const std::string& server) const;
    void OnChangeOwner(const std::string& owner) const;

    bool IsSearching() const { return search_ && search_->IsThere(); }

    /// Covers the screen while the user waits for another room.
    std::shared_ptr<Loading::LoadingScope> search_;
};

}  // namespace QuveloWorld
