/*
 * Joins a picture and a pointer listener in one component, so the graphic that is drawn also takes
 * the presses and clicks. `interactable` is a plain field that others may write; OnFrame compares
 * it with `shown_` and recolours when they differ.
 */
#pragma once

#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Pointer.h"

/// A picture that is its own button.
class ImageButton : public engine::Picture, public engine::PointerListener {
public:
    bool interactable = true;
    engine::Color normalColor{1, 1, 1, 1};
    engine::Color pressedColor{0.78F, 0.78F, 0.78F, 1};
    engine::Color disabledColor{0.78F, 0.78F, 0.78F, 0.5F};
    engine::Event<> onClick;

    // The field alone isn't enough: a disabled component or an object outside the scene refuses
    // input too.
    bool IsInteractable() const { return interactable && Enabled() && Object().InScene(); }

    void OnStart() override { UpdateColor(); }
    void OnFrame() override {
        if (shown_ != interactable) UpdateColor();
    }
    // A button switched off while held would otherwise come back in `pressedColor`, as OnFrame
    // reacts to `interactable` alone.
    void OnDisable() override {
        if (interactable) color = normalColor;
    }
    int PointerKinds() const override { return Presses | Clicks; }
    void OnPress(const engine::PointerEvent&) override;
    void OnRelease(const engine::PointerEvent&) override;
    void OnClick(const engine::PointerEvent&) override;

private:
    void UpdateColor();

    /// What the colour tells of `interactable`.
    bool shown_ = true;
};
