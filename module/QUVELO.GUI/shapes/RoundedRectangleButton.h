/*
 * Declares a rounded picture that reacts to presses and clicks. The pointer events and `OnFrame`
 * share the press state kept at the end, and the colour overrides bring that state into the
 * drawing.
 */
#pragma once

#include "engine/base/Event.h"
#include "engine/ui/Pointer.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"

/// One that can be pressed, also for long.
class RoundedRectangleButton : public RoundedRectangle, public engine::PointerListener {
public:
    engine::Event<> OnClicked;
    // Held against the time since the press; at 0 the next frame already makes it long.
    float longPressThreshold = 0.5F;
    engine::Event<> onLongPressed;
    /// When the finger leaves after a long press.
    engine::Event<> onLongPressCanceled;
    engine::Color disableColor{0.8F, 0.8F, 0.827451F, 1};
    bool useIconDisableColor = false;
    engine::Color iconDisableColor{0, 0, 0, 0};
    bool interactable = true;

    int PointerKinds() const override { return Presses | Clicks; }
    void OnPress(const engine::PointerEvent&) override;
    void OnRelease(const engine::PointerEvent&) override { Release(true); }
    void OnClick(const engine::PointerEvent&) override;
    void OnFrame() override;
    void OnDisable() override {
        Release(false);
        RoundedRectangle::OnDisable();
    }

protected:
    engine::Color ShownColor() const override;
    engine::Color ShownIconColor() const override;

private:
    void Release(bool tells);

    bool isPressed_ = false;
    // Outlives the press, until a click uses it up or the next press clears it.
    bool isLongPress_ = false;
    double pressedAt_ = 0;
};
