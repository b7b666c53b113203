/*
 * Moves a content rectangle within a window by drag, wheel and its own speed. Pointer handlers
 * pass each event to the private step of this view and of the linked ones. While a finger drags,
 * Follow places the content and OnLateFrame measures its speed; after that Glide uses up the speed
 * or springs back to the edge. Overshoot tells them how far a step would go too far. At the end of
 * a frame, bars and listeners hear of changes.
 */
#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/ui/Canvas.h"

ENGINE_ENUM(engine::ScrollView::Movement, Free, Elastic, Clamped)
ENGINE_COMPONENT(engine::ScrollView, "engine.ScrollView", content, horizontal, vertical, movement,
                 inertia, deceleration, horizontalBar, verticalBar, moved)

namespace engine {

namespace {

/// The farther it is pulled, the less it gives; never more than the window's length.
float RubberBand(float beyond, float length) {
    // With a window of 100, a pull of 100 beyond the edge gives about 35, and one of 1000 about
    // 85. A window without length would divide by 0.
    if (length <= 0) return 0;
    return (1 - 1 / (std::abs(beyond) * 0.55F / length + 1)) * length * (beyond < 0 ? -1.0F : 1.0F);
}

bool IsDown(int finger) {
    return std::ranges::any_of(Input::Touches(),
                               [=](const Touch& touch) { return touch.finger == finger; });
}

}  // namespace

Vector2 ScrollView::Overshoot(Vector2 step) const {
    if (!content) return {};
    // The two rectangles are compared directly, so the content's parent has to share the window's
    // coordinates.
    Rect window = UiRect::Find(Object())->Local();
    Rect inside = content->InParent();
    Vector2 beyond;
    Vector2 least = Vector2(inside.x, inside.y) + step;
    Vector2 most = least + Vector2(inside.width, inside.height);
    Vector2 windowLeast(window.x, window.y);
    Vector2 windowMost = windowLeast + Vector2(window.width, window.height);
    if (horizontal) {
        // Content begins at the left; smaller content stays there.
        if (least.x > windowLeast.x || inside.width <= window.width)
            beyond.x = least.x - windowLeast.x;
        else if (most.x < windowMost.x)
            beyond.x = most.x - windowMost.x;
    }
    if (vertical) {
        // It begins at the top.
        if (most.y < windowMost.y || inside.height <= window.height)
            beyond.y = most.y - windowMost.y;
        else if (least.y > windowLeast.y)
            beyond.y = least.y - windowLeast.y;
    }
    return beyond;
}

Vector2 ScrollView::Allowed(Vector2 step) const {
    if (!horizontal) step.x = 0;
    if (!vertical) step.y = 0;
    return step;
}

Vector2 ScrollView::Position() const {
    if (!content) return {0, 1};
    Rect window = UiRect::Find(Object())->Local();
    Rect inside = content->InParent();
    // The part hidden before the window's edge, out of all that is hidden: content 300 high from
    // -200 in a window from 0 to 100 gives 200 / 200, the top. Pulled beyond an edge, it leaves 0
    // to 1. Content that fits counts as left and top.
    auto share = [](float hidden, float before) { return hidden > 0 ? before / hidden : 0; };
    float bottom = share(inside.height - window.height, window.y - inside.y);
    return {share(inside.width - window.width, window.x - inside.x),
            inside.height > window.height ? bottom : 1};
}

void ScrollView::SetPosition(Vector2 position) {
    if (!content) return;
    Rect window = UiRect::Find(Object())->Local();
    Rect inside = content->InParent();
    // Position solved the other way round: in a window from 0 to 100, 0.5 puts the lower edge of
    // content 300 high at -100. Values outside 0 to 1 are not clamped here.
    Vector2 hidden(inside.width - window.width, inside.height - window.height);
    Vector2 step =
        Allowed(Vector2(window.x, window.y) - hidden * position - Vector2(inside.x, inside.y));
    content->SetPosition(content->Position() + step);
}

void ScrollView::Carry(Vector2 by) {
    // Moving the start keeps the content under the finger, and moving the last place keeps the
    // jump out of the measured speed. The content itself is not moved here.
    began_ += by;
    lastPlace_ += by;
}

void ScrollView::OnDragBegin(const PointerEvent& event) {
    Begin(event);
    // Calls Begin and not OnDragBegin, so that lists which name each other do not call back and
    // forth forever.
    for (const auto& other : others) {
        if (other) other->Begin(event);
    }
}
void ScrollView::OnDrag(const PointerEvent& event) {
    Follow(event);
    for (const auto& other : others) {
        if (other) other->Follow(event);
    }
}
void ScrollView::OnDragEnd(const PointerEvent& event) {
    Release(event);
    for (const auto& other : others) {
        if (other) other->Release(event);
    }
}

void ScrollView::Release(const PointerEvent& event) {
    // The speed stays, for Glide to go on with.
    if (event.finger == finger_) dragging_ = false;
}

void ScrollView::OnWheel(const PointerEvent& event) {
    Turn(event);
    for (const auto& other : others) {
        if (other) other->Turn(event);
    }
}

void ScrollView::Turn(const PointerEvent& event) {
    if (!content || dragging_) return;
    constexpr float notch = 60;
    velocity = {};
    // A plain wheel moves a row too: down is to the right.
    Vector2 turned = vertical ? event.turned : Vector2(event.turned.x - event.turned.y, 0);
    // A notch up moves the content down by 60. Taking off the overshoot stops it at the edge, with
    // Elastic too: the wheel does not stretch.
    Vector2 step = Allowed(-turned * notch);
    if (movement != Movement::Free) step -= Overshoot(step);
    content->SetPosition(content->Position() + step);
}

void ScrollView::Begin(const PointerEvent& event) {
    // Starts from the press and not from where the drag was recognised, so that the first move
    // makes up for the distance in between. A second finger cannot take over a running drag.
    std::optional<Vector2> finger = Canvas::PointOn(Object(), event.pressPosition);
    if (!content || !finger || (dragging_ && event.finger != finger_)) return;
    dragging_ = true;
    finger_ = event.finger;
    velocity = {};
    grabbed_ = *finger;
    began_ = lastPlace_ = content->Position();
}

void ScrollView::Follow(const PointerEvent& event) {
    std::optional<Vector2> finger = Canvas::PointOn(Object(), event.position);
    if (!dragging_ || event.finger != finger_ || !content || !finger) return;
    // Reckoned from the start of the drag and not added up, so a finger that comes back from
    // beyond an edge finds the content where it held it.
    Vector2 place = began_ + Allowed(*finger - grabbed_);
    Vector2 beyond = Overshoot(place - content->Position());
    // Put back to the edge first; Elastic then adds the softened part of the pull.
    if (movement != Movement::Free) place -= beyond;
    if (movement == Movement::Elastic) {
        Vector2 size = UiRect::Find(Object())->Size();
        place += Vector2(RubberBand(beyond.x, size.x), RubberBand(beyond.y, size.y));
    }
    content->SetPosition(place);
}

void ScrollView::Glide(float seconds) {
    Vector2 beyond = movement == Movement::Free ? Vector2() : Overshoot({});
    Vector2 place = content->Position();
    for (int axis : {0, 1}) {
        if (movement == Movement::Elastic && beyond[axis] != 0) {
            // A critically damped spring back to the edge.
            constexpr float stiffness = 14;
            float pull = std::exp(-stiffness * seconds);
            float change = velocity[axis] + stiffness * beyond[axis];
            // The exact solution for any length of time, so the way back is the same at different
            // frame rates.
            float rest = (beyond[axis] + change * seconds) * pull;
            velocity[axis] = (velocity[axis] - change * stiffness * seconds) * pull;
            // The spring would come ever closer without arriving; this ends it, so that the list
            // comes to rest.
            if (std::abs(rest) < 0.1F && std::abs(velocity[axis]) < 1) rest = velocity[axis] = 0;
            place[axis] += rest - beyond[axis];
        } else if (inertia && velocity[axis] != 0) {
            // Raised to the time passed: with 0.135, a speed of 1000 is about 967 after a sixtieth
            // of a second and 135 after a whole one.
            velocity[axis] *= std::pow(deceleration, seconds);
            if (std::abs(velocity[axis]) < 1) velocity[axis] = 0;
            place[axis] += velocity[axis] * seconds;
        } else {
            velocity[axis] = 0;
        }
    }
    if (movement == Movement::Clamped) {
        // Also brings content back that stands beyond an edge without any speed, as when it has
        // shrunk.
        Vector2 over = Overshoot(place - content->Position());
        place -= over;
        if (over.x != 0) velocity.x = 0;
        if (over.y != 0) velocity.y = 0;
    }
    if (place != content->Position()) content->SetPosition(place);
}

void ScrollView::OnLateFrame() {
    // Lists that share fingers may have sent its end to another one.
    if (dragging_ && !IsDown(finger_)) dragging_ = false;
    float seconds = Time::UnscaledDelta();
    if (!content || seconds <= 0) return;
    if (dragging_) {
        // Measured from where the content really went. At 60 frames a second each one counts for a
        // sixth, so a single jerk does little, and a finger that rests before it lets go leaves
        // hardly any speed.
        Vector2 now = (content->Position() - lastPlace_) / seconds;
        velocity = Blend(velocity, now, std::min(seconds * 10, 1.0F));
    } else {
        Glide(seconds);
    }
    // Taken after gliding, so that the next measurement holds just what moves from here on.
    lastPlace_ = content->Position();
    StopOthers();
    Report();
}

void ScrollView::StopOthers() {
    // True in the one frame in which the speed falls to 0, as when a finger stops this list. A
    // list at rest would otherwise keep stopping the others.
    bool stopped = velocity == Vector2() && lastVelocity_ != Vector2();
    lastVelocity_ = velocity;
    if (!stopped) return;
    for (const auto& other : others) {
        if (other) other->velocity = {};
    }
}

void ScrollView::Report() {
    Vector2 place = content->Position();
    std::pair sizes(UiRect::Find(Object())->Size(), content->Size());
    if (place == reportedPlace_ && sizes == reportedSizes_) return;
    // Kept before the event is raised, so a listener that moves the content is answered in the
    // next frame and not in a loop.
    reportedPlace_ = place;
    reportedSizes_ = sizes;
    ShowBar(horizontalBar, 0);
    ShowBar(verticalBar, 1);
    moved.Raise(Position());
}

void ScrollView::ShowBar(const Ref<UiRect>& bar, int axis) const {
    if (!bar) return;
    float all = content->Size()[axis];
    // Still to be seen in a very long list.
    constexpr float least = 0.06F;
    // A window of 100 on content of 400 shows 0.25; at position 0.5 the bar spans 0.375 to 0.625
    // of its track.
    float shown = all > 0 ? std::clamp(UiRect::Find(Object())->Size()[axis] / all, least, 1.0F) : 1;
    float begin = Clamp01(Position()[axis]) * (1 - shown);
    RectForm form = bar->Form();
    form.anchorMin[axis] = begin;
    form.anchorMax[axis] = begin + shown;
    // Without an offset or size of its own, the bar lies exactly between its anchors on this axis;
    // the other axis keeps its form.
    form.position[axis] = form.size[axis] = 0;
    bar->SetForm(form);
}

}  // namespace engine
