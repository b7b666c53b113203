#pragma once

#include "module/app/world/lobby/ILobby.h"
#include "module/app/world/lobby/WorldCreateRoomPopupController.h"
#include "module/app/world/lobby/WorldJoinRoomPopup.h"
#include "module/app/world/lobby/WorldSearchRoomResultController.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Leads from this room into another one that the user finds or makes: what it shall be is written down, then the
/// world's scene begins anew and enters it.
class Lobby : public WorldFeature, public ILobby {
public:
    void FindRoom() override { Go(FindOne()); }
    void CreateRoom() override { Go(MakeOne()); }

    /// Where so many make phones slow.
    static engine::RoutineOf<bool> AskAboutCrowd(std::string mapCode, int32_t maxUserCount);
    /// Whether the map can be entered by this application, and the user minds no crowd.
    static engine::RoutineOf<bool> CanEnter(std::string mapCode, int32_t maxUserCount);

private:
    /// One way at a time.
    void Go(engine::Routine way);

    engine::Routine FindOne();
    engine::Routine MakeOne();
    engine::Routine Create(NewRoom wish);
    /// False: the user looks on in the list.
    engine::RoutineOf<bool> Join(TempDivisionInfo room);
    engine::RoutineOf<bool> Enter(TempDivisionInfo room, JoinWay way);
    void Leave(const WorldMapInfo& room, ReferrerType type, bool isRecently,
               std::string server = {});

    engine::RoutineHandle way_;
};

}  // namespace QuveloWorld
