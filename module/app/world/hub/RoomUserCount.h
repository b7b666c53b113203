#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Label.h"

namespace QuveloWorld {

/// On the HUD: how many play in the room, and how many may.
class RoomUserCount : public engine::Component {
public:
    engine::Ref<engine::SceneObject> panel;
    engine::Ref<engine::Label> label;

    void OnCreate() override;
};

}  // namespace QuveloWorld
