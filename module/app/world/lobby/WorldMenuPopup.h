#pragma once

#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// What one can do with a room as a whole: read about its map, tell others of it, and leave it in several ways.
enum class RoomChoice : uint8_t { MapInfo, Share, FindRoom, NewRoom, AnotherRoom, Home };

/// The room's menu, beside the button that opens it.
class WorldMenuPopup : public WorldPopupOf<RoomChoice> {
public:
    /// Not in China, whose rooms are few.
    engine::Ref<engine::SceneObject> globalMove;
    /// Not for who is alone on a map.
    std::vector<engine::Ref<engine::SceneObject>> withOthers;

    void ReadAboutMap() { Choose(RoomChoice::MapInfo); }
    void ShareRoom() { Choose(RoomChoice::Share); }
    void FindRoom() { Choose(RoomChoice::FindRoom); }
    void MakeRoom() { Choose(RoomChoice::NewRoom); }
    void GoToAnotherRoom() { Choose(RoomChoice::AnotherRoom); }
    void GoHome() { Choose(RoomChoice::Home); }
    void OnCreate() override;
};

}  // namespace QuveloWorld
