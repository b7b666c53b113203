/*
 * Finds the point of the screen where a button can be pressed, first by the text of a label, then
 * by the name of an object with a listener. A candidate that is covered, takes no taps or has no
 * place on a canvas is passed over, and the search goes on with the next.
 */
#include "host/Buttons.h"

#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Pointer.h"

using engine::PointerListener;
using engine::SceneObject;
using engine::Vector2;

namespace {

// Climbs from the object itself, so a label inside a button leads to the button's listener. The
// nearest one for clicks or presses wins.
PointerListener* TappedWith(const SceneObject& object) {
    for (const SceneObject* above = &object; above; above = above->Parent()) {
        for (auto* listener : above->GetAll<PointerListener>()) {
            constexpr int taps = PointerListener::Clicks | PointerListener::Presses;
            if (listener->PointerKinds() & taps) return listener;
        }
    }
    return nullptr;
}

std::optional<Vector2> MiddleOf(const SceneObject& object) {
    const auto* rect = engine::UiRect::Find(object);
    engine::Canvas* canvas = nullptr;
    for (const SceneObject* above = &object; above; above = above->Parent()) {
        // There is no break here: the last canvas found on the way up is the outermost.
        if (auto* found = above->Get<engine::Canvas>()) canvas = found;
    }
    if (!rect || !canvas) return {};
    engine::Rect own = rect->Local();
    engine::Rect all = engine::UiRect::Find(canvas->Object())->Local();
    engine::Vector3 place = canvas->Object().PointToLocal(
        object.PointToWorld({own.x + own.width / 2, own.y + own.height / 2, 0}));
    return canvas->ToScreen({Vector2(place) - Vector2(all.x, all.y)}).at;
}

/// Nothing else lies over its middle.
std::optional<Vector2> Reach(const SceneObject& object) {
    const PointerListener* listener = TappedWith(object);
    auto middle = MiddleOf(object);
    if (!listener || !middle) return {};
    auto hit = engine::Pointer::HitAll({*middle});
    // The front hit may be another part of the same button, so listeners are compared, not
    // objects.
    if (hit.empty() || TappedWith(hit.front()->Object()) != listener) return {};
    return middle;
}

}  // namespace

std::optional<Vector2> FindButton(std::string_view caption) {
    for (const engine::Label* label : engine::Scenes::All<engine::Label>()) {
        if (label->text != caption) continue;
        if (auto place = Reach(label->Object())) return place;
    }
    for (PointerListener* listener : engine::Scenes::All<PointerListener>()) {
        const SceneObject& object = dynamic_cast<engine::Component*>(listener)->Object();
        if (object.name != caption) continue;
        if (auto place = Reach(object)) return place;
    }
    return {};
}
