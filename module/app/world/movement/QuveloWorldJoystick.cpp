/*
 * Turns a finger's place on the area into a steering vector and moves the ring and its handle to
 * match. A press claims the finger, every frame its touch is read again, and release, pause or
 * disabling ends in End(), which puts ring and handle back. Arrow keys are added when Direction()
 * is read, so input_ holds no key. A press on a button beside the ring is handed to that button
 * and claims no finger.
 */
#include "module/app/world/movement/QuveloWorldJoystick.h"

#include "engine/base/Record.h"
#include "engine/device/Input.h"
#include "engine/ui/Canvas.h"

ENGINE_COMPONENT(QuveloWorld::QuveloWorldJoystick, "QuveloWorld.QuveloWorldJoystick", base, handle,
                 handleImage, isFixed)

namespace QuveloWorld {

using engine::PointerEvent;
using engine::Vector2;

namespace {
// Shorter vectors pass unchanged, so half a push stays half, and zero is never divided by. (3, 4)
// becomes (0.6, 0.8).
Vector2 AtMostOne(Vector2 way) {
    float length = glm::length(way);
    return length > 1 ? way / length : way;
}
}  // namespace

Vector2 QuveloWorldJoystick::Direction() const {
    if (blockInput) return {};
    Vector2 keys = engine::Input::Steering();
    // The hit test in IsReachable() runs only while a key is held. Thumb (1, 0) and key (0, 1) add
    // up to a length of 1.41 and come out as about (0.71, 0.71).
    return keys != Vector2() && IsReachable() ? AtMostOne(input_ + keys) : input_;
}

bool QuveloWorldJoystick::IsReachable() const {
    if (!Active()) return false;
    engine::Rect ring = base->Box();
    auto hits = engine::Pointer::HitAll({{ring.x + ring.width / 2, ring.y + ring.height / 2}});
    return hits.empty() || &hits.front()->Object() == &Object();
}

void QuveloWorldJoystick::OnCreate() { home_ = base->Position(); }

void QuveloWorldJoystick::SetInput(Vector2 input) {
    input_ = AtMostOne(input);
    if (handle && base) handle->SetPosition(input_ * base->Width() / 2.0F);
}

void QuveloWorldJoystick::ChangeFixed(bool joystickFixed) {
    isFixed = joystickFixed;
    if (isFixed && base) base->SetPosition(home_);
}

void QuveloWorldJoystick::SetArea(Vector2 size) {
    // The ring's place is noted before the area changes size and put back afterwards. home_ has to
    // be read last, or End() would send the ring to a place that belongs to the old size.
    engine::Vector3 ring = base->Object().Position();
    engine::UiRect::Of(Object()).SetSize(size);
    base->Object().SetPosition(ring);
    home_ = base->Position();
}

void QuveloWorldJoystick::SetHandleIcon(const engine::Shared<engine::Texture>& icon) {
    if (!handleImage) return;
    constexpr float plain = 0.8F;
    handleImage->texture = icon;
    handleImage->color = {1, 1, 1, icon ? 1 : plain};
}

std::optional<Vector2> QuveloWorldJoystick::PointOf(engine::ScreenPoint thumb) const {
    auto point = engine::Canvas::PointOn(Object(), thumb);
    if (!point) return {};
    // Gives the point in the terms of base->Position(), counted from the ring's anchor. With an
    // area from -100 to 100 and an anchor of 0.5, a thumb at 30 gives 30 + 100 - 100 = 30.
    engine::Rect area = engine::UiRect::Find(Object())->Local();
    return *point - Vector2(area.x, area.y) -
           Vector2(area.width, area.height) * base->Form().anchorMin;
}

engine::Button* QuveloWorldJoystick::IconBelow(engine::ScreenPoint thumb) const {
    auto point = PointOf(thumb);
    bool isOnRing = !point || glm::distance(*point, base->Position()) <= base->Width() / 2;
    if (isOnRing) return nullptr;
    for (const engine::Graphic* hit : engine::Pointer::HitAll(thumb)) {
        // Just the first hit other than this area counts; without a button above it the press
        // steers.
        if (&hit->Object() != &Object()) return hit->Object().GetAbove<engine::Button>();
    }
    return nullptr;
}

void QuveloWorldJoystick::OnPress(const PointerEvent& event) {
    icon_ = IconBelow(event.position);
    if (icon_) return icon_->OnPress(event);
    if (finger_) return;
    finger_ = event.finger;
    auto point = PointOf(event.position);
    if (!isFixed && point) base->SetPosition(*point);
    Steer(event.position);
}

/// Less than what makes a drag steers as well.
void QuveloWorldJoystick::OnFrame() {
    for (const engine::Touch& touch : engine::Input::Touches()) {
        // Without a claimed finger finger_ is empty and equals no touch, so nothing steers.
        if (finger_ == touch.finger) Steer({touch.position});
    }
}

void QuveloWorldJoystick::OnClick(const PointerEvent& event) {
    if (icon_) icon_->OnClick(event);
}

void QuveloWorldJoystick::OnRelease(const PointerEvent& event) {
    if (icon_) icon_->OnRelease(event);
    if (finger_ == event.finger) End();
}

void QuveloWorldJoystick::OnPause(bool paused) {
    if (paused) End();
}

void QuveloWorldJoystick::Steer(engine::ScreenPoint thumb) {
    // Half the ring's width is a full push: on a ring 200 wide, a thumb 50 to the right gives
    // (0.5, 0). One 150 away gives 1.5, which SetInput() shortens to 1.
    if (auto point = PointOf(thumb)) SetInput((*point - base->Position()) / (base->Width() / 2));
}

void QuveloWorldJoystick::End() {
    finger_.reset();
    ResetInput();
    if (base) base->SetPosition(home_);
}

}  // namespace QuveloWorld
