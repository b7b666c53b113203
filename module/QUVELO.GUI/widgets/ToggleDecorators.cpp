/*
 * Carries a toggle's state over to colours, fonts, images, places and other objects. ToggleWatcher
 * looks at the flag itself through engine::Watch, while ToggleListener adds itself to the toggle's
 * changed event. Both end in one virtual method, in which a decorator picks its on or off value.
 * Without a toggle on the same object neither begins. Several decorators write to what stands
 * beside them if no target is set, and do nothing if there is neither.
 */
#include "module/QUVELO.GUI/widgets/ToggleDecorators.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/text/Localization.h"

ENGINE_COMPONENT(ToggleColor, "ToggleColor", OnColor, OffColor, Target)
ENGINE_COMPONENT(ToggleStateColor, "ToggleStateColor", DisabledColor)
ENGINE_COMPONENT(ToggleBorderColor, "ToggleBorderColor", OnColor, OffColor, Target)
ENGINE_COMPONENT(ToggleBorderWidth, "ToggleBorderWidth", OnWidth, OffWidth, Target)
ENGINE_COMPONENT(ToggleIconColor, "ToggleIconColor")
ENGINE_COMPONENT(ToggleActivator, "ToggleActivator", Target)
ENGINE_COMPONENT(ToggleDeactivator, "ToggleDeactivator")
ENGINE_COMPONENT(ToggleEvent, "ToggleEvent", OnToggleOn, OnToggleOff, RaiseOnLoad)
ENGINE_COMPONENT(ToggleFont, "ToggleFont", OnFont, OffFont, Target)
ENGINE_ENUM(ToggleFontStyle::Style, Normal, Bold, Italic, BoldAndItalic)
ENGINE_COMPONENT(ToggleFontStyle, "ToggleFontStyle", OnFontStyle, OffFontStyle, Target)
ENGINE_COMPONENT(ToggleImage, "ToggleImage", Target, OnImage, OffImage)
ENGINE_COMPONENT(ToggleScale, "ToggleScale", Target, OnScale, OffScale)
ENGINE_COMPONENT(ToggleTranslate, "ToggleTranslate", Target, OnPosition, OffPosition)
ENGINE_COMPONENT(ToggleLocalizationText, "ToggleLocalizationText", Target, onKey, offKey)

namespace {

/// What was set, else what stands beside the decorator.
template <typename T>
T* TargetOf(const engine::Ref<T>& set, const engine::SceneObject& object) {
    return set ? set.Get() : object.Get<T>();
}

}  // namespace

// --- Watchers --------------------------------------------------------------------------------------

void ToggleWatcher::OnCreate() {
    toggle_ = Object().Get<engine::Toggle>();
    if (!toggle_) return;
    // A toggle that is gone reads as off.
    engine::Watch(
        *this, [this] { return toggle_ && toggle_->isOn; },
        [this](bool value) { OnValueChanged(value); });
}

void ToggleColor::OnValueChanged(bool value) {
    if (auto* target = TargetOf(Target, Object())) target->color = value ? OnColor : OffColor;
}

void ToggleStateColor::OnCreate() {
    // The base must go first, since it finds the toggle. The second watch is for interactable,
    // which can change while the state stays the same.
    ToggleColor::OnCreate();
    if (!toggle_) return;
    engine::Watch(
        *this, [this] { return toggle_ && toggle_->interactable; },
        [this](bool) { OnValueChanged(toggle_->isOn); });
}
void ToggleStateColor::OnValueChanged(bool value) {
    ToggleColor::OnValueChanged(value);
    auto* target = TargetOf(Target, Object());
    // Laid over the colour that was just set, so the on or off colour comes back once the toggle
    // can be used again.
    if (target && !toggle_->interactable) target->color = DisabledColor;
}

void ToggleBorderColor::OnValueChanged(bool value) {
    if (auto* target = TargetOf(Target, Object())) target->borderColor = value ? OnColor : OffColor;
}
void ToggleBorderWidth::OnValueChanged(bool value) {
    if (auto* target = TargetOf(Target, Object())) target->borderWidth = value ? OnWidth : OffWidth;
}
void ToggleIconColor::OnValueChanged(bool value) {
    // The colours and the target are those of ToggleBorderColor; only the field written is
    // another.
    if (auto* target = TargetOf(Target, Object())) target->iconColor = value ? OnColor : OffColor;
}

// --- Listeners -------------------------------------------------------------------------------------

void ToggleListener::Listen() {
    auto* toggle = Object().Get<engine::Toggle>();
    if (!toggle) return;
    toggle->changed.Add(*this, [this](bool value) { OnToggleValueChanged(value); });
    // Told by hand, since the event speaks of changes only. Otherwise a decorator would keep its
    // old look until the first one.
    if (TellsAtOnce()) OnToggleValueChanged(toggle->isOn);
}

void ToggleActivator::OnToggleValueChanged(bool value) {
    // Nothing beside it stands in for a target: without one, nothing is switched.
    if (Target) Target->SetActive(value);
}
void ToggleDeactivator::OnToggleValueChanged(bool value) {
    if (Target) Target->SetActive(!value);
}

void ToggleEvent::OnToggleValueChanged(bool value) { (value ? OnToggleOn : OnToggleOff).Raise(); }

void ToggleFont::OnToggleValueChanged(bool value) {
    if (auto* target = TargetOf(Target, Object())) target->font = value ? OnFont : OffFont;
}
void ToggleFontStyle::OnToggleValueChanged(bool value) {
    auto* target = TargetOf(Target, Object());
    if (!target) return;
    Style style = value ? OnFontStyle : OffFontStyle;
    // Both flags are written each time, so going from BoldAndItalic to Bold also takes the slant
    // away.
    target->bold = style == Style::Bold || style == Style::BoldAndItalic;
    target->italic = style == Style::Italic || style == Style::BoldAndItalic;
}

void ToggleImage::OnToggleValueChanged(bool value) {
    const auto& image = value ? OnImage : OffImage;
    // The cast of an unset target gives null. So without a target, or with another kind of
    // graphic, nothing happens, and none is looked for beside it.
    if (auto* rounded = dynamic_cast<RoundedRectangle*>(Target.Get())) rounded->icon = image;
    if (auto* picture = dynamic_cast<engine::Picture*>(Target.Get())) picture->texture = image;
}

void ToggleScale::OnToggleValueChanged(bool value) {
    (Target ? *Target : Object()).SetLocalScale(value ? OnScale : OffScale);
}

void ToggleTranslate::OnStart() {
    // Must be read before the base starts, as that may move the object at once. Later places are
    // counted from here and don't add up: from 25, with an OnPosition of 10 and no OffPosition, it
    // goes to 35 and back to 25.
    initPosition_ = (Target ? *Target : Object()).LocalPosition();
    ToggleListener::OnStart();
}
void ToggleTranslate::OnToggleValueChanged(bool value) {
    (Target ? *Target : Object())
        .SetLocalPosition(initPosition_ + (value ? OnPosition : OffPosition));
}

void ToggleLocalizationText::OnToggleValueChanged(bool value) {
    const std::string& key = value ? onKey : offKey;
    auto* target = Target ? Target.Get() : Object().GetBelow<engine::Label>(true);
    // An empty key leaves the text as it is, so one state may keep what the label says.
    if (!key.empty() && target) target->text = Localization::GetRaw(key);
}
