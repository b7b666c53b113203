#pragma once

#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// The ways out of a room, beside the button that opens it.
enum class WayOut : uint8_t { AnotherRoom, Home };

class WorldExitMenuController : public WorldPopupOf<WayOut> {
public:
    /// Not in China, whose rooms are few.
    engine::Ref<engine::SceneObject> globalMove;

    void GoToAnotherRoom() { Choose(WayOut::AnotherRoom); }
    void GoHome() { Choose(WayOut::Home); }
    void OnCreate() override;
};

}  // namespace QuveloWorld
