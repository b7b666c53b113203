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
    /// In the world; nothing is seen outside of it.
    std::optional<Rect> clip;
};

/// Visits the visible graphics of a canvas in the order of drawing.
void WalkGraphics(SceneObject& object, const Shown& above,
                  const std::function<void(Graphic& graphic, const Shown& shown)>& visit);
/// Active canvases over the screen, the lowest first.
std::vector<Canvas*> ScreenCanvases();
/// The upright box of the rectangle in the world.
Rect WorldBox(const UiRect& rect);
bool IsOutside(const Rect& box, const Rect& clip);

}  // namespace engine::detail
