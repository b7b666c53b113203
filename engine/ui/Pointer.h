#pragma once

#include <vector>

#include "engine/base/Event.h"
#include "engine/device/Screen.h"
#include "engine/ui/Graphic.h"

namespace engine {

/// What a finger does on the screen. `Canvas::PointOn` tells where that is on an object.
struct PointerEvent {
    int finger = 0;
    ScreenPoint position;
    /// Since the last frame.
    ScreenWay moved;
    ScreenPoint pressPosition;
    /// By `Time::Real()`.
    double pressTime = 0;
    /// What lies under the finger.
    Ref<Graphic> hit;
    bool dragging = false;
    /// Notches of the wheel, up and to the right positive.
    Vector2 turned;
};

/// A component that hears of touches on its object's graphics and on what is below them, unless something
/// nearer takes the same kind. Handlers may be called from code, so that nested views hand drags on.
class PointerListener {
public:
    enum Kinds : uint8_t { Presses = 1, Clicks = 2, Drags = 4, Wheels = 8 };

    virtual ~PointerListener() = default;
    /// The kinds that it takes.
    virtual int PointerKinds() const = 0;

    virtual void OnPress(const PointerEvent&) {}
    virtual void OnRelease(const PointerEvent&) {}
    /// After a release over the same listener, unless it became a drag.
    virtual void OnClick(const PointerEvent&) {}
    virtual void OnDragBegin(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent&) {}
    virtual void OnDragEnd(const PointerEvent&) {}
    virtual void OnWheel(const PointerEvent&) {}
};

class Pointer {
public:
    /// So many pixels make a drag.
    static constexpr float dragDistance = 10;

    /// The touchable graphics at a point of the screen, front to back.
    static std::vector<Graphic*> HitAll(ScreenPoint point);
    /// Every finger that goes down (true) and every one that leaves without having dragged, before listeners hear.
    static Event<const PointerEvent&, bool>& Touched();
    /// Whether no `Fade` above takes the object out of reach.
    static bool IsReachable(const SceneObject& object);
};

namespace detail {
/// The World's step: turns the frame's touches into events.
void RunPointers();
}  // namespace detail

}  // namespace engine
