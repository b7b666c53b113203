#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/graphics/Drawable.h"
#include "engine/scene/Component.h"

namespace engine {

/// What a camera empties before its picture: colour and depth, depth, or nothing.
enum class Clearing : uint8_t { Color, Depth, Nothing };

/// Drawing steps under a name. They run inside a camera's picture, with its target and view.
struct CommandList {
    std::string name;
    std::vector<std::function<void()>> commands;
};
enum class CommandMoment : uint8_t { BeforeOpaque, AfterOpaque, AfterAll };

/// A component beside a camera that takes part in its pictures.
class CameraListener {
public:
    virtual ~CameraListener() = default;
    /// May switch models and the projection for this very picture.
    virtual void OnBeforeDraw(Camera& /*camera*/) {}
    virtual void OnAfterDraw(Camera& /*camera*/) {}
    /// Whether `OnImage` is wanted; the picture then takes a detour.
    virtual bool WantsImage() const { return false; }
    /// Must pass the picture on, changed or not.
    virtual void OnImage(RenderTarget& source, RenderTarget& destination);
};

/// Looks along its object's forward axis. Cameras on one target draw onto the same picture, by order.
class Camera : public Component {
public:
    int order = 0;
    /// A bit for each layer that it sees.
    int layers = -1;
    Clearing clearing = Clearing::Color;
    Color background{0, 0, 0, 1};
    /// The screen when there is none.
    Shared<RenderTarget> target;
    /// The part of the target that it fills, 0 to 1.
    Rect viewport{0, 0, 1, 1};

    /// Degrees from the bottom to the top of the view.
    float angle = 60;
    float near = 0.3F;
    float far = 1000;
    /// Parallel, in place of an angle; the size is half the height of the view in metres.
    bool orthographic = false;
    float orthographicSize = 5;
    /// Moves the picture by that share of the frame, as a lens does: to the left, and down.
    Vector2 shift;
    /// Width through height; that of the viewport unless set.
    std::optional<float> forcedAspect;
    /// In place of what the fields above give.
    std::optional<Matrix4> forcedProjection;

    /// The active one tagged "MainCamera", or null; of several the one that draws the screen.
    static Camera* Main();

    float Aspect() const;
    Matrix4 Projection() const;
    /// From the world to what lies before the camera: +Z is forward there too.
    Matrix4 ToView() const;
    /// Left, right, bottom, top, near, far; facing inward.
    std::array<Plane, 6> Planes() const;

    /// The viewport in pixels of its target.
    Rect Pixels() const;

    /// Draws now, with everything as it is at this moment; also while its object is hidden. No hooks run but
    /// those of its own listeners.
    void DrawNow();

    /// x and y in pixels of the target from the bottom left, z in metres along the camera's axis.
    Vector3 ToScreen(Vector3 world) const;
    Vector3 FromScreen(Vector3 screen) const;
    Ray ScreenRay(Vector2 screen) const;
    /// The same with 0 to 1 over the viewport.
    Vector3 ToViewport(Vector3 world) const;
    Vector3 FromViewport(Vector3 point) const;
    /// Begins on the near plane.
    Ray ViewportRay(Vector2 point) const;

    void Add(CommandMoment moment, std::shared_ptr<const CommandList> commands);
    void Remove(const std::shared_ptr<const CommandList>& commands);

    void OnEnable() override;
    void OnDisable() override;

private:
    struct Commands {
        CommandMoment moment;
        std::shared_ptr<const CommandList> list;
    };
    RenderTarget& Target() const;
    View MakeView() const;
    void DrawInto(RenderTarget& into);
    void Run(CommandMoment moment);
    void PassOn(std::vector<CameraListener*>& listeners, Shared<RenderTarget> picture);
    std::vector<Commands> commands_;
    DrawList list_;
};

}  // namespace engine
