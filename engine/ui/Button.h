#pragma once

#include "engine/base/Event.h"
#include "engine/ui/Pointer.h"

namespace engine {

/// What can be touched and shows it: its object's first graphic darkens while it is pressed. While it is off,
/// everything on and below its object fades.
class Widget : public Component, public PointerListener {
public:
    bool interactable = true;
    Color pressedTint{0.85F, 0.85F, 0.85F, 1};
    /// 1 for those that only show something.
    float offAlpha = 0.5F;

    /// Also asks whether something above takes it out of reach.
    bool CanBeUsed() const;

    int PointerKinds() const override { return Presses | Clicks; }
    void OnPress(const PointerEvent&) override { pressed_ = true; }
    void OnRelease(const PointerEvent&) override { pressed_ = false; }
    void OnFrame() override { ShowState(); }
    void OnDisable() override;

protected:
    bool Pressed() const { return pressed_; }

private:
    void ShowState();

    bool pressed_ = false;
    /// The graphic's own colour while the tint lies over it.
    std::optional<Color> plain_;
    Color tinted_;
};

class Button : public Widget {
public:
    Event<> clicked;
    /// As the finger comes down: for what can't be taken back anyway.
    Event<> pressed;

    void OnPress(const PointerEvent& event) override {
        Widget::OnPress(event);
        if (CanBeUsed()) pressed.Raise();
    }
    void OnClick(const PointerEvent&) override {
        if (CanBeUsed()) clicked.Raise();
    }
};

class ToggleGroup;

class Toggle : public Widget {
public:
    /// Listed for templates; code uses `SetOn`.
    bool isOn = false;
    /// Shown while it is on.
    Ref<SceneObject> mark;
    Ref<ToggleGroup> group;
    Event<bool> changed;

    /// Tells only if it changes.
    void SetOn(bool on) { Set(on, true); }
    void SetSilently(bool on) { Set(on, false); }

    void OnEnable() override;
    void OnClick(const PointerEvent&) override {
        if (CanBeUsed()) SetOn(!isOn);
    }

private:
    friend class ToggleGroup;
    void Set(bool on, bool tell);
    void ShowMark();
};

/// At most one of its toggles is on; the others are switched off before anybody is told.
class ToggleGroup : public Component {
public:
    bool allowsNone = false;

    /// Null when none is on.
    Toggle* On() const;
    std::vector<Toggle*> Toggles() const;
};

class Slider : public Widget {
public:
    /// Listed for templates; code uses `SetValue`.
    float value = 0;
    float least = 0;
    float most = 1;
    bool wholeNumbers = false;
    bool vertical = false;
    /// Is spanned from the beginning to the value.
    Ref<UiRect> fill;
    Ref<UiRect> handle;
    Event<float> changed;
    /// True as a finger comes down, before the value follows it; false when it leaves.
    Event<bool> held;

    void SetValue(float value) { Set(value, true); }
    void SetSilently(float value) { Set(value, false); }

    int PointerKinds() const override { return Presses | Drags; }
    void OnEnable() override { Show(); }
    void OnPress(const PointerEvent& event) override;
    void OnRelease(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override { Follow(event); }

private:
    void Set(float value, bool tell);
    void Follow(const PointerEvent& event);
    void Show();
};

}  // namespace engine
