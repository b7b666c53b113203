#pragma once

#include "engine/base/Ref.h"
#include "engine/scene/SceneObject.h"

/// The line above a phone's keyboard, in which users see what they write. Lies over the screen's lower edge.
class KeyboardLine {
public:
    /// Once a frame.
    void Update();

private:
    void TakeTouches() const;

    engine::Ref<engine::SceneObject> canvas_;
};
