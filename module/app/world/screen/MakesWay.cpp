/*
 * Shifts a rectangle out of the way, left of open panels and down below every `UpperEdge` in the
 * scene. Each late frame `Way` works out the whole shift from the template's place, and
 * `OnLateFrame` adds the part still missing to `moved_` and to the position.
 */
#include "module/app/world/screen/MakesWay.h"

#include <algorithm>
#include <utility>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiRect.h"
#include "module/app/world/screen/FreeScreen.h"

ENGINE_COMPONENT(QuveloWorld::UpperEdge, "QuveloWorld.UpperEdge")
ENGINE_COMPONENT(QuveloWorld::MakesWay, "QuveloWorld.MakesWay", besidePanels)

namespace QuveloWorld {

using engine::UiRect;
using engine::Vector2;

/// From where the template has it.
Vector2 MakesWay::Way() const {
    constexpr float gap = 12;
    const engine::SceneObject& screen = *Object().Parent();
    engine::Rect place = UiRect::Of(Object()).InParent();
    // Without taking its own shift out, it would measure from where it has already moved to, and
    // swing back.
    place = {place.x - moved_.x, place.y - moved_.y, place.width, place.height};
    Vector2 way;
    for (const engine::Rect& panel : FreeScreen::Panels()) {
        if (!besidePanels) break;
        Vector2 corner(screen.PointToLocal({panel.x, panel.y + panel.height, 0}));
        float end = corner.x - gap;
        // Others take the whole width, and end below it.
        bool hasRoom = end - place.width >= UiRect::Of(*Object().Parent()).Local().x;
        // With place.x 300, a width of 200 and a panel from 400 on, end is 388 and way.x is -112.
        if (corner.y > place.y && hasRoom) way.x = std::min(way.x, end - place.x - place.width);
    }
    for (const UpperEdge* above : engine::Scenes::All<UpperEdge>()) {
        const auto* rect = UiRect::Find(above->Object());
        if (!rect || !above->Object().InScene()) continue;
        float end = screen.PointToLocal({0, rect->Box().y, 0}).y - gap;
        way.y = std::min(way.y, end - place.y - place.height);
    }
    return way;
}

void MakesWay::OnLateFrame() {
    constexpr float speed = 12;
    UiRect& rect = UiRect::Of(Object());
    // Turned meanwhile, the template gave it another place.
    if (rect.Position() != place_) moved_ = {};
    Vector2 missing = Way() - moved_;
    // After being enabled it jumps there at once; later, at 60 frames a second, it goes a fifth of
    // the rest each frame.
    if (!std::exchange(isNew_, false) && glm::length(missing) > 1)
        missing *= std::min(speed * float(engine::Time::Delta()), 1.0F);
    moved_ += missing;
    if (missing != Vector2()) rect.SetPosition(rect.Position() + missing);
    place_ = rect.Position();
}

}  // namespace QuveloWorld
