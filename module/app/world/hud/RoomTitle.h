#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Label.h"

namespace QuveloWorld {

/// What the room is called, once it has told.
class RoomTitle : public engine::Component {
public:
    engine::Ref<engine::SceneObject> panel;
    engine::Ref<engine::Label> label;
    /// Of a room that not everybody can come into.
    engine::Ref<engine::SceneObject> lock;
    /// Longer titles are cut.
    float widest = 320;

    void OnCreate() override;
};

}  // namespace QuveloWorld
