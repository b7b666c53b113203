#pragma once

#include "engine/ui/UiRect.h"

namespace engine {

/// Shows what is below its object only inside of its rectangle.
class Mask : public Component {
protected:
    void OnAttach() override { UiRect::Of(Object()); }
};

/// Fades everything on and below its object, and may take it out of reach.
class Fade : public Component {
public:
    float alpha = 1;
    /// Whether widgets below it react.
    bool interactable = true;
    /// Whether graphics below it stop touches.
    bool touchable = true;
};

}  // namespace engine
