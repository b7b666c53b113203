/*
 * Turns the frame's touches and wheel into calls to listeners. For a new finger, the front
 * graphic's ancestors are searched for a taker of presses, clicks and drags, and these are kept
 * until the finger leaves. Later touches update the kept event, may turn it into a drag, and end
 * in a drag's end or a click. Listeners are called through Tell, which catches what they throw.
 */
#include "engine/ui/Pointer.h"

#include <algorithm>
#include <map>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/scene/Describe.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Gesture.h"
#include "engine/ui/Mask.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Walk.h"

namespace engine {

std::vector<Graphic*> Pointer::HitAll(ScreenPoint point) {
    std::vector<Graphic*> hits;
    for (Canvas* canvas : detail::Canvases()) {
        std::optional<Vector2> place = Canvas::PointOn(canvas->Object(), point);
        if (!place) continue;
        // A clip is tested in the canvas's own space but a graphic's rectangle with a point in the
        // world, so the place is needed in both.
        Matrix4 toCanvas = canvas->Object().ToLocal();
        Vector3 inWorld = canvas->Object().PointToWorld({*place, 0});
        detail::Shown all;
        all.toClip = &toCanvas;
        detail::WalkGraphics(canvas->Object(), all, [&](Graphic& graphic, const auto& shown) {
            if (!graphic.touchable || !shown.touchable) return;
            if (shown.clip && !shown.clip->Contains(*place)) return;
            if (graphic.Rect().Contains(inWorld)) hits.push_back(&graphic);
        });
    }
    // The walk yields what is drawn later after what is drawn earlier; turned round, the front one
    // comes first.
    std::ranges::reverse(hits);
    return hits;
}

namespace {
Global<Event<const PointerEvent&, bool>> touched;
}
Event<const PointerEvent&, bool>& Pointer::Touched() { return *touched; }

bool Pointer::IsReachable(const SceneObject& object) {
    // The object's own fade counts too. A disabled fade is passed over, and alpha has no say here.
    for (const SceneObject* above = &object; above; above = above->Parent()) {
        auto* fade = above->Get<Fade>();
        if (fade && fade->Enabled() && !fade->interactable) return false;
    }
    return true;
}

namespace {

/// What a finger fingers since it went down.
struct Finger {
    PointerEvent event;
    // Chosen when the finger goes down, so a drag stays with its listener even when the finger
    // leaves it.
    Ref<PointerListener> press;
    Ref<PointerListener> click;
    Ref<PointerListener> drag;
};
Global<std::map<int, Finger>> fingers;

/// The nearest active listener that takes the kind, from the graphic upwards.
Ref<PointerListener> Taker(Graphic* graphic, PointerListener::Kinds kind) {
    // An object out of reach is passed over, but the search goes on: a list above a fade that is
    // not interactable can still take the drag. On one object the first fitting component wins.
    for (SceneObject* object = graphic ? &graphic->Object() : nullptr; object;
         object = object->Parent()) {
        for (Component* component : object->Components()) {
            auto* listener = As<PointerListener>(component);
            if (listener && component->Enabled() && (listener->PointerKinds() & kind) &&
                Pointer::IsReachable(*object))
                return *listener;
        }
    }
    return {};
}

/// A handler's failure is its own: the other fingers and listeners go on.
void Tell(const Ref<PointerListener>& listener,
          void (PointerListener::*handler)(const PointerEvent&), const PointerEvent& event) {
    // The listener may have gone since the finger went down.
    PointerListener* living = listener.Get();
    if (!living) return;
    try {
        (living->*handler)(event);
    } catch (...) {
        Log::Error(detail::Describe(dynamic_cast<Tracked*>(living)) +
                   " failed at a touch: " + detail::Describe(std::current_exception()));
    }
}

void TellAll(const PointerEvent& event, bool isDown) {
    // Caught here, so that the widget's own press or release still follows.
    try {
        touched->Raise(event, isDown);
    } catch (...) {
        Log::Error("a listener to all touches failed: " +
                   detail::Describe(std::current_exception()));
    }
}

/// Whether the finger came down on a list that glides. It stops there.
bool StopsLists(Graphic* graphic, const PointerEvent& event) {
    // Design units a second. What is slower looks still.
    constexpr float least = 50;
    // Goes through all the lists above, not just the nearest, since nested ones may glide at once.
    // A list that is being dragged is left to its finger.
    bool stops = false;
    for (SceneObject* object = graphic ? &graphic->Object() : nullptr; object;
         object = object->Parent()) {
        auto* list = object->Get<ScrollView>();
        if (!list || !list->Enabled() || list->Dragging()) continue;
        if (glm::length(list->velocity) < least) continue;
        list->OnPress(event);
        stops = true;
    }
    return stops;
}

void Begin(const Touch& touch, Graphic* hit) {
    Finger finger;
    finger.event = {
        touch.finger, {touch.position}, {}, {touch.position}, Time::Real(), hit, false, {}};
    // Nobody can aim at what moves.
    if (!StopsLists(hit, finger.event)) {
        finger.press = Taker(hit, PointerListener::Presses);
        finger.click = Taker(hit, PointerListener::Clicks);
    }
    // Looked for even then, so that a gliding list can be caught and dragged on in one movement.
    finger.drag = Taker(hit, PointerListener::Drags);
    fingers->insert_or_assign(touch.finger, finger);
    TellAll(finger.event, true);
    Tell(finger.press, &PointerListener::OnPress, finger.event);
}

void Move(Finger& finger) {
    // Measured straight from the press, not along the way: from (0, 0) to (6, 8) is 10 pixels and
    // not yet a drag. Without a drag taker it never becomes one, and a click stays possible. The
    // move that begins the drag is also its first OnDrag.
    if (!finger.event.dragging && finger.drag &&
        glm::distance(finger.event.position.at, finger.event.pressPosition.at) >
            Pointer::dragDistance) {
        finger.event.dragging = true;
        Tell(finger.drag, &PointerListener::OnDragBegin, finger.event);
    }
    if (finger.event.dragging) Tell(finger.drag, &PointerListener::OnDrag, finger.event);
}

void End(const Finger& finger) {
    if (!finger.event.dragging) TellAll(finger.event, false);
    // The release goes to the press taker after a drag as well, so whatever it began at the press
    // can be undone.
    Tell(finger.press, &PointerListener::OnRelease, finger.event);
    if (finger.event.dragging) {
        Tell(finger.drag, &PointerListener::OnDragEnd, finger.event);
    } else if (finger.click &&
               Taker(finger.event.hit.Get(), PointerListener::Clicks) == finger.click) {
        Tell(finger.click, &PointerListener::OnClick, finger.event);
    }
}

}  // namespace

namespace {

void RunWheel(const Wheel& wheel) {
    if (wheel.turned == Vector2()) return;
    std::vector<Graphic*> hits = Pointer::HitAll({wheel.position});
    if (hits.empty()) return;
    PointerEvent event;
    event.position = {wheel.position};
    // Just the front graphic and its ancestors are asked; graphics behind it do not get the wheel.
    event.hit = *hits.front();
    event.turned = wheel.turned;
    Tell(Taker(hits.front(), PointerListener::Wheels), &PointerListener::OnWheel, event);
}

}  // namespace

void detail::RunPointers() {
    for (Gesture* gesture : Scenes::All<Gesture>()) {
        if (gesture->Active()) gesture->Follow(Input::Touches());
    }
    RunWheel(Input::Wheel());
    // A copy, as handlers run inside of the loop.
    for (const Touch& touch : std::vector(Input::Touches())) {
        std::vector<Graphic*> hits = Pointer::HitAll({touch.position});
        Graphic* hit = hits.empty() ? nullptr : hits.front();
        if (touch.phase == TouchPhase::Began) {
            Begin(touch, hit);
            continue;
        }
        auto found = fingers->find(touch.finger);
        // A finger whose beginning was not seen here is left alone.
        if (found == fingers->end()) continue;
        // Handlers work with a copy too. It is written back below only if the entry is still
        // there, so no iterator has to outlive a handler.
        Finger finger = found->second;
        finger.event.position = {touch.position};
        finger.event.moved = {touch.moved};
        finger.event.hit = hit;
        if (touch.moved != Vector2()) Move(finger);
        if (touch.phase == TouchPhase::Ended) {
            // Taken out before the last handlers run, so they find the touch already finished.
            fingers->erase(touch.finger);
            End(finger);
        } else if (auto present = fingers->find(touch.finger); present != fingers->end()) {
            present->second = finger;
        }
    }
}

}  // namespace engine
