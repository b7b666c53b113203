/*
 * Turns fingers on an invisible picture that fills the view into drags, pinches and taps. OnPress,
 * OnDrag and OnRelease keep the list of fingers; OnDrag adds up the movement, which must be read
 * before OnLateFrame clears it. OnClick casts a ray from the camera and raises OnHit with what it
 * finds.
 */
#include "module/app/room-common/TouchArea.h"

#include <algorithm>
#include <limits>

#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Body.h"
#include "engine/scene/Layer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/state/WorldFlags.h"

ENGINE_COMPONENT(VezeZurozu::Net::TouchArea, "VezeZurozu.Net.TouchArea")

namespace VezeZurozu::Net {

using engine::PointerEvent;
using engine::Vector2;
using QuveloWorld::WorldFlags;

void TouchArea::OnCreate() {
    auto& canvas = Object().GetOrAdd<engine::Canvas>();
    canvas.mode = engine::Canvas::Mode::Camera;
    // The lowest order there is puts it behind the other canvases.
    canvas.order = std::numeric_limits<int>::min();
    Object().GetOrAdd<engine::Picture>().color = {0, 0, 0, 0};
    FollowCamera();
}

/// A game that comes may bring its own.
void TouchArea::FollowCamera() {
    engine::Camera* camera = engine::Camera::Main();
    auto& canvas = *Object().Get<engine::Canvas>();
    canvas.camera = camera;
    // Without a main camera the canvas is off, until a later frame finds one.
    canvas.SetEnabled(camera != nullptr);
}

void TouchArea::OnLateFrame() {
    Reset();
    FollowCamera();
}

void TouchArea::Reset() {
    deltaPos = {};
    deltaDistance = 0;
}

float TouchArea::Distance() const {
    // Only the two fingers that have been down longest count; a third changes nothing.
    return fingers_.size() < 2 ? 0 : glm::distance(fingers_[0].position, fingers_[1].position);
}

void TouchArea::OnPress(const PointerEvent& event) {
    fingers_.push_back({event.finger, event.position.at});
}

void TouchArea::OnRelease(const PointerEvent& event) {
    // What it has dragged in this frame still counts.
    std::erase_if(fingers_, [&](const Finger& finger) { return finger.id == event.finger; });
}

void TouchArea::OnPause(bool /*paused*/) {
    // A finger left over from before the pause would make the next drag a pinch and keep OnClick
    // from answering.
    fingers_.clear();
    Reset();
}

void TouchArea::OnDrag(const PointerEvent& event) {
    auto finger = std::ranges::find(fingers_, event.finger, &Finger::id);
    if (finger == fingers_.end()) return;
    float before = Distance();
    // The position is kept up to date even in private talk, where no movement is counted.
    finger->position = event.position.at;
    if (WorldFlags::Is(QuveloWorld::isOneToOne)) return;
    if (fingers_.size() == 1) {
        deltaPos += event.moved.by;
    } else {
        // Positive when the fingers close in: from 200 pixels apart to 180 adds 20.
        deltaDistance += before - Distance();
    }
}

void TouchArea::OnClick(const PointerEvent& event) {
    constexpr float still = 5;
    engine::Camera* camera = engine::Camera::Main();
    Vector2 moved = event.position.at - event.pressPosition.at;
    // OnRelease must have taken the finger out by now. Another one still down, or more than 5
    // pixels between press and release, means it was no tap.
    if (!fingers_.empty() || !camera || glm::length(moved) > still) return;
    // Two who talk in private stand on halves of the screen: the partner's is on the left.
    int layers = engine::Layer::Mask({"Default", "Character", "Game_default", "Game_character"});
    bool isPartner = false;
    if (WorldFlags::Is(QuveloWorld::isOneToOne)) {
        isPartner = event.position.at.x <= float(engine::Screen::Width()) / 2;
        layers = engine::Layer::Mask({isPartner ? "Room" : "Default"});
    }
    constexpr float farAway = 100;
    auto hits = engine::Physics::RayAll(camera->ScreenRay(event.position.at), farAway, layers);
    // Null is told only when the ray meets nothing at all. If it meets things but no character, no
    // event is raised.
    if (hits.empty()) return OnHit.Raise(nullptr);
    auto character = std::ranges::find_if(hits, [isPartner](const engine::CastHit& hit) {
        // On the partner's half only the "Room" layer was searched, so the first hit will do,
        // whatever it is.
        return isPartner || hit.collider->Body() || hit.collider->Object().Get<AvatarContainer>();
    });
    if (character != hits.end()) OnHit.Raise(character->collider.Get());
}

}  // namespace VezeZurozu::Net
