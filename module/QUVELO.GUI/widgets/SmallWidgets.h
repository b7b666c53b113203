#pragma once

#include <string>

#include "engine/base/Event.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Pointer.h"
#include "module/QUVELO.GUI/screen/QuveloText.h"

/// A badge for something new beside a label, until it was closed once on this device.
class ObjNotification : public FitRectByTextSize {
public:
    std::string key;
    engine::Ref<engine::SceneObject> newIcon;
    engine::Vector2 iconOffset{12, 12};

    void OnStart() override;
    void Close();

private:
    engine::Ref<engine::SceneObject> badge_;
};

/// Shows its object between two dates only.
class PeriodicShow : public engine::Component {
public:
    /// Like "2026-12-24 18:00".
    std::string from;
    std::string to;
    /// The device's clock, else UTC.
    bool isLocalTime = false;
    float checkInterval = 60;

    /// -1 before, 1 after it.
    int State() const;
    void Check();
    void OnCreate() override;

private:
    engine::Connection checks_;
};

/// Each time it appears.
class DisableAfterSomeSeconds : public engine::Component {
public:
    float seconds = 2;
    void OnEnable() override;
    void OnDisable() override { timer_.End(); }

private:
    engine::Connection timer_;
};

/// A picture that is its own button.
class ImageButton : public engine::Picture, public engine::PointerListener {
public:
    /// Listed for templates; code uses `SetInteractable`.
    bool interactable = true;
    engine::Color normalColor{1, 1, 1, 1};
    engine::Color pressedColor{0.78F, 0.78F, 0.78F, 1};
    engine::Color disabledColor{0.78F, 0.78F, 0.78F, 0.5F};
    engine::Event<> onClick;

    bool IsInteractable() const { return interactable && Enabled() && Object().InScene(); }
    void SetInteractable(bool value);

    void OnStart() override { UpdateColor(); }
    void OnDisable() override {
        if (interactable) color = normalColor;
    }
    int PointerKinds() const override { return Presses | Clicks; }
    void OnPress(const engine::PointerEvent&) override;
    void OnRelease(const engine::PointerEvent&) override;
    void OnClick(const engine::PointerEvent&) override;

private:
    void UpdateColor() { color = IsInteractable() ? normalColor : disabledColor; }
};

/// Lets a small control take touches around it.
class ExpendRaycastArea : public engine::Component {
public:
    float expend = 20;
    void OnStart() override;
};

/// Fits a bar to the screen's lower margin, once.
class NavigationBarForCollectionView : public engine::Component {
public:
    enum class Direction : int32_t { Bottom, Top };
    Direction direction = Direction::Bottom;
    /// Of the display's height, for a bar that would be higher than the display.
    float keepNormalizedHeight = 0;
    void OnCreate() override;
};
