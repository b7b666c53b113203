#pragma once

#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// The ways out of a room, beside the button that opens it.
enum class WayOut : uint8_t { FindRoom, NewRoom, AnotherRoom, Home };

class WorldExitMenuController : public WorldPopupOf<WayOut> {
public:
    /// Not in China, whose rooms are few.
    engine::Ref<engine::SceneObject> globalMove;
    /// Not for who is alone on a map.
    engine::Ref<engine::SceneObject> findRoom;
    engine::Ref<engine::SceneObject> newRoom;

    void FindRoom() { Choose(WayOut::FindRoom); }
    void MakeRoom() { Choose(WayOut::NewRoom); }
    void GoToAnotherRoom() { Choose(WayOut::AnotherRoom); }
    void GoHome() { Choose(WayOut::Home); }
    void OnCreate() override;
};

}  // namespace QuveloWorld
