#pragma once

#include <functional>
#include <optional>

#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

namespace engine::detail {

/// What graphics inherit from the objects above them.
struct Shown {
    float alpha = 1;
    bool interactable = true;
    bool touchable = true;
    /// From the world to the space of `clip`; null if that is the world.
    const Matrix4* toClip = nullptr;
    /// Nothing is seen outside of it.
    std::optional<Rect> clip;

    bool Hides(const UiRect& rect) const;
};

/// Visits the visible graphics of a canvas in the order of drawing.
void WalkGraphics(SceneObject& object, const Shown& above,
                  const std::function<void(Graphic& graphic, const Shown& shown)>& visit);
/// All active canvases, the lowest or farthest first.
std::vector<Canvas*> Canvases();

}  // namespace engine::detail
