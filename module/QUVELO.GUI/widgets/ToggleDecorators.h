/*
 * Gives each effect of a toggle a component of its own, so that several can stand on one object. A
 * base finds the toggle and calls one virtual method with its state; the decorator under it holds
 * what belongs to on and to off. The base also sets when this begins: watchers and
 * EarlyToggleListener in OnCreate, other listeners in OnStart. A listener's fields must be set by
 * then if they are to count for its first look.
 */
#pragma once

#include <string>

#include "engine/base/Event.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"

// Components beside a toggle that show its state. Watchers follow every change, a frame later at most; listeners
// follow at once, but only what is told.

/// Follows the toggle's state as it is.
class ToggleWatcher : public engine::Component {
public:
    // An override must call this first, or there is neither a toggle nor a watch.
    void OnCreate() override;

protected:
    virtual void OnValueChanged(bool value) = 0;
    // Stays unset where no toggle stands beside it; the base then watches nothing.
    engine::Ref<engine::Toggle> toggle_;
};

/// The graphic beside it unless a target is set.
class ToggleColor : public ToggleWatcher {
public:
    engine::Color OnColor{1, 1, 1, 1};
    engine::Color OffColor{1, 1, 1, 1};
    engine::Ref<engine::Graphic> Target;

protected:
    void OnValueChanged(bool value) override;
};
// Has a third colour for a toggle that can't be used, which wins over the other two.
class ToggleStateColor : public ToggleColor {
public:
    engine::Color DisabledColor{1, 1, 1, 1};
    void OnCreate() override;

protected:
    void OnValueChanged(bool value) override;
};
class ToggleBorderColor : public ToggleWatcher {
public:
    engine::Color OnColor{1, 1, 1, 1};
    engine::Color OffColor{1, 1, 1, 1};
    engine::Ref<RoundedRectangle> Target;

protected:
    void OnValueChanged(bool value) override;
};
class ToggleBorderWidth : public ToggleWatcher {
public:
    float OnWidth = 0;
    float OffWidth = 0;
    engine::Ref<RoundedRectangle> Target;

protected:
    void OnValueChanged(bool value) override;
};
// Has the same fields, but they colour the rectangle's icon instead of its border.
class ToggleIconColor : public ToggleBorderColor {
protected:
    void OnValueChanged(bool value) override;
};

/// Hears of changes; most show the present state when they begin.
class ToggleListener : public engine::Component {
public:
    void OnStart() override { Listen(); }

protected:
    // To be called once, as each call adds another handler to the toggle.
    void Listen();
    virtual void OnToggleValueChanged(bool value) = 0;
    // False keeps the listener still until the first change.
    virtual bool TellsAtOnce() const { return true; }
};

/// Begins as soon as it is there.
class EarlyToggleListener : public ToggleListener {
public:
    void OnCreate() override { Listen(); }
    // Left empty on purpose: the base would listen a second time, and each change would be told
    // twice.
    void OnStart() override {}
};

// Its target is active while the toggle is on.
class ToggleActivator : public ToggleListener {
public:
    engine::Ref<engine::SceneObject> Target;

protected:
    void OnToggleValueChanged(bool value) override;
};
// The other way round: its target is active while the toggle is off.
class ToggleDeactivator : public ToggleActivator {
protected:
    void OnToggleValueChanged(bool value) override;
};
class ToggleEvent : public EarlyToggleListener {
public:
    engine::Event<> OnToggleOn;
    engine::Event<> OnToggleOff;
    // If true, the event for the present state is raised at creation, too late for handlers that
    // are added afterwards.
    bool RaiseOnLoad = false;

protected:
    void OnToggleValueChanged(bool value) override;
    bool TellsAtOnce() const override { return RaiseOnLoad; }
};
class ToggleFont : public EarlyToggleListener {
public:
    std::string OnFont;
    std::string OffFont;
    engine::Ref<engine::Label> Target;

protected:
    void OnToggleValueChanged(bool value) override;
};
class ToggleFontStyle : public EarlyToggleListener {
public:
    enum class Style : int32_t { Normal, Bold, Italic, BoldAndItalic };
    Style OnFontStyle = Style::Normal;
    Style OffFontStyle = Style::Normal;
    engine::Ref<engine::Label> Target;

protected:
    void OnToggleValueChanged(bool value) override;
};
/// A picture's texture, or a rounded rectangle's icon.
class ToggleImage : public ToggleListener {
public:
    engine::Ref<engine::Graphic> Target;
    engine::Shared<engine::Texture> OnImage;
    engine::Shared<engine::Texture> OffImage;

protected:
    void OnToggleValueChanged(bool value) override;
};
class ToggleScale : public ToggleListener {
public:
    engine::Ref<engine::SceneObject> Target;
    engine::Vector3 OnScale{1, 1, 1};
    engine::Vector3 OffScale{1, 1, 1};

protected:
    void OnToggleValueChanged(bool value) override;
};
/// From where its target stood at first.
class ToggleTranslate : public ToggleListener {
public:
    engine::Ref<engine::SceneObject> Target;
    // Both are added to the first place and are no places themselves, so {0, 0, 0} leaves the
    // target where it stood.
    engine::Vector3 OnPosition{0, 0, 0};
    engine::Vector3 OffPosition{0, 0, 0};
    void OnStart() override;

protected:
    void OnToggleValueChanged(bool value) override;

private:
    // Read once in OnStart. If something else moves the target later, the next change of the
    // toggle undoes that.
    engine::Vector3 initPosition_{0, 0, 0};
};
class ToggleLocalizationText : public ToggleListener {
public:
    engine::Ref<engine::Label> Target;
    std::string onKey;
    std::string offKey;

protected:
    void OnToggleValueChanged(bool value) override;
};
