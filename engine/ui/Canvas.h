#pragma once

#include "engine/ui/UiRect.h"

namespace engine {

class Camera;

/// In pixels of the screen, from the bottom left.
struct ScreenPoint {
    Vector2 at;
};
/// In design units of a canvas, from its bottom left.
struct CanvasPoint {
    Vector2 at;
};

/// What interface objects stand on. Over the screen, where a world position is a pixel, or in the world.
class Canvas final : public Component {
public:
    enum class Mode : uint8_t { Screen, World };
    Mode mode = Mode::Screen;
    /// The highest lies on top.
    int order = 0;
    /// The size that screens are designed for; zero keeps pixels. On another screen it is scaled by the
    /// width (match 0), the height (1) or between.
    Vector2 design{750, 1624};
    float match = 0;

    /// Pixels for a design unit.
    float Scale() const;
    /// In design units.
    Vector2 Size() const { return UiRect::Find(Object())->Size(); }
    CanvasPoint FromScreen(ScreenPoint point) const;
    ScreenPoint ToScreen(CanvasPoint point) const;

    /// The one that an object stands on, or null.
    static Canvas* Above(const SceneObject& object);

    void OnCreate() override { Fit(); }
    void OnEnable() override;
    /// Fits the canvas to the screen; the frame loop does it when the screen has changed.
    void Fit();

protected:
    void OnAttach() override;
};

namespace detail {
/// The World's steps: layout, then the meshes of what changed.
void FitCanvases();
void DrawCanvases();
}  // namespace detail

}  // namespace engine
