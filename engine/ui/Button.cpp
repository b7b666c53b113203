/*
 * Turns touches into the state of buttons, toggles and sliders and shows that state. Presses only
 * set a flag in `Widget`, and the tint follows in the next frame through `ShowState`. Toggles and
 * sliders pass each change made in code or by touch through their `Set`, which stores it, updates
 * what is seen and only then tells listeners.
 */
#include "engine/ui/Button.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"

ENGINE_COMPONENT(engine::Widget, "engine.Widget", interactable, pressedTint, offAlpha)
ENGINE_COMPONENT(engine::Button, "engine.Button", clicked, pressed)
ENGINE_COMPONENT(engine::Toggle, "engine.Toggle", isOn, mark, group, changed)
ENGINE_COMPONENT(engine::ToggleGroup, "engine.ToggleGroup", allowsNone)
ENGINE_COMPONENT(engine::Slider, "engine.Slider", value, least, most, wholeNumbers, vertical, fill,
                 handle, changed)

namespace engine {

// --- Widget ----------------------------------------------------------------------------------------

bool Widget::CanBeUsed() const {
    return interactable && Active() && Pointer::IsReachable(Object());
}

void Widget::ShowState() {
    auto* graphic = Object().Get<Graphic>();
    if (!graphic) return;
    // Somebody else gave it another colour: that is the plain one from now on.
    if (plain_ && graphic->color != tinted_) plain_.reset();
    if (!pressed_ || !interactable) {
        if (plain_) graphic->color = *std::exchange(plain_, std::nullopt);
        return;
    }
    // Kept only once per press: taken again in the next frame, it would be the tinted colour, and
    // the graphic would darken frame by frame.
    if (!plain_) plain_ = graphic->color;
    const Color& tint = pressedTint;
    tinted_ = {plain_->r * tint.r, plain_->g * tint.g, plain_->b * tint.b, plain_->a * tint.a};
    graphic->color = tinted_;
}

// Puts the colour back itself rather than leave it to the next `ShowState`.
void Widget::OnDisable() {
    pressed_ = false;
    auto* graphic = Object().Get<Graphic>();
    if (plain_ && graphic) graphic->color = *plain_;
    plain_.reset();
}

// --- Toggle ----------------------------------------------------------------------------------------

void Toggle::OnEnable() { ShowMark(); }

void Toggle::ShowMark() {
    if (mark) mark->SetActive(isOn);
}

void Toggle::Set(bool on, bool tell) {
    if (on == isOn) return;
    // A listener may destroy a toggle that is yet to be told, so they are held by `Ref` and tested
    // before each call.
    std::vector<Ref<Toggle>> switched{*this};
    // The one that is on can't be switched off by itself here, only by switching on another.
    if (group && !on && !group->allowsNone) return;
    for (Toggle* other : group&& on ? group->Toggles() : std::vector<Toggle*>()) {
        if (other == this || !other->isOn) continue;
        other->isOn = false;
        other->ShowMark();
        switched.push_back(*other);
    }
    isOn = on;
    ShowMark();
    for (const Ref<Toggle>& toggle : switched) {
        if (tell && toggle) toggle->changed.Raise(toggle->isOn);
    }
}

// The group keeps no list of its own: membership is the toggle's `group`, looked up anew in each
// call.
std::vector<Toggle*> ToggleGroup::Toggles() const {
    std::vector<Toggle*> toggles = Scenes::All<Toggle>();
    std::erase_if(toggles, [this](Toggle* toggle) { return toggle->group.Get() != this; });
    return toggles;
}

Toggle* ToggleGroup::On() const {
    for (Toggle* toggle : Toggles()) {
        if (toggle->isOn) return toggle;
    }
    return nullptr;
}

// --- Slider ----------------------------------------------------------------------------------------

void Slider::Set(float wanted, bool tell) {
    // `std::clamp` needs an upper bound that isn't below the lower one: with `least` 5 and `most`
    // 2 the value becomes 5.
    wanted = std::clamp(wholeNumbers ? std::round(wanted) : wanted, least, std::max(least, most));
    if (wanted == value) return;
    value = wanted;
    Show();
    if (tell) changed.Raise(value);
}

void Slider::OnPress(const PointerEvent& event) {
    Widget::OnPress(event);
    // Raised even if the slider can't be used; only `Follow` asks for that.
    held.Raise(true);
    Follow(event);
}
void Slider::OnRelease(const PointerEvent& event) {
    Widget::OnRelease(event);
    held.Raise(false);
}

void Slider::Follow(const PointerEvent& event) {
    if (!CanBeUsed()) return;
    Rect area = UiRect::Find(Object())->Local();
    std::optional<Vector2> at = Canvas::PointOn(Object(), event.position);
    if (!at) return;
    // With an area from -100 that is 200 wide, a finger at 50 gives 0.75, and a range from 0 to 10
    // the value 7.5. Beyond the ends the share is clamped, so a finger may slide past them.
    float share = vertical ? (at->y - area.y) / area.height : (at->x - area.x) / area.width;
    SetValue(least + (most - least) * Clamp01(share));
}

// Moves anchors along one axis and leaves the other as it was laid out. An empty range would
// divide by zero and counts as share 0.
void Slider::Show() {
    float share = most > least ? (value - least) / (most - least) : 0;
    int axis = vertical ? 1 : 0;
    if (fill) {
        RectForm form = fill->Form();
        form.anchorMin[axis] = 0;
        form.anchorMax[axis] = share;
        fill->SetForm(form);
    }
    if (handle) {
        RectForm form = handle->Form();
        form.anchorMin[axis] = form.anchorMax[axis] = share;
        handle->SetForm(form);
    }
}

}  // namespace engine
