#pragma once

#include <optional>

#include "engine/device/Screen.h"
#include "engine/graphics/Drawable.h"
#include "engine/ui/UiRect.h"

namespace engine {

/// In design units of a canvas, from its bottom left.
struct CanvasPoint {
    Vector2 at;
};

/// What interface objects stand on. A canvas inside of another is a part of that one.
class Canvas final : public Component, public Drawable {
public:
    enum class Mode : uint8_t {
        /// Over all cameras' pictures; a world position is a pixel.
        Screen,
        /// An object among others, with its own size; a unit is a metre times its scale.
        World,
        /// Fills the view of `camera`, so far before it; without one it lies over the screen.
        Camera,
    };
    Mode mode = Mode::Screen;
    /// In the world, the one that it is touched through; the main one if none is set.
    Ref<engine::Camera> camera;
    /// Metres.
    float distance = 10;
    /// The highest lies on top, of those on the same layer.
    int order = 0;
    /// What lies over the screen, from below. Code sets it and no file can: whatever order content gives to its
    /// canvases, a room's own screen lies above them, and the application's popups above all.
    enum class Layer : uint8_t { Content, Room, Application };
    Layer layer = Layer::Content;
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
    /// In design units of the canvas that an object stands on.
    static Vector2 Units(const SceneObject& object, ScreenWay way);
    /// Where a point of the screen lies in an object's own space, on whatever canvas it stands; none if the
    /// object can't be seen there.
    static std::optional<Vector2> PointOn(const SceneObject& object, ScreenPoint point);

    /// The one that an object stands on, or null.
    static Canvas* Above(const SceneObject& object);

    bool IsInside() const { return Object().Parent() && Above(*Object().Parent()); }
    /// Whose picture it is touched in; null over the screen.
    engine::Camera* Eye() const;
    bool IsOverScreen() const { return mode == Mode::Screen || (mode == Mode::Camera && !camera); }

    void OnCreate() override { Fit(); }
    void OnEnable() override;
    void OnDisable() override { Hide(); }
    /// Fits the canvas to the screen or to its camera; the frame loop does it once a frame.
    void Fit();

    void OnGather(const View& view, DrawList& list) override;
    void OnDraw(uint32_t item) override;

protected:
    void OnAttach() override;

private:
    /// Of what it fills, in pixels.
    Vector2 Pixels() const;
};

namespace detail {
/// The World's steps: layout, then the meshes of what changed.
void FitCanvases();
void DrawCanvases();
}  // namespace detail

}  // namespace engine
