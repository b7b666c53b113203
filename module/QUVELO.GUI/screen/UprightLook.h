#pragma once

#include <optional>

#include "engine/ui/UiRect.h"

/// What differs while the screen is higher than wide. Templates write it beside "rect" and after it: "upright" with
/// the keys that differ, or false to hide the object then; "wide": false hides it otherwise. It follows its canvas,
/// and switches its object on and off: code that does so too needs a parent around it.
class UprightLook : public engine::Component {
public:
    /// In place of the object's own.
    std::optional<engine::RectForm> place;
    bool isSeenUpright = true;
    bool isSeenWide = true;

    /// Whether the canvas that the object stands on is higher than wide.
    static bool IsUpright(const engine::SceneObject& object);

    void OnCreate() override;

private:
    void Turn(bool isUpright);
    void Place(const engine::RectForm& wanted);

    engine::RectForm wide_;
};
