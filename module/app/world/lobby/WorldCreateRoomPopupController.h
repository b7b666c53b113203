#pragma once

#include "engine/ui/Picture.h"
#include "module/app/master-data/RoomSetting.h"
#include "module/app/world-network/lobby/WorldEntry.h"
#include "module/app/world/lobby/RoomChoices.h"
#include "module/app/world/lobby/WorldSelectMapPopupController.h"

namespace QuveloWorld {

/// A room to be made.
struct NewRoom {
    WorldMapInfo room;
    /// How it was made, to be kept when it is.
    World::RoomCreateSetting setting;
    bool isRecently = false;
};

class WorldCreateRoomPopupController : public WorldPopupOf<NewRoom> {
public:
    engine::Ref<RoomChoices> choices;
    engine::Ref<engine::Label> mapText;

    /// As the last one was made. Without a map of that time it is the present room's.
    void Show(const std::string& presentMap);
    void PickMap() { Start(AskMap()); }
    void CreatePublicRoom() { Finish(WorldMapInfo::ENTER_ROOM_TYPE::CREATE_PUBLIC_ROOM); }
    void CreateSecretRoom() { Finish(WorldMapInfo::ENTER_ROOM_TYPE::CREATE_SECRET_ROOM); }

private:
    engine::Routine AskMap();
    void SetMap(const std::string& code);
    void Finish(WorldMapInfo::ENTER_ROOM_TYPE type);

    World::RoomCreateSetting setting_;
    MapSelectType mapSelectType_ = MapSelectType::Official;
};

}  // namespace QuveloWorld
